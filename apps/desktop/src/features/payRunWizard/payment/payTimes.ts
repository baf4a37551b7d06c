/**
 * Which days a payment is for. Only the employer knows whether that is the payday's own week or month, or the one before. So
 * nothing here may lead to a sum: it tells when a question is worth asking.
 */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { MONTHS_IN_PERIOD, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { weekdayOf } from "@quorvex/rules/calendar/weeks";
import { patternOf, workingDaysBetween } from "@quorvex/rules/calendar/workingDays";
import { employedDays, isOnLeave } from "@quorvex/rules/pay/payment/employedDays";
import { daysBesideLeave, timeOfPay } from "@quorvex/rules/pay/payment/usualPayOn";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { LEAVE_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { hasUsualPay, type RowWithUsual } from "./followRecord.ts";
import { type Earlier, type Facts, hadBasicPay, paydayPayrolls, periodsPaid } from "./runRow.ts";

type PayTerms = Pick<Facts, "payrollType" | "salaryType">;

/** A salary that is paid later in a month is for that month. */
const LAST_DAY_FOR_MONTH_BEFORE = "17";

/** The times that a payment can be for. The usual pay is worked out for the first of them. */
export function payTimesOf(payday: Day, terms: PayTerms, periods = 1): DayRange[] {
  const own = timeOfPay(terms, payday, periods);
  const last = timeOfPay(terms, payday);
  if (!own || !last) return [];
  const isMonthlySalary =
    terms.salaryType !== "hourly" && (normaliseFreq(terms.payrollType) ?? "") in MONTHS_IN_PERIOD;
  const isOwn = isMonthlySalary && payday.slice(8) > LAST_DAY_FOR_MONTH_BEFORE;
  const before = isOwn ? null : timeOfPay(terms, addDays(last.start, -1), periods);
  return before ? [own, before] : [own];
}

/** The times of an earlier payment, by the pay of then. */
export function timesOfEarlier({ paymentDate, period, dayPay }: Earlier): DayRange[] {
  const salaryType = dayPay ? "fixed" : "hourly";
  return period ? payTimesOf(paymentDate, { payrollType: period.freq, salaryType }) : [];
}

export const REPLACING = LEAVE_TYPES.filter(({ replacesSalary }) => replacesSalary);

/** True if the range has a working day of the employment outside leaves that replace the pay. */
export function hasWorkIn(facts: Facts, { start, end }: DayRange): boolean {
  const startedOn = toYmd(facts.dateStarted) ?? start;
  const leftOn = leavingDayOf(facts) ?? end;
  return workingDaysBetween(start, end, patternOf(facts)).some(
    (day) => day >= startedOn && day <= leftOn && !isOnLeave(day, facts, REPLACING),
  );
}

/**
 * True if the system has assumed the days that the basic pay is for. Whoever types the pay knows them, and the record may have
 * no usual pay.
 */
export function hasAssumedPay({ row, facts, usual }: RowWithUsual & { facts: Facts }): boolean {
  const { salaryType, hoursTotal, fixedSalary } = facts;
  const isKnown = Boolean(salaryType === "hourly" ? hoursTotal : fixedSalary);
  return isKnown && !row.supplementary && !row.pal && hasUsualPay({ row, usual });
}

/** The payday's week and those before it. Most employers' weeks begin on a Monday, and HMRC's on the weekday of 6 April. */
export function mondayWeeksTo(payday: Day, weeks = 1): DayRange {
  const monday = addDays(payday, -((weekdayOf(payday) + 6) % 7));
  return { start: addDays(monday, 7 - 7 * weeks), end: addDays(monday, 6) };
}

/** A payment for the week before can have a day that neither of HMRC's weeks has. Null if they are the same weeks. */
function mondayWeekBefore(payday: Day, facts: Facts): DayRange | null {
  const week = mondayWeeksTo(addDays(payday, -7));
  const isOther = payTimesOf(payday, facts).every(({ start }) => start !== week.start);
  return normaliseFreq(facts.payrollType) === "W1" && isOther ? week : null;
}

function daysOutsideLeaves(facts: Facts, time: DayRange) {
  const { all, employed } = employedDays(facts, time);
  const days = employed.filter((day) => !isOnLeave(day, facts, REPLACING));
  return all.some((day) => isOnLeave(day, facts, REPLACING)) ? { days, worked: days.length } : null;
}

/** The times of a payment, with the days of each beside a leave. Leave pay of earlier times is known by now. */
function timesBesideLeave(facts: Facts, payday: Day, periods: number) {
  const times = payTimesOf(payday, facts, periods).map((time, index) => ({
    time,
    beside: daysBesideLeave(facts, index === 0 ? payday : time.end, periods),
  }));
  const week = mondayWeekBefore(payday, facts);
  return week ? [...times, { time: week, beside: daysOutsideLeaves(facts, week) }] : times;
}

/** True if a leave replaces the pay for a part of the times that the payment can be for. */
export function hasLeaveIn(facts: Facts, payday: Day, periods: number): boolean {
  return timesBesideLeave(facts, payday, periods).some(({ beside }) => beside !== null);
}

/** Whether somebody expects basic pay on a payday. Hours can be different each time, so the record may have none. */
export function hasBasicPayOn(facts: Facts, payday: Day): boolean {
  const { salary, workingHours, hourlyPrice } = usualPay(facts, 1);
  const amount = facts.salaryType === "hourly" ? (workingHours ?? hourlyPrice) : salary;
  // Most employers pay no salary beside a leave that is paid on top, either.
  const mayHaveWorked = timesBesideLeave(facts, payday, 1).some(({ time, beside }) =>
    beside
      ? beside.worked > 0
      : employedDays(facts, time).all.some((day) => !isOnLeave(day, facts)),
  );
  return Boolean(amount) && mayHaveWorked;
}

/** True if the payday's usual pay would be another for one of the times that the payment can be for. */
export function isForOtherDays(facts: Facts, payday: Day, periods = 1): boolean {
  const own = daysBesideLeave(facts, payday, periods);
  const part = own ? own.worked / own.all : 1;
  return timesBesideLeave(facts, payday, periods).some(({ time, beside }) => {
    const { all, employed } = employedDays(facts, time);
    const paid = employed.filter((day) => beside?.days.includes(day) ?? true);
    return paid.length / all.length !== part;
  });
}

/**
 * True if a last payment may leave days before the last one unpaid: those after its own time, as where it is for the week
 * before, and those since the last payment's.
 */
export function mayOweMore(facts: Facts, payday: Day): boolean {
  const leavingDay = leavingDayOf(facts) ?? payday;
  const last = paydayPayrolls(facts).findLast(({ paymentDate }) => paymentDate < payday);
  const lastTimes = last ? timesOfEarlier(last) : [];
  return payTimesOf(payday, facts).some(({ start, end }, index) => {
    const paidUntil = (lastTimes[index] ?? lastTimes[0])?.end;
    const skipped = { start: addDays(paidUntil ?? start, 1), end: addDays(start, -1) };
    return (
      hasWorkIn(facts, { start: addDays(end, 1), end: leavingDay }) || hasWorkIn(facts, skipped)
    );
  });
}

/** The same for an extra payment, which has no time of its own: the payment before it can have been for the time before. */
export function mayOweBesideExtra(facts: Facts, payday: Day): boolean {
  const leavingDay = leavingDayOf(facts) ?? payday;
  const last = paydayPayrolls(facts).findLast(({ paymentDate }) => paymentDate <= payday);
  return (last ? timesOfEarlier(last) : []).some(({ end }) =>
    hasWorkIn(facts, { start: addDays(end, 1), end: leavingDay }),
  );
}

export interface PaidUpToLeaving {
  payday: Day;
  /** Its time goes on after the last day. */
  isForLaterDays: boolean;
}

/**
 * The last basic pay before a payday, if it was the whole usual one and reaches the last day, whichever time it was for: not with a
 * week in hand, and not where a payday early in the month is for the month before.
 */
export function paidUpToLeaving(facts: Facts, payday: Day): PaidUpToLeaving | null {
  const leavingDay = leavingDayOf(facts);
  const last = paydayPayrolls(facts).findLast(
    (paid) => paid.paymentDate < payday && hadBasicPay(paid) && paid.basicPay !== 0,
  );
  if (!leavingDay || !last || periodsPaid(facts, last) < 1) return null;
  const week = mondayWeekBefore(last.paymentDate, { ...facts, payrollType: last.period?.freq });
  const times = [...timesOfEarlier(last), ...(week ? [week] : [])];
  const mayOwe = times.some(({ end }) =>
    hasWorkIn(facts, { start: addDays(end, 1), end: leavingDay }),
  );
  if (times.length === 0 || mayOwe) return null;
  // Whoever types hours, or imports them, has those that were worked.
  const isForLaterDays =
    last.typedPay?.workingHours === undefined &&
    times.some(
      ({ end }) => workingDaysBetween(addDays(leavingDay, 1), end, patternOf(facts)).length > 0,
    );
  return { payday: last.paymentDate, isForLaterDays };
}
