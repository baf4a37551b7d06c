/** What an earlier payment paid for single days. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { overlaps } from "@quorvex/rules/calendar/payPeriods";
import { patternOf, workingDaysBetween } from "@quorvex/rules/holiday/workingDays";
import { toPenny } from "@quorvex/rules/money/pounds";
import type { Facts } from "./runRow.ts";
import type { WorkedRow } from "./workRow.ts";

type Earlier = Facts["recentPayrolls"][number];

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

/**
 * What a payment has paid for some of its days, in pounds. Sick days have sick pay in place of their wages, or beside the
 * hours if those weren't reduced. A salary without a deduction includes it.
 */
export function paidForDays(payroll: Earlier, days: readonly Day[], allDays: number): number {
  const { dayPay, sickDays = [], hoursBeforeReduce } = payroll;
  const sick = sickDays.filter(({ day }) => days.includes(day));
  const unpaid = sick.filter(
    ({ takenPence }) => takenPence !== undefined || hoursBeforeReduce !== undefined,
  );
  const sickPay = (dayPay ? unpaid : sick).reduce(
    (sum, { outcome, sspPence = 0 }) => sum + (outcome === "paid" ? sspPence : 0),
    0,
  );
  return (wholePayOf(payroll) * (days.length - unpaid.length)) / allDays + sickPay / 100;
}

/** What earlier payments paid for the days, in pounds. Null if only the clerk knows. */
export function paidBefore({ facts, payment }: WorkedRow, range: DayRange): number | null {
  if (!facts) return null;
  const pattern = patternOf(facts);
  let pounds = 0;
  for (const earlier of facts.recentPayrolls) {
    const covered = earlier.payment.coveredRange ?? earlier.period;
    if (earlier.supplementary || earlier.submissionStatus === "rejected") continue;
    if (!covered || !overlaps(covered, range)) continue;
    const { typedPay, dayPay, hourlyPrice } = earlier;
    if ((typedPay?.salary ?? typedPay?.workingHours) !== undefined) return null;
    if (!typedPay || (!dayPay && hourlyPrice === undefined)) return null;
    const all = workingDaysBetween(covered.start, covered.end, pattern);
    const days = all.filter((day) => day >= range.start && day <= range.end);
    pounds += paidForDays(earlier, days, all.length);
  }
  // `endedSickness` names the sick pay of days that aren't sick days any more.
  const removed = payment?.payroll.payment.sickDays?.filter(({ outcome }) => outcome === "removed");
  const named = facts.recentPayrolls
    .flatMap(({ sickDays = [] }) => sickDays)
    .filter(
      ({ day, outcome }) =>
        outcome === "paid" &&
        day >= range.start &&
        day <= range.end &&
        removed?.some((one) => one.day === day),
    );
  return toPenny(pounds - named.reduce((sum, { sspPence = 0 }) => sum + sspPence, 0) / 100);
}
