/** Which weeks before a leave count in an average over pay periods that are longer than a week. */
import type { AbsenceMark, HolidayHistory } from "@quorvex/contracts/holiday";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { overlaps } from "../calendar/payPeriods.ts";
import { sundayOf } from "../calendar/weeks.ts";
import { WEEKS_AVERAGED } from "./referenceWeeks.ts";
import type { AveragedWeek } from "./weekAverages.ts";

/** Hours on the days from `start` to `end`, which lie in one week. */
export interface HoursSpan extends DayRange {
  /** Hundredths of an hour; a holiday's may be a fraction. */
  centi: number;
}

export interface WorkedPeriod extends DayRange {
  /** Pay for the hours worked, holiday pay not included. */
  payPence: number;
  hoursCenti: number;
  /** Commission and overtime. */
  extrasPence: number;
  /** The hours worked by day or by week; null when only their total is known. */
  segments: readonly HoursSpan[] | null;
  holidaySegments: readonly HoursSpan[];
}

export type ExcludedDays = ReadonlyMap<Day, AbsenceMark>;

/** A week that the payroll software before this one paid. */
export type EarlierWeek = Pick<
  HolidayHistory,
  "weekStart" | "hoursCenti" | "payPence" | "extrasPence" | "excluded"
>;

export interface PaidBefore {
  periods: readonly WorkedPeriod[];
  excluded: ExcludedDays;
  history: readonly EarlierWeek[];
}

export interface ReferenceWeek extends AveragedWeek, DayRange {
  source: "payroll" | "history";
}

/** "none" means that there is no data for the week, which isn't the same as an unpaid week. */
export type PeriodWeekLeftOut = AbsenceMark | "noPay" | "missingHours" | "none";

export interface ChosenWeeks {
  weeks: ReferenceWeek[];
  skipped: Record<PeriodWeekLeftOut, number>;
}

/** Absences keyed by the Sunday of their week. One day of statutory leave takes precedence over sickness. */
function absencesByWeek(excluded: ExcludedDays): Map<Day, AbsenceMark> {
  const weeks = new Map<Day, AbsenceMark>();
  for (const [day, mark] of excluded) {
    const week = sundayOf(day);
    if (weeks.get(week) !== "statutory") weeks.set(week, mark);
  }
  return weeks;
}

function earlierWeek(
  week: DayRange,
  earlier: EarlierWeek | undefined,
): ReferenceWeek | PeriodWeekLeftOut {
  if (!earlier) return "none";
  const { excluded, payPence, hoursCenti, extrasPence } = earlier;
  if (excluded) return excluded;
  if (payPence <= 0 || hoursCenti <= 0) return "noPay";
  return { ...week, payPence, hoursCenti, extrasPence, holidayCenti: 0, source: "history" };
}

/** The company's own payrolls win over the weeks of earlier software. */
export function chooseWeeks(
  weeks: readonly DayRange[],
  { periods, excluded, history }: PaidBefore,
  ownWeek: (week: DayRange, periods: WorkedPeriod[]) => ReferenceWeek | PeriodWeekLeftOut,
): ChosenWeeks {
  const absences = absencesByWeek(excluded);
  const earlier = new Map(history.map((week) => [week.weekStart, week]));
  const chosen: ReferenceWeek[] = [];
  const skipped = { noPay: 0, sick: 0, statutory: 0, missingHours: 0, none: 0 };
  for (const week of weeks) {
    if (chosen.length === WEEKS_AVERAGED) break;
    const own = periods.filter((period) => overlaps(period, week));
    const found =
      absences.get(week.start) ??
      (own.length > 0 ? ownWeek(week, own) : earlierWeek(week, earlier.get(week.start)));
    if (typeof found === "string") skipped[found] += 1;
    else chosen.push(found);
  }
  return { weeks: chosen, skipped };
}
