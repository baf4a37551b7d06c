import { en } from "./en.ts";
import type { Locale } from "./locale.ts";
import { tr } from "./tr.ts";

export type Messages = typeof en;

export function getTranslations(locale: Locale): Messages {
  return locale === "en" ? en : tr;
}
