/** The usual hours that fall on sick days. SSP is paid beside the hours, so they would pay those days twice. */
import type { SickPayment } from "@quorvex/contracts/statutoryPay";
import { IRREGULAR, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { weekdayOf } from "@quorvex/rules/calendar/weeks";
import { patternOf } from "@quorvex/rules/holiday/workingDays";
import { toPenny } from "@quorvex/rules/money/pounds";
import { usualHoursPay } from "@quorvex/rules/statutory/earlierSickDays";
import type { LeaveType } from "@quorvex/rules/statutory/leaveTypes";
import {
  employedDays,
  isOnLeave,
  isSickWithoutPay,
  replacingLeaves,
} from "../payment/employedDays.ts";
import type { Facts } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";

/**
 * The usual hours of the sick days without company pay: those of the period, and earlier ones that this payment settles
 * and whose payroll paid the usual hours. What was paid for an earlier day is converted to hours at today's rate.
 */
function unworkedHours(
  facts: Facts,
  { period, segments, paidDays }: SickPayment,
  leaves: readonly LeaveType[],
  hourlyPrice: number,
): number {
  const pattern = patternOf(facts);
  const { all, employed } = employedDays(facts, period);
  // The pay of a leave ends the sick pay, and takes its days off the hours itself.
  const sick = employed.filter(
    (day) =>
      pattern.includes(weekdayOf(day)) &&
      !isOnLeave(day, facts, leaves) &&
      isSickWithoutPay(day, facts),
  );
  const byCompany = new Set(
    segments.flatMap(({ payMode, days }) => (payMode === "company" ? days : [])),
  );
  const earlier = paidDays.filter((day) => day < period.start && !byCompany.has(day));
  const own = all.length > 0 ? ((facts.hoursTotal ?? 0) * sick.length) / all.length : 0;
  const paid = earlier.reduce(
    (sum, day) => sum + usualHoursPay(day, facts.recentPayrolls, pattern),
    0,
  );
  return own + (hourlyPrice > 0 ? paid / hourlyPrice : 0);
}

/** They can be more than the payment's usual hours, if sick days of earlier periods were paid as worked. */
export function sickHoursOf({ row, facts, payment }: WorkedRow): number {
  const sick = payment?.payroll.payment.sickPay;
  const freq = normaliseFreq(facts?.payrollType);
  if (!facts?.hoursTotal || !sick || sick.skipped || !freq || IRREGULAR.includes(freq)) return 0;
  // Where the company pays the sick days as usual, the SSP is a part of that pay.
  const companyPence = sick.segments
    .filter(({ payMode }) => payMode === "company")
    .reduce((sum, { amountPence }) => sum + amountPence, 0);
  const hourlyPrice = row.hourlyPrice ?? 0;
  const companyHours = hourlyPrice > 0 ? companyPence / 100 / hourlyPrice : 0;
  return toPenny(
    unworkedHours(facts, sick, replacingLeaves({ payment }), hourlyPrice) + companyHours,
  );
}
