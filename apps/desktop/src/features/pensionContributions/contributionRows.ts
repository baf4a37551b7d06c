import type { PendingContribution } from "@quorvex/contracts/api/pensionContributions";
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

/** "2026/09" or "2026 W23". */
export function periodLabel({ year, month, week }: PendingContribution): string {
  if (month) return `${year}/${String(month).padStart(2, "0")}`;
  return week ? `${year} W${week}` : NO_VALUE;
}
