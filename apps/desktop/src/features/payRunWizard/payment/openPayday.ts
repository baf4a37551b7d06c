/**
 * A pay period that was paid before its payday: it counts as paid, so that the usual pay of the payday is easily forgotten.
 */
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { isBankingDay, lastBankingDay } from "@quorvex/rules/calendar/bankHolidays";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { calendarMonths } from "@quorvex/rules/calendar/monthSteps";
import { paydaysWithoutRun } from "@quorvex/rules/calendar/payPeriodDue";
import { normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { isPaidForChristmas, nextPaydayOf } from "@quorvex/rules/calendar/usualPaydays";
import { openingPaymentFor } from "@quorvex/rules/employment/openingYtd";
import { earlierInSamePeriod } from "@quorvex/rules/pay/samePeriod";
import { isOnTopOnly, paidOnTopOnly } from "./onTopOnly.ts";
import { hasBasicPayOn } from "./payTimes.ts";
import {
  type BasicPayment,
  type Earlier,
  type Facts,
  hadBasicPay,
  paydayPayrolls,
  periodsPaid,
} from "./runRow.ts";

/** A cache: every keystroke asks for the paydays of everybody in the run. */
const known = new WeakMap<Facts, readonly Day[]>();

/** Those at the present pay frequency, without those of bonuses and the like. */
export function paydaysOf(facts: Facts): readonly Day[] {
  const found = known.get(facts);
  if (found) return found;
  const freq = normaliseFreq(facts.payrollType);
  // Legacy payrolls have no period.
  const paid = paydayPayrolls(facts).filter(
    (one) => (one.period?.freq ?? freq) === freq && !isOnTopOnly(one),
  );
  const paydays = paid.map(({ paymentDate }) => paymentDate);
  known.set(facts, paydays);
  return paydays;
}

export function isEmployedOn(facts: Facts, day: Day): boolean {
  const leavingDay = leavingDayOf(facts);
  return !leavingDay || leavingDay >= day;
}

/** For each pay frequency the paydays of whoever has most: a starter's own don't show the employer's habits yet. */
export function habitsOf(
  staff: readonly Facts[],
  day: Day,
): ReadonlyMap<PayFrequency | null, readonly Day[]> {
  const habits = new Map<PayFrequency | null, readonly Day[]>();
  for (const one of staff) {
    const freq = normaliseFreq(one.payrollType);
    const own = paydaysOf(one);
    if (own.length > (habits.get(freq)?.length ?? 0) && isEmployedOn(one, day)) {
      habits.set(freq, own);
    }
  }
  return habits;
}

/** A payday can come this much earlier for a weekend, a bank holiday or a short month. */
export const MOST_DAYS_EARLY = 4;

/** The last payday that a run on this date can be for, in the same pay period. December's can come before Christmas. */
function latestPayday(paymentDate: Day, freq: PayFrequency): Day {
  if (freq !== "M1") return paymentDate;
  const { end } = periodRange(paymentDate, freq);
  const latest = isPaidForChristmas(paymentDate)
    ? calendarMonths(paymentDate).end
    : addDays(paymentDate, MOST_DAYS_EARLY);
  return latest < end ? latest : end;
}

/** All employees, and what their payments tell of the employer's paydays. */
export interface Staff {
  all: readonly Facts[];
  habits: ReturnType<typeof habitsOf>;
}

/** A cache: it is the same for everybody in the run. */
const staffs = new WeakMap<ReadonlyMap<string, Facts>, Staff & { day: Day }>();

export function staffOf(factsById: ReadonlyMap<string, Facts>, day: Day): Staff {
  const found = staffs.get(factsById);
  if (found?.day === day) return found;
  const all = [...factsById.values()];
  const staff = { day, all, habits: habitsOf(all, day) };
  staffs.set(factsById, staff);
  return staff;
}

/** The last paydays before a day. A starter's are the colleagues', and after a move the other software's last one. */
function paydaysBefore(facts: Facts, before: Day, { habits }: Staff): readonly Day[] {
  const own = paydaysOf(facts).filter((day) => day < before);
  const elsewhere = openingPaymentFor(facts, before)?.paymentDate;
  if (own.length > 0) return own;
  if (elsewhere) return [elsewhere];
  const startedOn = toYmd(facts.dateStarted) ?? "";
  const colleagues = habits.get(normaliseFreq(facts.payrollType)) ?? [];
  return colleagues.filter((day) => day < startedOn);
}

/** The paydays without pay that a run up to a day can be for, until the end of the day's pay period. */
function paydaysDue(paydays: readonly Day[], freq: PayFrequency, until: Day): Day[] {
  const { end } = periodRange(until, freq);
  // The money of the next period's payday can leave before a bank holiday in this one.
  return paydaysWithoutRun(paydays, freq, until).filter((day) => day <= end);
}

/** True if at least half of the people with this pay frequency had their usual pay on a day, as before Christmas. */
function isPaydayOfMost(day: Day, freq: PayFrequency, { all }: Staff): boolean {
  const colleagues = all.filter(
    (one) => normaliseFreq(one.payrollType) === freq && isEmployedOn(one, day),
  );
  const paid = colleagues.filter((one) =>
    one.recentPayrolls.some(
      (payment) => payment.paymentDate === day && periodsPaid(one, payment) >= 1,
    ),
  );
  return paid.length > 0 && paid.length >= colleagues.length / 2;
}

/**
 * The days on which a payment counts as that of the next payday. If banks are closed on that day, many employers pay early, but not
 * those who have paid on such a day before, or make this run on it.
 */
function daysOfNextPayday(
  paymentDate: Day,
  paydays: readonly Day[],
  freq: PayFrequency,
): DayRange | null {
  const next = nextPaydayOf(paydays, freq);
  if (!next) return null;
  const { payday, usual } = next;
  const early = paydays.every(isBankingDay) ? lastBankingDay(payday) : payday;
  return {
    start: paymentDate === usual ? usual : early,
    // One payday shows no habit yet, so the next one can come later.
    end: paydays.length > 1 ? usual : periodRange(usual, freq).end,
  };
}

/** Less than half of the usual pay is mostly money that was owed. More can be the pay of a late payday, with unpaid leave. */
const LEAST_PART = 0.5;

/**
 * Whether the usual basic pay of a payday is open, although its pay period was paid: with a bonus by itself, something that was
 * owed, or the pay of a missed payday. Whoever had less on the payday itself, as for unpaid leave, has what was due. Paydays
 * after `until` are still to come: by default, those that the run can't be for.
 */
export function isPaydayOpen(facts: Facts, paymentDate: Day, staff: Staff, until?: Day): boolean {
  const freq = normaliseFreq(facts.payrollType);
  const payments = earlierInSamePeriod(facts.recentPayrolls, paymentDate, freq);
  const [first] = payments;
  const isOnTop = paidOnTopOnly(facts, paymentDate);
  if (!freq || !first || !(isOnTop || payments.some(hadBasicPay))) return false;
  const paydays = paydaysBefore(facts, first.paymentDate, staff);
  if (paydays.length === 0) return isOnTop;
  const due = paydaysDue(paydays, freq, until ?? latestPayday(paymentDate, freq));
  const payday = due.at(-1);
  if (!payday || isOnTop) return payday !== undefined;
  const days = daysOfNextPayday(paymentDate, [...paydays, ...due.slice(0, -1)], freq);
  const isOnPayday = (payment: Earlier) => {
    const { paymentDate: day } = payment;
    return (
      (days && day >= days.start && day <= days.end) ||
      // The final payment.
      !isEmployedOn(facts, addDays(day, 1)) ||
      (day > payday && periodsPaid(facts, payment) >= LEAST_PART) ||
      // On other days, colleagues tell: the payday can have been missed, or have come early.
      (latestPayday(day, freq) >= lastBankingDay(payday) && isPaydayOfMost(day, freq, staff))
    );
  };
  const paid = payments.reduce((sum, one) => sum + periodsPaid(facts, one), 0);
  const isOpen = !payments.filter(hadBasicPay).some(isOnPayday) && paid < due.length;
  return isOpen && hasBasicPayOn(facts, paymentDate);
}

/** The paydays without pay that are in a payment's pay period or before it, if one of them comes after a day. */
function paydaysAround(facts: Facts, paymentDate: Day, staff: Staff, after: Day): Day[] {
  const freq = normaliseFreq(facts.payrollType);
  if (!freq) return [];
  const paydays = paydaysBefore(facts, paymentDate, staff);
  const due = paydaysDue(paydays, freq, periodRange(paymentDate, freq).end);
  return (due.at(-1) ?? "") > after ? due : [];
}

/** Whether a payment before a payday of the same pay period leaves the usual pay of that one open. */
export function leavesPaydayOpen(facts: Facts, payment: BasicPayment, staff: Staff): boolean {
  const { paymentDate } = payment;
  const freq = normaliseFreq(facts.payrollType);
  // December's salary can come long before its usual payday.
  const isForLater = freq && isPaidForChristmas(paymentDate);
  const latest = isForLater ? latestPayday(paymentDate, freq) : paymentDate;
  const due = paydaysAround(facts, paymentDate, staff, latest);
  return due.length > 0 && periodsPaid(facts, payment) < due.length;
}

const NO_COLLEAGUES: Staff = { all: [], habits: new Map() };

/** For a payment between the paydays: the missed one before it, and the next, which is in the same pay period. */
export function betweenPaydays(facts: Facts, paymentDate: Day): { missed: Day; next: Day } | null {
  const freq = normaliseFreq(facts.payrollType);
  const latest = freq ? latestPayday(paymentDate, freq) : paymentDate;
  const [missed, next] = paydaysAround(facts, paymentDate, NO_COLLEAGUES, latest).slice(-2);
  const isBetween = missed && next && missed < paymentDate && paymentDate < lastBankingDay(next);
  return isBetween && isEmployedOn(facts, next) ? { missed, next } : null;
}
