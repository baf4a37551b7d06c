import type { PendingContribution } from "@quorvex/contracts/api/pensionContributions";
import { WEEKS_IN_PERIOD } from "@quorvex/rules/calendar/payPeriods";
import { subtractPounds } from "@quorvex/rules/money/pounds";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { fullName } from "../../shared/formats/names.ts";

export function paidOf(row: PendingContribution): number {
  return row.paymentDetails?.paidAmount ?? 0;
}

export function unpaidOf(row: PendingContribution): number {
  return subtractPounds(row.totalContribution, paidOf(row));
}

export function nameOf({ employee }: PendingContribution): string {
  return fullName(employee) || NO_VALUE;
}

type Period = Pick<PendingContribution, "year" | "taxYearStart" | "month" | "week" | "payrollType">;

/** "2026/09", or "2026 W40" for week 40 of the tax year that began in 2026. A weekly payment has a month, too. */
export function periodLabel({ year, taxYearStart, month, week, payrollType }: Period): string {
  const isWeekly = WEEKS_IN_PERIOD[payrollType] !== undefined;
  if (month && !(isWeekly && week)) return `${year}/${String(month).padStart(2, "0")}`;
  return week ? `${taxYearStart ?? year} W${week}` : NO_VALUE;
}
