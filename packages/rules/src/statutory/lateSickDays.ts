/**
 * Sick days before a payment's own period that no payment has settled. The wage for them was paid before the sickness
 * was recorded, because a period can end after its payday and a sick note can come late.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { SickDayOutcome, SickPayment } from "@quorvex/contracts/statutoryPay";
import { weekdayOf } from "../calendar/weeks.ts";
import { wasOnLeave } from "./leaveDays.ts";
import {
  coveredBy,
  extraPayrollOf,
  mayBePaidLater,
  payrollOf,
  salaryOf,
  workingDaysOf,
} from "./paidPeriods.ts";
import { hasOwnPattern, isPaidByCompany, type PaymentSickness } from "./paymentSickness.ts";
import { settledDays } from "./settledSickDays.ts";
import { normalisePattern } from "./sickAbsences.ts";
import type { SickDay } from "./sickSchedule.ts";
import { weekdaysOn, withinWeeklyRate, withShareOfThatTime } from "./sickWeeklyRate.ts";

/** A part of the salary that is the pay of some working days, to the nearest penny. */
export function salaryOfDays(payPence: number, someDays: number, allDays: number): number {
  return allDays === 0 ? 0 : Math.round((payPence * Math.min(someDays, allDays)) / allDays);
}

/** Hourly staff have holiday pay for these days, and sick pay would pay them twice. */
function wasOnHoliday(day: Day, payrolls: readonly RecentPayroll[]): boolean {
  return payrolls.some(({ holiday }) => {
    const { from, to = from } = holiday ?? {};
    return from !== undefined && to !== undefined && day >= from && day <= to;
  });
}

export interface LateDay extends SickDay {
  outcome: SickDayOutcome;
  /** No salary was paid for the day, so its sick pay is added to this payment. */
  withoutPay?: boolean;
  takenPence?: number;
}

/** The salary that was paid for single days, and what of this payment's salary is left to take it off. */
class PaidSalaries {
  readonly #payrolls: readonly RecentPayroll[];
  readonly #weekdays: readonly number[];
  readonly #taken: Set<Day>;
  #salaryLeft: number | null;

  constructor(
    { recentPayrolls = [], pattern }: PaymentSickness,
    taken: ReadonlySet<Day>,
    salaryLeftPence: number | null,
  ) {
    this.#payrolls = recentPayrolls;
    this.#weekdays = normalisePattern(pattern);
    this.#taken = new Set(taken);
    this.#salaryLeft = salaryLeftPence;
  }

