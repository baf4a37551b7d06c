/** FPS items of a payment that ordinary pay doesn't produce. */
import type { AdjustmentLine, PaymentAdjustments } from "@quorvex/contracts/payroll";
import { sumPounds, toPenny } from "../../money/pounds.ts";

type Lines = readonly Pick<AdjustmentLine, "amount">[];

function totalOf(lines: Lines | null | undefined): number {
  return sumPounds((lines ?? []).map(({ amount }) => amount));
}

export interface AdjustmentTotals {
  nonTaxOrNIC: number;
  fromNetPay: number;
  payrollGiving: number;
}

export function adjustmentTotals(
  adjustments: Partial<PaymentAdjustments> | null | undefined,
): AdjustmentTotals {
  return {
    nonTaxOrNIC: totalOf(adjustments?.nonTaxOrNIC),
    fromNetPay: totalOf(adjustments?.fromNetPay),
    payrollGiving: toPenny(adjustments?.payrollGiving),
  };
}

/** Item 58A: a pension payee's tax-free part, an off-payroll worker's untaxed amount and the entered rows. */
export function nonTaxOrNICTotal({
  pensionTaxFree = 0,
  offPayroll = 0,
  lines = [],
}: {
  pensionTaxFree?: number;
  offPayroll?: number;
  lines?: Lines;
}): number {
  return sumPounds([pensionTaxFree, offPayroll, totalOf(lines)]);
}

export interface StatutoryDeductions {
  /** After payroll giving, with the payrolled benefits. */
  taxablePay?: number;
  /** Negative for a refund. */
  taxDeducted?: number;
  employeeNIC?: number;
  studentLoan?: number;
  pgLoan?: number;
}

/** Item 59. */
export function payAfterStatDedns({
  taxablePay = 0,
  taxDeducted = 0,
  employeeNIC = 0,
  studentLoan = 0,
  pgLoan = 0,
}: StatutoryDeductions): number {
  return sumPounds([taxablePay, -taxDeducted, -employeeNIC, -studentLoan, -pgLoan]);
}
