import { createObservable, useObservable } from "../observable.ts";

/** The name of the open page, for screen readers. */
export const openPageName = createObservable("");

/** Mount once. A screen reader reads out a text that changes, but not one that came together with its element. */
export function PageAnnouncer() {
  return (
    <div aria-live="polite" className="sr-only">
      {useObservable(openPageName)}
    </div>
  );
}