  /** What is still to be taken for the day. Days of one payroll are rounded together. */
  ofDay(day: Day): number {
    const payroll = payrollOf(day, this.#payrolls);
    const salary = payroll && salaryOf(payroll, this.#weekdays);
    if (!salary || this.#taken.has(day)) return 0;
    const paidDays = workingDaysOf(payroll, this.#weekdays);
    if (!paidDays.includes(day)) return 0;
    const before = paidDays.filter((one) => this.#taken.has(one)).length;
    const upTo = (days: number) => salaryOfDays(salary.pence, days, salary.days);
    return upTo(before + 1) - upTo(before);
  }

  #fits(pence: number): boolean {
    if (this.#salaryLeft === null || pence > this.#salaryLeft) return false;
    this.#salaryLeft -= pence;
    return true;
  }

  /** Leaves the day to the clerk. */
  name(day: SickDay): LateDay {
    if (this.ofDay(day.ymd) === 0) {
      const isDue = day.payable || day.reason === "NOT_QUALIFYING_DAY";
      return { ...day, outcome: isDue ? "named" : "refused" };
    }
    this.#taken.add(day.ymd);
    return { ...day, outcome: "named" };
  }

  /** The salary included the sick pay, so nothing is owed. If this salary includes it now, it is reported. */
  include(day: SickDay): LateDay {
    return { ...day, outcome: this.#fits(this.ofDay(day.ymd)) ? "paid" : "open" };
  }

  /** Replaces the salary that was paid for the day with sick pay. */
  replace(day: SickDay): LateDay {
    const pence = this.ofDay(day.ymd);
    // Whoever typed the salary may have left the day out. Hourly pay has no salary to take the day off.
    const isTyped = payrollOf(day.ymd, this.#payrolls)?.typedPay?.salary !== undefined;
    if (isTyped || this.#salaryLeft === null) return this.name(day);
    if (!this.#fits(pence)) return { ...day, outcome: "open" };
    this.#taken.add(day.ymd);
    return { ...day, outcome: "paid", takenPence: pence };
  }
}

/**
 * Which days have sick pay goes by today's working days, and which had a salary by those of that time. Where they
 * differ, the working days have changed or were corrected since. Only the clerk knows which, so no sum is named.
 */
function hasOtherWeekdays(day: SickDay, sickness: PaymentSickness): boolean {
  const weekdays = normalisePattern(sickness.pattern);
  const then = weekdaysOn(day.ymd, sickness.recentPayrolls ?? []) ?? weekdays;
  const weekday = weekdayOf(day.ymd);
  const wasWorked = then.includes(weekday);
  if (hasOwnPattern(day, sickness) || wasWorked === weekdays.includes(weekday)) return false;
  // A salary that the employer kept paying isn't owed back.
  return !wasWorked || !isPaidByCompany(day, sickness);
}

/** The days with their share of the week's rate, as if their notes had come in time. */
function asOfThatTime(days: readonly SickDay[], sickness: PaymentSickness): SickDay[] {
  const { recentPayrolls = [] } = sickness;
  const isOwn = (day: SickDay) => hasOwnPattern(day, sickness);
  const shared = days.map((day) => (isOwn(day) ? day : withShareOfThatTime(day, recentPayrolls)));
  return days.some(isOwn) ? shared : withinWeeklyRate(shared, recentPayrolls);
}

/** The first day that any payroll paid for, or this payment, and the first one by how much the payrolls tell of sickness. */
function firstDaysOf(payrolls: readonly RecentPayroll[], start: Day) {
  const firstOf = (some: readonly RecentPayroll[]): Day =>
    some
      .flatMap((payroll) => coveredBy(payroll)?.start ?? [])
      .reduce((first, day) => (day < first ? day : first), start);
  return {
    paid: firstOf(payrolls),
    /** What was done with each sick day. */
    listed: firstOf(payrolls.filter(({ sickDays }) => sickDays)),
    /** At least which days had sick pay. The others may have been settled by hand, so they are named once. */
    older: firstOf(payrolls.filter(({ sickDays, olderSickPay }) => sickDays ?? olderSickPay)),
  };
}

/**
 * Settles the open days before the payment's period, back to the first payroll that says what it did with each sick day.
 * What is taken off the salary is what the payroll of that time paid for the day. `salaryLeftPence` is the salary of this
 * payment from which it can be taken; null for hourly pay.
 */
export function settleLateDays(
  days: readonly SickDay[],
  sickness: PaymentSickness,
  salaryLeftPence: number | null,
): LateDay[] {
  const { period, recentPayrolls: payrolls = [], onlyOwed = false, unpaidFrom } = sickness;
  const { settled, taken, removed } = settledDays(payrolls);
  const isBack = ({ ymd }: SickDay) => removed.has(ymd) && !onlyOwed;
  const open = days.filter(
    (day) => day.ymd < period.start && (!settled.has(day.ymd) || isBack(day)),
  );
  if (open.length === 0) return [];
  const first = firstDaysOf(payrolls, period.start);
  const salaries = new PaidSalaries(sickness, taken, salaryLeftPence);
  return asOfThatTime(open, sickness).flatMap((day): LateDay | [] => {
    const { ymd, payable, reason } = day;
    if (isBack(day)) return salaries.name(day);
    const isByCompany = isPaidByCompany(day, sickness);
    const isOlder = ymd < first.listed;
    // There is no sick pay beside maternity or adoption pay (GOV.UK, Statutory Sick Pay, "Eligibility").
    const isOnLeave = wasOnLeave(ymd, payrolls, sickness.leaveRecords);
    const isRefused = reason !== "NO_AWE" && (!payable || isOnLeave);
    // Where the company pays sick days as usual, their salary is owed, and not their sick pay alone.
    const isUnpaid = Boolean(unpaidFrom && ymd >= unpaidFrom && ymd < first.paid && !isByCompany);
    if (isOlder && (!payable || isRefused || (ymd < first.older && !isUnpaid))) return [];
    const goesByWeekday = payable || reason === "NOT_QUALIFYING_DAY";
    if (goesByWeekday && !isOnLeave && !onlyOwed && hasOtherWeekdays(day, sickness)) {
      return salaries.name({ ...day, payable: false, reason: "NOT_QUALIFYING_DAY" });
    }
    if (!payable || isRefused) return { ...day, outcome: isRefused ? "refused" : "open" };
    if (onlyOwed) return { ...day, outcome: "paid", withoutPay: true };
    if (salaries.ofDay(ymd) > 0) {
      if (isByCompany) return isOlder || salaryLeftPence === null ? [] : salaries.include(day);
      return isOlder ? salaries.name(day) : salaries.replace(day);
    }
    // An older payroll may have paid hours for the day.
    const hadExtraSalary = extraPayrollOf(ymd, payrolls)?.typedPay?.salary !== undefined;
    const mayHavePay =
      isOlder || hadExtraSalary || wasOnHoliday(ymd, payrolls) || mayBePaidLater(ymd, payrolls);
    return mayHavePay
      ? { ...day, outcome: "named" }
      : { ...day, outcome: "paid", withoutPay: true };
  });
}

/** The days of earlier periods that a payment pays. */
export function earlierDaysIn({ paidDays, period }: SickPayment): Day[] {
  return paidDays.filter((day) => day < period.start);
}
