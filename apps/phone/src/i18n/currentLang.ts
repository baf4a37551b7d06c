/** The app's language. It is apart from `language.ts`, which needs the device, so that formats can read it. */
import type { Lang } from "./translate";

let current: Lang = "en";

export const getLang = (): Lang => current;

/** `setLang` also stores the choice and draws the screens again. */
export function replaceLang(next: Lang): void {
  current = next;
}
