/**
 * Sick days before a payment's own period. The wage for them was paid before the sickness was recorded, because
 * a period can end after its payday and a sick note can come late.
 */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { SickPayRecord } from "@quorvex/contracts/employee";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { SickPayment } from "@quorvex/contracts/statutoryPay";
import { daysBetween } from "../calendar/days.ts";
import { absencesFromRecord, isSickIn } from "./sickAbsences.ts";
import type { SickDay } from "./sickSchedule.ts";

/** Payrolls without `sickDaysPaid` come from a server that doesn't pay earlier days, and are ignored. */
export type SickPayHistory = readonly Pick<
  RecentPayroll,
  "period" | "supplementary" | "payment" | "inPeriod" | "sickDaysPaid" | "sickDaysDeducted"
>[];

export function sickDaysPaid(history: SickPayHistory): Set<Day> {
  return new Set(history.flatMap(({ sickDaysPaid: days = [] }) => days));
}

/** The days that an ordinary payroll covered. */
function coveredRange({ period, supplementary, payment }: SickPayHistory[number]): DayRange | null {
  return supplementary ? null : (payment.coveredRange ?? period);
}

/** Earlier days were paid by other software, or not at all. */
function coveredBy(history: SickPayHistory): DayRange[] {
  return history.flatMap((payroll) => (payroll.sickDaysPaid && coveredRange(payroll)) ?? []);
}

/** The payable days before `start` that a payroll covered and none has paid. */
export function unpaidEarlierDays(
  days: readonly SickDay[],
  start: Day,
  history: SickPayHistory,
): SickDay[] {
  const paid = sickDaysPaid(history);
  const unpaid = days.filter(({ ymd, payable }) => payable && ymd < start && !paid.has(ymd));
  const covered = unpaid.length > 0 ? coveredBy(history) : [];
  return unpaid.filter(({ ymd }) =>
    covered.some((range) => ymd >= range.start && ymd <= range.end),
  );
}

/**
 * Those of the days for which a payroll paid neither salary nor SSP: it paid nothing at all, or took them off the
 * salary while the earnings were missing, for example. Payrolls store only how many days they took off, so days
 * that still aren't payable are counted first.
 */
export function daysWithoutPay(days: readonly SickDay[], history: SickPayHistory): Set<Day> {
  const found = new Set<Day>();
  for (const payroll of history) {
    const { inPeriod, sickDaysPaid: paid = [], sickDaysDeducted = 0 } = payroll;
    const range = coveredRange(payroll);
    const paidNothing = inPeriod?.nicEarnings === 0;
    if (!range || (sickDaysDeducted === 0 && !paidNothing)) continue;
    const unpaid = days
      .filter(({ ymd }) => ymd >= range.start && ymd <= range.end && !paid.includes(ymd))
      .toSorted((a, b) => Number(a.payable) - Number(b.payable));
    const paidInstead = days.filter(({ ymd }) => paid.includes(ymd) && !found.has(ymd)).length;
    const count = paidNothing ? unpaid.length : Math.max(0, sickDaysDeducted - paidInstead);
    for (const { ymd } of unpaid.slice(0, count)) found.add(ymd);
  }
  return found;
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

/** The days of earlier periods that a payment pays. */
export function earlierDaysIn({ paidDays, period }: SickPayment): Day[] {
  return paidDays.filter((day) => day < period.start);
}

/**
 * Days that the last payrolls paid as sickness and that the record no longer has: the absence was deleted, or was
 * paid to the end of the period while it was open and ended earlier. Empty once another payroll has followed.
 */
export function sickDaysPaidTooMany(
  record: SickPayRecord | null | undefined,
  history: SickPayHistory,
): Day[] {
  const absences = absencesFromRecord(record);
  const tooMany: Day[] = [];
  for (const { supplementary, sickDaysPaid: days = [] } of history.toReversed()) {
    if (supplementary) continue;
    const wrong = days.filter(
      (day) => !absences.some((one) => isSickIn({ start: day, end: day }, one)),
    );
    if (wrong.length === 0) break;
    tooMany.push(...wrong);
  }
  return tooMany;
}
