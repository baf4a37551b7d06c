/** What earlier payments paid, as a whole and for single days. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { SettledSickDay } from "@quorvex/contracts/statutoryPay";
import { overlaps } from "@quorvex/rules/calendar/payPeriods";
import { patternOf } from "@quorvex/rules/holiday/workingDays";
import { toPenny } from "@quorvex/rules/money/pounds";
import { coveredBy } from "@quorvex/rules/statutory/earlierSickDays";
import { paidDaysIn } from "./employedDays.ts";
import type { Earlier, Facts } from "./runRow.ts";
import type { WorkedRow } from "./workRow.ts";

/** True if nobody typed any basic pay. Payrolls of earlier releases don't tell. */
export function hadUsualPay({ typedPay }: Earlier): boolean {
  return Boolean(typedPay && Object.keys(typedPay).length === 0);
}

/** The salary or the hours that somebody typed. Undefined if the payment had the usual ones. */
export function typedAmountOf({ typedPay }: Earlier): number | undefined {
  return typedPay?.salary ?? typedPay?.workingHours;
}

/** Those of the days for which the payrolls paid sick pay, with its amount. */
export function paidSickDays(
  payrolls: readonly Earlier[],
  days: readonly SettledSickDay[],
): SettledSickDay[] {
  const wanted = new Set(days.map(({ day }) => day));
  return payrolls
    .flatMap(({ sickDays = [] }) => sickDays)
    .filter(({ day, outcome }) => outcome === "paid" && wanted.has(day));
}

export function sspPenceOf(days: readonly SettledSickDay[]): number {
  return days.reduce((sum, { sspPence = 0 }) => sum + sspPence, 0);
}

/** The basic pay of a payment before sick days were taken off, in pounds. */
export function wholePayOf({
  dayPay,
  olderSickPay,
  hoursBeforeReduce,
  ...hourly
}: Earlier): number {
  const { workingHours = 0, hourlyPrice = 0 } = hourly;
  const salary = dayPay ? dayPay.pence / 100 : olderSickPay?.salary;
  return salary ?? (hoursBeforeReduce ?? workingHours) * hourlyPrice;
}

/** The days that a payment was for, by the working days of that time. */
export function daysPaidBy(payroll: Earlier, facts: Facts): Day[] {
  const range = coveredBy(payroll);
  return range ? paidDaysIn(range, payroll.weekdays ?? patternOf(facts)) : [];
}

/**
 * What a payment has paid for some of its days, in pounds. Sick days have sick pay in place of their wages, or beside the
 * hours if those weren't reduced. A salary without a deduction includes it.
 */
export function paidForDays(payroll: Earlier, days: readonly Day[], facts: Facts): number {
  const { dayPay, sickDays = [], hoursBeforeReduce } = payroll;
  const sick = sickDays.filter(({ day }) => days.includes(day));
  const unpaid = sick.filter(
    ({ takenPence }) => takenPence !== undefined || hoursBeforeReduce !== undefined,
  );
  const sickPay = sspPenceOf(paidSickDays([payroll], dayPay ? unpaid : sick));
  const salaried = (days.length - unpaid.length) / daysPaidBy(payroll, facts).length;
  return wholePayOf(payroll) * salaried + sickPay / 100;
}

/** What earlier payments paid for the days, in pounds. Null if only the clerk knows. */
export function paidBefore({ facts, payment }: WorkedRow, range: DayRange): number | null {
  if (!facts) return null;
  let pounds = 0;
  for (const earlier of facts.recentPayrolls) {
    const covered = coveredBy(earlier);
    if (!covered || !overlaps(covered, range)) continue;
    const { typedPay, dayPay, hourlyPrice } = earlier;
    if (!typedPay || typedAmountOf(earlier) !== undefined) return null;
    if (!dayPay && hourlyPrice === undefined) return null;
    const days = daysPaidBy(earlier, facts).filter((day) => day >= range.start && day <= range.end);
    pounds += paidForDays(earlier, days, facts);
  }
  // `endedSickness` names the sick pay of days that aren't sick days any more.
  const { sickDays = [] } = payment?.payroll.payment ?? {};
  const named = sickDays.filter(
    ({ day, outcome }) => outcome === "removed" && day >= range.start && day <= range.end,
  );
  return toPenny(pounds - sspPenceOf(paidSickDays(facts.recentPayrolls, named)) / 100);
}
