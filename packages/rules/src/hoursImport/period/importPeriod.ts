/** The days that an hours file covers. Rota programs export calendar weeks and months, not tax periods. */
import type { ImportFrequency, ImportPeriodSource } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "../../calendar/days.ts";
import { addYearsMonths } from "../../calendar/monthSteps.ts";
import { MONTHS_IN_PERIOD, periodRange, WEEKS_IN_PERIOD } from "../../calendar/payPeriods.ts";
import { isDay } from "../../calendar/workingDays.ts";
import { IMPORT_FREQS, isOneOf } from "../cells/vocabulary.ts";

/** One period from a day on; null for a frequency without a length. */
export function periodFrom(start: Day, freq: unknown): DayRange | null {
  if (!isOneOf(IMPORT_FREQS, freq)) return null;
  const months = MONTHS_IN_PERIOD[freq];
  const next = months
    ? addYearsMonths(start, 0, months)
    : addDays(start, 7 * (WEEKS_IN_PERIOD[freq] ?? 1));
  return { start, end: addDays(next, -1) };
}

export type PeriodProblem = "PERIOD_INVALID" | "PERIOD_LENGTH" | "PERIOD_FREQ";

function isMonthEnd(day: Day): boolean {
  return addDays(day, 1).endsWith("-01");
}

/**
 * True for whole months that start after the 28th and end on a month's last day, as the last may be shorter.
 */
function endsWithMonth({ start, end }: DayRange, months: number): boolean {
  const length = daysBetween(start, end);
  return start.slice(8) > "28" && isMonthEnd(end) && length >= 27 && length < 31 * months;
}

/** Whether the days are one period of the frequency. */
export function checkPeriod(
  sent: Readonly<Record<"start" | "end" | "freq", unknown>>,
): PeriodProblem | null {
  const { start, end, freq } = sent;
  if (!isDay(start) || !isDay(end) || end < start) return "PERIOD_INVALID";
  const period = periodFrom(start, freq);
  if (!period) return "PERIOD_FREQ";
  const months = MONTHS_IN_PERIOD[freq as ImportFrequency];
  const isWhole = period.end === end || (months && endsWithMonth({ start, end }, months));
  return isWhole ? null : "PERIOD_LENGTH";
}

export interface PeriodQuery {
  payDate: unknown;
  freq: unknown;
  /** 1 when the hours are paid one period later. */
  arrears?: 0 | 1;
  /** The days that the file has hours on. */
  fileDates?: readonly unknown[];
  /** The file has only the last day of each week. */
  areWeekEnds?: boolean;
}

export type SuggestedPeriod = DayRange & { source: ImportPeriodSource };

/** Only a proposal: the user confirms it or enters another one. */
export function suggestPeriod({
  payDate,
  freq,
  arrears = 0,
  fileDates = [],
  areWeekEnds = false,
}: PeriodQuery): SuggestedPeriod | null {
  if (!isDay(payDate) || !isOneOf(IMPORT_FREQS, freq)) return null;
  const current = periodRange(payDate, freq);
  const tax = arrears ? periodRange(addDays(current.start, -1), freq) : current;
  const base = { ...tax, source: arrears ? "taxPrevious" : "tax" } as const;
  const days = fileDates.filter(isDay).toSorted();
  const [earliest, last] = [days.at(0), days.at(-1)];
  if (earliest === undefined || last === undefined) return base;
  // A month has the weeks that end in it.
  const isWeekly = MONTHS_IN_PERIOD[freq] === undefined;
  const first = areWeekEnds && isWeekly ? addDays(earliest, -6) : earliest;
  const fits = first >= tax.start && last <= tax.end && checkPeriod({ ...tax, freq }) === null;
  if (fits) return base;
  const isOneMonth = MONTHS_IN_PERIOD[freq] !== undefined && first.slice(0, 7) === last.slice(0, 7);
  const file = periodFrom(isOneMonth ? `${first.slice(0, 7)}-01` : first, freq);
  if (file && last <= file.end) return { ...file, source: "file" };
  // The hours of last week, and those of the week before or of one day that somebody had forgotten.
  const previous = periodRange(addDays(tax.start, -1), freq);
  const countIn = ({ start, end }: DayRange) =>
    days.filter((day) => day >= start && day <= end).length;
  const isOfPrevious = isWeekly && countIn(tax) === 0 && countIn(previous) * 2 >= days.length;
  return isOfPrevious && checkPeriod({ ...previous, freq }) === null
    ? { ...previous, source: "file" }
    : base;
}
