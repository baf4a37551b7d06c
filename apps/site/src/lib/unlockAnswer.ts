/** The answer to a link's second factor: its form, and what the visitor is told about it. */
import type { UnlockMethod } from "@quorvex/contracts/publicLink";
import { toYmd } from "@quorvex/rules/calendar/days";
import type { UnlockErrorResponse } from "../types/document.ts";
import { formatClockTime } from "./formats.ts";
import type { Messages } from "./i18n/catalogue.ts";
import { type Locale, t } from "./i18n/locale.ts";

export const MAX_ANSWER_LENGTH = 64;
const METHODS: readonly UnlockMethod[] = ["ni", "dob", "companyNumber", "utr", "code"];

export function isUnlockMethod(value: unknown): value is UnlockMethod {
  return METHODS.some((method) => method === value);
}

export interface DateParts {
  day: string;
  month: string;
  year: string;
}

/** YYYY-MM-DD, or empty while the parts aren't a real date: a slip of the finger must not cost a try. */
export function dateAnswer({ day, month, year }: DateParts): string {
  const text = `${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`;
  return /^\d{4}-\d{2}-\d{2}$/u.test(text) ? (toYmd(text) ?? "") : "";
}

export function refusalText(
  { code, remaining = 0, lockedUntil }: Partial<UnlockErrorResponse>,
  texts: Messages["unlock"],
  locale: Locale,
): string {
  if (code === "INVALID_ANSWER") return t(texts.errorWrong, { remaining });
  if (code === "LOCKED")
    return t(texts.errorLocked, { time: formatClockTime(lockedUntil, locale) });
  return code === "RATE_LIMITED" ? texts.errorRateLimited : texts.errorGeneric;
}
