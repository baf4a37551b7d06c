import {
  type HoursOptions,
  type HoursPeriodKey,
  type HoursPeriodType,
  MAX_PERIOD_HOURS,
} from "@quorvex/contracts/api/mobile/employerViews";
import type { Translator } from "../../i18n/translate";
import { formatDate } from "../../lib/format";

/** Hours can be entered only for a pay frequency that has a period type. */
export type EntryOptions = HoursOptions & { periodType: HoursPeriodType };

export interface HoursEntry {
  text: string;
  /** The text is the stored figure, which the first key replaces. */
  isFresh: boolean;
}

export const periodOf = ({ periods }: HoursOptions, key: HoursPeriodKey) =>
  periods.find((period) => period.key === key);

export const storedEntry = (hours: number | null | undefined): HoursEntry => ({
  text: String(hours ?? ""),
  isFresh: true,
});

/** A key that would make the entry no valid number of hours is ignored. */
export function withKey(entry: HoursEntry, key: string): HoursEntry {
  const before = entry.isFresh ? "" : entry.text;
  const text = before === "" && key === "." ? "0." : before + key;
  const isValid = /^\d{1,3}(?:\.\d{0,2})?$/u.test(text) && Number(text) <= MAX_PERIOD_HOURS;
  return isValid ? { text, isFresh: false } : entry;
}

export const withoutLastKey = ({ text }: HoursEntry): HoursEntry => ({
  text: text.slice(0, -1),
  isFresh: false,
});

export function hoursLabel(
  { periodType }: EntryOptions,
  key: HoursPeriodKey,
  t: Translator,
): string {
  return t(`employer.hours${key === "this" ? "This" : "Last"}_${periodType}`);
}

/** "6 Nov – 5 Dec 2026". */
export const periodDates = ({ start, end }: { start: string; end: string }): string =>
  `${formatDate(start, { year: undefined }) || start} – ${formatDate(end) || end}`;
