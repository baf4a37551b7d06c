import { formatLongDate } from "./dates.ts";
import { groupBy } from "./lists.ts";
import { localDay } from "./localTime.ts";
import type { TextSource } from "../i18n/translate.ts";
import { addDays } from "@quorvex/rules/calendar/days";

const WORDS = { en: ["Today", "Yesterday"], tr: ["Bugün", "Dün"] } as const;

export function sameDay(a: Date | string, b: Date | string): boolean {
  return localDay(a) === localDay(b);
}

/** "Today", "Yesterday" or "26 October 2026", in local time. */
export function dayHeading(instant: string, { language }: TextSource, now = new Date()): string {
  const [today, yesterday] = WORDS[language];
  if (sameDay(instant, now)) return today;
  const day = localDay(instant);
  return day === addDays(localDay(now), -1) ? yesterday : formatLongDate(day, language);
}

/** Groups rows by their local day, in the order given. */
export function byDay<Row extends { createdAt: string }>(
  rows: readonly Row[],
): [day: string, rows: Row[]][] {
  return groupBy(rows, ({ createdAt }) => localDay(createdAt));
}
