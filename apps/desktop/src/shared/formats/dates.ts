/** A calendar day is shown as it is stored, in any time zone. An instant is shown in local time. */
import { toYmd } from "@quorvex/rules/calendar/days";
import type { Language } from "../i18n/dictionary.ts";
import { NO_VALUE } from "./money.ts";

export type DateInput = string | number | Date | null | undefined;

export const LOCALES: Record<Language, string> = { en: "en-GB", tr: "tr-TR" };

/** "26/10/2026" for a calendar day: a payday, a date of birth. */
export function formatDate(day: DateInput): string {
  return toYmd(day)?.split("-").toReversed().join("/") ?? NO_VALUE;
}

function inWords(day: DateInput, language: Language, parts: Intl.DateTimeFormatOptions): string {
  const ymd = toYmd(day);
  if (ymd === null) return NO_VALUE;
  return new Date(ymd).toLocaleDateString(LOCALES[language], { ...parts, timeZone: "UTC" });
}

/** "26 October 2026" */
export function formatLongDate(day: DateInput, language: Language): string {
  return inWords(day, language, { day: "numeric", month: "long", year: "numeric" });
}

/** "October 2026" */
export function formatMonth(day: DateInput, language: Language): string {
  return inWords(day, language, { month: "long", year: "numeric" });
}

function localText(instant: DateInput, parts: Intl.DateTimeFormatOptions): string {
  const date = new Date(instant ?? Number.NaN);
  if (Number.isNaN(date.getTime())) return NO_VALUE;
  // A date and its time stay on one line.
  return date.toLocaleString("en-GB", parts).replace(", ", "\u00a0");
}

/** "26/10/2026": the local day of an instant, such as `createdAt`. */
export function formatInstantDate(instant: DateInput): string {
  return localText(instant, { dateStyle: "short" });
}

/** "14:05" */
export function formatTime(instant: DateInput): string {
  return localText(instant, { timeStyle: "short" });
}

/** "26/10/2026 14:05" */
export function formatDateTime(instant: DateInput): string {
  return localText(instant, { dateStyle: "short", timeStyle: "short" });
}

/** "26/10/2026 14:05:09", to tell apart what happened within a minute. */
export function formatExactTime(instant: DateInput): string {
  return localText(instant, { dateStyle: "short", timeStyle: "medium" });
}

/** "26 Oct" for a "YYYY-MM-DD" text; null for any other text. */
export function dayLabel(ymd: string, language: Language): string | null {
  const isDay = /^\d{4}-\d{2}-\d{2}$/u.test(ymd) && toYmd(ymd) !== null;
  return isDay ? inWords(ymd, language, { day: "numeric", month: "short" }) : null;
}
