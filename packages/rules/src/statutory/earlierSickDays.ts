/**
 * Sick days before a payment's own period that no payment has settled. The wage for them was paid before the sickness
 * was recorded, because a period can end after its payday and a sick note can come late.
 */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { SickPayRecord } from "@quorvex/contracts/employee";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type {
  DayPay,
  SettledSickDay,
  SickDayOutcome,
  SickPayment,
} from "@quorvex/contracts/statutoryPay";
import { daysBetween } from "../calendar/days.ts";
import { countWeekdays, sundayOf, weekdayOf } from "../calendar/weeks.ts";
import { penceOf } from "../money/pounds.ts";
import { LEAVE_TYPES } from "./leaveTypes.ts";
import { absencesFromRecord, isSickIn } from "./sickAbsences.ts";
import { type SickDay, WEEK_UNITS } from "./sickSchedule.ts";

export type SickPayHistory = readonly Pick<
  RecentPayroll,
  | "period"
  | "periodsCovered"
  | "supplementary"
  | "payment"
  | "statutoryPaid"
  | "sickDays"
  | "dayPay"
  | "weekdays"
  | "typedPay"
  | "workingHours"
  | "hoursBeforeReduce"
  | "hourlyPrice"
  | "holiday"
  | "olderSickPay"
>[];
type EarlierPayroll = SickPayHistory[number];

/** The time that a payroll paid for, and the employee's working days then. */
export interface PaidTime extends Pick<EarlierPayroll, "period" | "supplementary" | "weekdays"> {
  payment: Pick<EarlierPayroll["payment"], "coveredRange">;
}

/** The days for which a payroll paid sick pay. */
function paidDaysOf({ sickDays, olderSickPay }: EarlierPayroll): Day[] {
  if (!sickDays) return olderSickPay?.paidDays ?? [];
  return sickDays.flatMap(({ day, outcome }) => (outcome === "paid" ? day : []));
}

/** What the earlier payrolls did with the sick days. */
export interface SettledDays {
  /** No payment looks at them again. */
  settled: ReadonlySet<Day>;
  /** They were taken off a salary, also if their sick pay is still open, or the clerk was told to do so. */
  taken: ReadonlySet<Day>;
  /** The clerk was told that they aren't sick days any more, and may have corrected their pay. */
  removed: ReadonlySet<Day>;
}

export function settledDays(history: SickPayHistory): SettledDays {
  const known = history.flatMap(({ sickDays = [] }) => sickDays);
  const settled = known.flatMap(({ day, outcome }) => (outcome === "open" ? [] : day));
  const taken = known.flatMap(({ day, outcome, takenPence }) =>
    takenPence === undefined && outcome !== "named" ? [] : day,
  );
  // An older desktop leaves a day open that came back.
  const ended = known.filter(({ outcome }) => outcome !== "open");
  const last = new Map(ended.map(({ day, outcome }) => [day, outcome]));
  const removed = [...last].flatMap(([day, outcome]) => (outcome === "removed" ? day : []));
  return {
    settled: new Set([...settled, ...history.flatMap(paidDaysOf)]),
    taken: new Set(taken),
    removed: new Set(removed),
  };
}

/** The days that an ordinary payroll covered. */
export function coveredBy({ period, supplementary, payment }: PaidTime): DayRange | null {
  return supplementary ? null : (payment.coveredRange ?? period);
}

function isIn(day: Day, range: DayRange | null): boolean {
  return range !== null && day >= range.start && day <= range.end;
}

/** The ordinary payroll that paid for the time that includes the day. */
export function payrollOf<Payroll extends PaidTime>(
  day: Day,
  history: readonly Payroll[],
): Payroll | undefined {
  return history.find((payroll) => isIn(day, coveredBy(payroll)));
}

/** The working days of that time. For a time that wasn't paid, those of the next payroll, as if it had been paid in time. */
function weekdaysOn(day: Day, history: readonly PaidTime[]): readonly number[] | undefined {
  const payer =
    payrollOf(day, history) ?? history.find((payroll) => (coveredBy(payroll)?.start ?? "") > day);
  return payer?.weekdays;
}

