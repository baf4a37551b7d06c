import type { Messages } from "../../lib/i18n/catalogue.ts";
import { storeLinks } from "../../lib/mobileApp.ts";
import { StoreLinks } from "./StoreLinks.tsx";

/** What a visitor sees when an app link opened in the browser because the app isn't installed. */
export function HandOff({ texts }: { texts: Messages["mobileApp"] }) {
  return (
    <>
      <p className="rounded-lg bg-hover px-4 py-3 text-center leading-normal text-balance">
        {texts.openHint}
      </p>
      <StoreLinks
        {...storeLinks()}
        heading={texts.getTheApp}
        appStoreLabel={texts.appStore}
        googlePlayLabel={texts.googlePlay}
      />
    </>
  );
}
