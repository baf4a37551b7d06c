/** An employer's weeks can begin on any day, and the hours of a week in hand are paid a week later: the next file is the same. */
import type { ImportFrequency, ImportPeriod } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "../../calendar/days.ts";
import { addYearsMonths } from "../../calendar/monthSteps.ts";
import { MONTHS_IN_PERIOD, periodRange, WEEKS_IN_PERIOD } from "../../calendar/payPeriods.ts";
import { periodFrom } from "./importPeriod.ts";

const DAYS_IN_MONTH = 30.44;

function movedStart(start: Day, days: number, freq: ImportFrequency): Day {
  const months = MONTHS_IN_PERIOD[freq];
  if (months) return addYearsMonths(start, 0, months * Math.round(days / DAYS_IN_MONTH / months));
  const length = 7 * (WEEKS_IN_PERIOD[freq] ?? 1);
  return addDays(start, length * Math.round(days / length));
}

/**
 * The days of the last paid file, moved on with the payday. Null if they were HMRC's own period, which is proposed anyway, or
 * if the file has hours on other days. One with two weeks has those of another payday, too.
 */
export function rememberedPeriod(
  last: ImportPeriod | undefined,
  { payDate, freq }: { payDate: Day; freq: ImportFrequency },
  fileDates: readonly Day[],
): DayRange | null {
  if (!last?.payDate || !last.start || last.freq !== freq) return null;
  if (last.start === periodRange(last.payDate, freq).start) return null;
  const period = periodFrom(movedStart(last.start, daysBetween(last.payDate, payDate), freq), freq);
  const isOwn = (day: Day) => period !== null && day >= period.start && day <= period.end;
  const [first, ...others] = fileDates.toSorted();
  const hasOtherWeeks =
    first !== undefined &&
    MONTHS_IN_PERIOD[freq] === undefined &&
    (others.at(-1) ?? first) > (periodFrom(first, freq)?.end ?? first);
  return fileDates.every(isOwn) || (hasOtherWeeks && fileDates.some(isOwn)) ? period : null;
}