export function wasCovered(day: Day, history: SickPayHistory): boolean {
  return payrollOf(day, history) !== undefined;
}

/** The first day covered by these payrolls and by a payment that starts on `start`. */
function firstDayOf(payrolls: SickPayHistory, start: Day): Day {
  const starts = payrolls.flatMap((payroll) => coveredBy(payroll)?.start ?? []);
  return starts.reduce((first, day) => (day < first ? day : first), start);
}

/** A part of the salary that is the pay of some working days, to the nearest penny. */
export function salaryOfDays(payPence: number, someDays: number, allDays: number): number {
  return allDays === 0 ? 0 : Math.round((payPence * Math.min(someDays, allDays)) / allDays);
}

/**
 * True if a payroll paid maternity or adoption pay for the day. There is no sick pay beside it (GOV.UK, Statutory Sick
 * Pay, "Eligibility").
 */
export function wasOnLeave(day: Day, history: SickPayHistory): boolean {
  return LEAVE_TYPES.some(({ key, replacesSalary }) =>
    history.some(({ statutoryPaid }) => {
      const span = statutoryPaid?.[key];
      return replacesSalary && span !== undefined && day >= span.from && day <= span.to;
    }),
  );
}

/** Hourly staff have holiday pay for these days, and sick pay would pay them twice. */
function wasOnHoliday(day: Day, history: SickPayHistory): boolean {
  return history.some(({ holiday }) => {
    const { from, to = from } = holiday ?? {};
    return from !== undefined && to !== undefined && day >= from && day <= to;
  });
}

/**
 * The day's share of the weekly rate goes by the working days of that time, as if its note had come in time. Not for an
 * absence that has qualifying days of its own.
 */
export function withShareOfThatTime(day: SickDay, history: readonly PaidTime[]): SickDay {
  const then = weekdaysOn(day.ymd, history);
  if (!then?.includes(weekdayOf(day.ymd))) return day;
  const units = Math.floor((day.units * day.qdsInWeek) / then.length);
  return { ...day, units, qdsInWeek: then.length };
}

/** Gives each day what the days before it have left of its week's rate. */
export function weekLimit(used = new Map<Day, number>()): (day: SickDay) => SickDay {
  return (day) => {
    const week = sundayOf(day.ymd);
    const before = used.get(week) ?? 0;
    const units = Math.min(day.units, Math.max(0, WEEK_UNITS - before));
    if (day.payable) used.set(week, before + units);
    return { ...day, units };
  };
}

/**
 * A week has no more than the weekly rate, also if an earlier payroll paid a part of it by other working days. Not for
 * absences that have qualifying days of their own.
 */
export function withinWeeklyRate(days: readonly SickDay[], history: SickPayHistory): SickDay[] {
  const used = new Map<Day, number>();
  const paid = new Set(history.flatMap(paidDaysOf));
  const { removed } = settledDays(history);
  for (const day of paid) {
    const worked = payrollOf(day, history)?.weekdays?.length;
    const week = sundayOf(day);
    // What was paid for days that aren't sick days any more is left to the clerk.
    if (worked && !removed.has(day)) used.set(week, (used.get(week) ?? 0) + WEEK_UNITS / worked);
  }
  const limited = weekLimit(used);
  return days.map((day) => (paid.has(day.ymd) ? day : limited(day)));
}

export interface EarlierDay extends SickDay {
  outcome: SickDayOutcome;
  /** No salary was paid for the day, so its sick pay is added to this payment. */
  withoutPay?: boolean;
  takenPence?: number;
  salaryPence?: number;
}

