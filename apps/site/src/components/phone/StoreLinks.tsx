/*
 * Renders a heading over two app-store links, side by side from the `sm` breakpoint and stacked
 * below it. The addresses and all the wording come from the caller.
 */
import { Apple, Play } from "lucide-react";
import { DARK_BUTTON, SECONDARY_BUTTON } from "../styles.ts";

/**
 * Spread into both anchors. `noopener` keeps the opened page from reaching this one through
 * `window.opener`.
 */
const NEW_TAB = { target: "_blank", rel: "noopener noreferrer" };

interface StoreLinksProps {
  ios: string;
  android: string;
  appStoreLabel: string;
  googlePlayLabel: string;
  heading: string;
}

export function StoreLinks({
  ios,
  android,
  appStoreLabel,
  googlePlayLabel,
  heading,
}: StoreLinksProps) {
  return (
    <section className="mt-2">
      <h2 className="mb-3 text-center text-sm font-semibold">{heading}</h2>
      <div className="grid gap-2 sm:grid-cols-2">
        <a href={ios} className={DARK_BUTTON} {...NEW_TAB}>
          <Apple />
          {appStoreLabel}
        </a>
        <a href={android} className={SECONDARY_BUTTON} {...NEW_TAB}>
          <Play />
          {googlePlayLabel}
        </a>
      </div>
    </section>
  );
}
