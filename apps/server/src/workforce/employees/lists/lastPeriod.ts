import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { basisOf, IRREGULAR, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";

/** The tax week or the month of the latest payroll, whichever the employee is paid by; 0 for neither. */
export function lastPeriodOf(
  payrollType: unknown,
  latest: Pick<RecentPayroll, "week" | "month"> | null | undefined,
): number {
  const freq = normaliseFreq(payrollType);
  if (!latest || freq === null || IRREGULAR.includes(freq)) return 0;
  return (basisOf(freq) === "week" ? latest.week : latest.month) ?? 0;
}