export interface EarlierDaysInput {
  /** The first day of the payment's own period. */
  start: Day;
  history: SickPayHistory;
  /** The salary of this payment from which earlier days can be taken. Null for hourly pay. */
  salaryLeftPence: number | null;
  /** True if the employer takes sick days off the salary. Otherwise the sick pay is a part of the salary. */
  isDeducted: (day: SickDay) => boolean;
  /** The weekdays on which the employee works now. */
  weekdays: readonly number[];
  /** True if the absence has qualifying days of its own. */
  hasOwnPattern: (day: SickDay) => boolean;
  /** Every day that is still owed its sick pay, whatever this payment can take off. */
  onlyOwed?: boolean;
  /** The first day of an employment whose beginning lies before the first payroll. */
  unpaidFrom?: Day | null;
}

/** The salary that was paid for single days, and what of this payment's salary is left to take it off. */
class EarlierSalaries {
  readonly #input: EarlierDaysInput;
  readonly #taken: Set<Day>;
  #salaryLeft: number | null;

  constructor(input: EarlierDaysInput, taken: ReadonlySet<Day>) {
    this.#input = input;
    this.#taken = new Set(taken);
    this.#salaryLeft = input.salaryLeftPence;
  }

  /** Where the payroll doesn't tell the working days of that time, today's count. */
  #weekdaysOf({ weekdays }: EarlierPayroll): readonly number[] {
    return weekdays ?? this.#input.weekdays;
  }

  /** Payrolls of earlier releases stored the salary alone. */
  #dayPayOf(payroll: EarlierPayroll, range: DayRange): Required<DayPay> | null {
    const { dayPay, olderSickPay } = payroll;
    const pence = olderSickPay?.salary ? penceOf(olderSickPay.salary) : dayPay?.pence;
    if (pence === undefined) return null;
    return { pence, days: dayPay?.days ?? countWeekdays(range, this.#weekdaysOf(payroll)) };
  }

  /** What is still to be taken for the day. Days of one payroll are rounded together. */
  ofDay(day: Day): { pence: number; isTyped: boolean } {
    const { history } = this.#input;
    const nothing = { pence: 0, isTyped: false };
    const payroll = payrollOf(day, history);
    const range = payroll && coveredBy(payroll);
    if (!range || this.#taken.has(day)) return nothing;
    const dayPay = this.#dayPayOf(payroll, range);
    const hadSalary = (one: Day) => this.#weekdaysOf(payroll).includes(weekdayOf(one));
    if (!dayPay || !hadSalary(day)) return nothing;
    const before = [...this.#taken].filter((one) => isIn(one, range) && hadSalary(one)).length;
    const upTo = (days: number) => salaryOfDays(dayPay.pence, days, dayPay.days);
    return {
      pence: upTo(before + 1) - upTo(before),
      isTyped: payroll.typedPay?.salary !== undefined,
    };
  }

  #fits(pence: number): boolean {
    if (this.#salaryLeft === null || pence > this.#salaryLeft) return false;
    this.#salaryLeft -= pence;
    return true;
  }

  /**
   * Which days have sick pay goes by today's working days, and which had a salary by those of that time. Where they
   * differ, the working days have changed or were corrected since, and only the clerk knows which.
   */
  hasOtherWeekdays(day: SickDay): boolean {
    const { history, weekdays, hasOwnPattern, isDeducted } = this.#input;
    const then = weekdaysOn(day.ymd, history) ?? weekdays;
    const weekday = weekdayOf(day.ymd);
    const wasWorked = then.includes(weekday);
    if (hasOwnPattern(day) || wasWorked === weekdays.includes(weekday)) return false;
    // A salary that the employer kept paying isn't owed back.
    return !wasWorked || isDeducted(day);
  }

  /** Leaves the day to the clerk. */
  name(day: SickDay): EarlierDay[] {
    const { pence } = this.ofDay(day.ymd);
    if (pence === 0) {
      const isDue = day.payable || day.reason === "NOT_QUALIFYING_DAY";
      return [{ ...day, outcome: isDue ? "named" : "refused" }];
    }
    this.#taken.add(day.ymd);
    return [{ ...day, outcome: "named", salaryPence: pence }];
  }

  /** Replaces the salary that was paid for the day with sick pay. */
  replace(day: SickDay, isOlder: boolean): EarlierDay[] {
    const { pence, isTyped } = this.ofDay(day.ymd);
    const isByHand = isOlder || this.#salaryLeft === null;
    if (!this.#input.isDeducted(day)) {
      // The salary included the sick pay, so nothing is owed. Now this salary includes it, and it is reported.
      return isByHand ? [] : [{ ...day, outcome: this.#fits(pence) ? "paid" : "open" }];
    }
    // Whoever typed the salary may have left the day out. Hourly pay has no salary to take the day off.
    if (isByHand || isTyped) return this.name(day);
    if (!this.#fits(pence)) return [{ ...day, outcome: "open" }];
    this.#taken.add(day.ymd);
    return [{ ...day, outcome: "paid", takenPence: pence }];
  }
}

/**
 * From this day on, unpaid days before the first list are named once. Payrolls of earlier releases don't tell what they
 * did with a sick day that they didn't pay: it may have been settled by hand.
 */
function firstOlderDay(history: SickPayHistory, start: Day): Day {
  const known = history.filter((one) => one.sickDays ?? one.olderSickPay);
  return firstDayOf(known, start);
}

/**
 * Settles the open days before the payment's period, back to the first payroll that says what it did with each sick day.
 * What is taken off the salary is what the payroll of that time paid for the day.
 */
export function settleEarlierDays(days: readonly SickDay[], input: EarlierDaysInput): EarlierDay[] {
  const { start, history, hasOwnPattern, onlyOwed = false, unpaidFrom } = input;
  const { settled, taken, removed } = settledDays(history);
  const isBack = ({ ymd }: SickDay) => removed.has(ymd) && !onlyOwed;
  const open = days.filter((day) => day.ymd < start && (!settled.has(day.ymd) || isBack(day)));
  if (open.length === 0) return [];
  const listed = history.filter(({ sickDays }) => sickDays);
  const firstListed = firstDayOf(listed, start);
  const [firstOlder, firstPaid] = [firstOlderDay(history, start), firstDayOf(history, start)];
  // Where the company pays sick days as usual, their salary is owed, and not their sick pay alone.
  const isUnpaid = (day: SickDay) =>
    Boolean(unpaidFrom && day.ymd >= unpaidFrom && day.ymd < firstPaid && input.isDeducted(day));
  const salaries = new EarlierSalaries(input, taken);
  const openDays = open.some(hasOwnPattern)
    ? open.map((day) => (hasOwnPattern(day) ? day : withShareOfThatTime(day, history)))
    : withinWeeklyRate(
        open.map((day) => withShareOfThatTime(day, history)),
        history,
      );
  return openDays.flatMap((day): EarlierDay[] => {
    if (isBack(day)) return salaries.name(day);
    const isOlder = day.ymd < firstListed;
    const isOnLeave = wasOnLeave(day.ymd, history);
    const isRefused = day.reason !== "NO_AWE" && (!day.payable || isOnLeave);
    const isUnknown = day.ymd < firstOlder && !isUnpaid(day);
    if (isOlder && (!day.payable || isRefused || isUnknown)) return [];
    const goesByWeekday = day.payable || day.reason === "NOT_QUALIFYING_DAY";
    if (goesByWeekday && !isOnLeave && !onlyOwed && salaries.hasOtherWeekdays(day)) {
      return salaries.name(day);
    }
    if (!day.payable || isRefused) return [{ ...day, outcome: isRefused ? "refused" : "open" }];
    if (onlyOwed) return [{ ...day, outcome: "paid", withoutPay: true }];
    if (salaries.ofDay(day.ymd).pence > 0) return salaries.replace(day, isOlder);
    // An older payroll may have paid hours for the day.
    const mayHavePay = isOlder || wasOnHoliday(day.ymd, history);
    return [
      mayHavePay ? { ...day, outcome: "named" } : { ...day, outcome: "paid", withoutPay: true },
    ];
  });
}

/** Days less than a week apart are one range: between them the employee didn't work. */
export function rangesOf(days: readonly Day[]): DayRange[] {
  const ranges: DayRange[] = [];
  for (const day of days.toSorted()) {
    const last = ranges.at(-1);
    if (last && daysBetween(last.end, day) < 7) last.end = day;
    else ranges.push({ start: day, end: day });
  }
  return ranges;
}

/** True if the payroll that covered the day paid hours, typed or usual. Only the clerk knows if they include the day. */
export function hadHours(day: Day, history: SickPayHistory): boolean {
  const payroll = payrollOf(day, history);
  if (!payroll) return false;
  const { sickDays, dayPay, typedPay } = payroll;
  // Payrolls of earlier releases don't tell.
  if (!sickDays) return true;
  return !dayPay && typedPay?.salary === undefined && typedPay?.workingHours !== 0;
}

/** True if the payroll that covered the day paid the usual hours, which include it. Typed hours leave sick days out. */
export function hadUsualHours(day: Day, history: SickPayHistory): boolean {
  const payroll = payrollOf(day, history);
  return hadHours(day, history) && payroll?.typedPay?.workingHours === undefined;
}

/** What the payroll of that time paid for a working day with the usual hours, in pounds. */
export function usualHoursPay(
  day: Day,
  history: SickPayHistory,
  weekdays: readonly number[],
): number {
  const payroll = payrollOf(day, history);
  const range = payroll && coveredBy(payroll);
  const worked = payroll?.weekdays ?? weekdays;
  if (!range || !worked.includes(weekdayOf(day)) || !hadUsualHours(day, history)) return 0;
  const { workingHours = 0, hoursBeforeReduce = workingHours, hourlyPrice = 0 } = payroll;
  return (hoursBeforeReduce * hourlyPrice) / countWeekdays(range, worked);
}

/** The days of earlier periods that a payment pays. */
export function earlierDaysIn({ paidDays, period }: SickPayment): Day[] {
  return paidDays.filter((day) => day < period.start);
}

/** Payrolls of earlier releases don't tell what they took off. Only the last ones are looked at. */
function removedSinceOlder(history: SickPayHistory, isSick: (day: Day) => boolean): Day[] {
  const removed: Day[] = [];
  for (const payroll of history.toReversed()) {
    if (payroll.supplementary) continue;
    const days = paidDaysOf(payroll).filter((day) => !isSick(day));
    if (days.length === 0) break;
    removed.push(...days);
  }
  return removed;
}

/**
 * Days that earlier payrolls counted as sickness, or left to the clerk, and that the record no longer has: the absence
 * was deleted, or was paid to the end of the period while it was open and ended earlier. Each is named once, however late
 * that was entered.
 */
export function removedSickDays(
  record: SickPayRecord | null | undefined,
  history: SickPayHistory,
): SettledSickDay[] {
  const absences = absencesFromRecord(record);
  const isSick = (day: Day) => absences.some((one) => isSickIn({ start: day, end: day }, one));
  const known = history.flatMap(({ sickDays = [] }) => sickDays);
  if (history.every(({ sickDays }) => !sickDays)) {
    return removedSinceOlder(history, isSick).map((day) => ({ day, outcome: "removed" }));
  }

  const named = new Set(known.flatMap(({ day, outcome }) => (outcome === "removed" ? day : [])));
  const owed = new Map<Day, { taken: number; paid: number }>();
  for (const { day, outcome, takenPence, salaryPence, sspPence = 0 } of known) {
    // The clerk was told to settle the named ones.
    const isSettled = outcome === "paid" || outcome === "named";
    if ((!isSettled && takenPence === undefined) || named.has(day) || isSick(day)) continue;
    const { taken, paid } = owed.get(day) ?? { taken: 0, paid: 0 };
    const off = takenPence ?? salaryPence ?? 0;
    owed.set(day, { taken: taken + off, paid: paid + (isSettled ? sspPence : 0) });
  }
  return Array.from(owed, ([day, { taken, paid }]): SettledSickDay => ({
    day,
    outcome: "removed",
    ...(taken > 0 && { owedPence: taken - paid }),
  }));
}
