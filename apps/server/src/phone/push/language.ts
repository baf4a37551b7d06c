import type { PhoneLocale } from "@quorvex/contracts/api/mobile/auth";

/** Phones report a language tag such as "tr-TR". Every language but Turkish gets English. */
export function languageOf(locale = ""): PhoneLocale {
  return /^tr(?:[-_]|$)/iu.test(locale) ? "tr" : "en";
}
