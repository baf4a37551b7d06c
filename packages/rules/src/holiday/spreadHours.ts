/** The weeks that a payment's hours are spread over until somebody types them: those of the days at work. */
import type { Employee } from "@quorvex/contracts/employee";
import type { AbsenceMark } from "@quorvex/contracts/holiday";
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import { toYmd } from "../calendar/days.ts";
import { weekdayOf } from "../calendar/weeks.ts";
import {
  MONDAY_TO_FRIDAY,
  patternOf,
  type WorkingPattern,
  workingDaysBetween,
} from "../calendar/workingDays.ts";
import { absencesFromRecord, isSickIn } from "../statutory/sickAbsences.ts";
import { dayHoursOf } from "./holidayTaken.ts";
import { type PeriodWeek, weeksOfPeriod } from "./hoursByWeek.ts";
import type { HoursSpan } from "./periodWeeks.ts";

export const LONGEST_DAY_CENTI = 1200;

export type SpreadEmployee = Partial<
  Pick<Employee, "dateStarted" | "hoursTotal" | "statutorySickPay">
>;

export interface HoursToSpread extends DayRange {
  freq: PayFrequency | null;
  /** Hundredths of an hour. */
  hoursCenti: number;
  /** The holiday that is paid with them. */
  holiday?: { from?: Day; to?: Day } | null | undefined;
  /** The days of sickness and leave. */
  absences: ReadonlyMap<Day, AbsenceMark>;
}

/**
 * Until somebody enters the working days, whoever starts on a Saturday is taken to work on Saturdays, unless the hours are too
 * many for those.
 */
function workDaysOf(
  employee: SpreadEmployee,
  { start, end, hoursCenti }: HoursToSpread,
): { pattern: WorkingPattern; startedOn?: Day } {
  const pattern = patternOf(employee);
  const startedOn = toYmd(employee.dateStarted);
  if (startedOn === null || startedOn <= start || startedOn > end) return { pattern };
  const weekday = weekdayOf(startedOn);
  const isKnown = Boolean(employee.statutorySickPay?.qualifyingDays?.length);
  if (isKnown || pattern.includes(weekday)) return { pattern, startedOn };
  const room = workingDaysBetween(startedOn, end, [weekday]).length * LONGEST_DAY_CENTI;
  return { pattern: hoursCenti > room ? pattern : [weekday], startedOn };
}

/** The working days of sickness and leave, except sick days that the company pays as usual. */
function daysAway(
  { statutorySickPay }: SpreadEmployee,
  { start, end, absences }: HoursToSpread,
  pattern: WorkingPattern,
): Day[] {
  const away = workingDaysBetween(start, end, pattern).filter((day) => absences.has(day));
  const paidAsUsual = absencesFromRecord(statutorySickPay).filter(
    ({ payMode }) => payMode === "company",
  );
  return away.filter((day) => !paidAsUsual.some((one) => isSickIn({ start: day, end: day }, one)));
}

function workDaysIn(weeks: readonly PeriodWeek[]): number {
  return weeks.reduce((sum, { workDays }) => sum + workDays, 0);
}

/**
 * Sickness and leave get no hours, unless their hours were paid too, as where people are paid for the month before. Then the total
 * is nearer to the usual hours of all days than to those of the days at work. Without usual hours, it is too much for the days at
 * work. Otherwise a week would count for twice the work.
 */
export function spreadHours(employee: SpreadEmployee, hours: HoursToSpread): PeriodWeek[] {
  const { start, end, freq, hoursCenti, holiday } = hours;
  const workDays = workDaysOf(employee, hours);
  const { pattern } = workDays;
  const onHoliday = workingDaysBetween(holiday?.from, holiday?.to, pattern);
  const weeksWithout = (days: readonly Day[]) =>
    weeksOfPeriod({ start, end, ...workDays, hoursCenti, skipDays: new Set(days) });
  const weeks = weeksWithout(onHoliday);
  const away = daysAway(employee, hours, pattern);
  if (away.length === 0) return weeks;
  const weeksAtWork = weeksWithout([...onHoliday, ...away]);
  const atWork = workDaysIn(weeksAtWork);
  const dayHours = dayHoursOf({ emp: employee, freq, daysPerWeek: pattern.length });
  const most =
    dayHours === null
      ? atWork * LONGEST_DAY_CENTI
      : ((workDaysIn(weeks) + atWork) / 2) * dayHours * 100;
  return hoursCenti > most ? weeks : weeksAtWork;
}

function haveHoursOf(stored: readonly HoursSpan[], weeks: readonly PeriodWeek[]): boolean {
  return weeks.every(({ start, centi }, index) => {
    const week = stored[index];
    return week?.start === start && week.centi === centi;
  });
}

/**
 * The weeks of a stored payment, spread with what is known today. Null if somebody typed them. Payrolls of earlier releases don't
 * tell: those spread the hours over all days but the ones of a holiday or a leave.
 */
export function spreadAgain(
  stored: NonNullable<PayrollPayment["hoursByWeek"]>,
  employee: SpreadEmployee,
  hours: HoursToSpread,
): PeriodWeek[] | null {
  const { start, end, hoursCenti, holiday } = hours;
  const weeks = spreadHours(employee, hours);
  const wereSpread = (pattern: WorkingPattern) => {
    const skipDays = new Set(workingDaysBetween(holiday?.from, holiday?.to, pattern));
    return haveHoursOf(stored, weeksOfPeriod({ start, end, hoursCenti, pattern, skipDays }));
  };
  const isSpread =
    stored.every((week) => week.isSpread) ||
    haveHoursOf(stored, weeks) ||
    [patternOf(employee), MONDAY_TO_FRIDAY].some(wereSpread);
  return isSpread ? weeks : null;
}
