/** Vouchers that aren't payrolled: taxed through the P11D, but earnings for Class 1 NICs in the payment (item 62). */
import type { Class1Line } from "@quorvex/contracts/payroll";
import {
  type BenefitPayment,
  type BenefitProblem,
  type BenefitRecord,
  benefitsForPayroll,
} from "../../benefits/benefitsForPayroll.ts";
import { payrolledByRecord, type PayrollWithLines } from "../../benefits/payrolledByRecord.ts";
import { CLASS1_NONCASH_CATEGORIES } from "../../ni/class1Benefits.ts";

export function isClass1OnlyRecord({
  category,
  includeInPayroll,
  isActive,
  paidToEmployee,
}: BenefitRecord): boolean {
  return (
    CLASS1_NONCASH_CATEGORIES.includes(category) &&
    includeInPayroll !== true &&
    isActive !== false &&
    paidToEmployee !== true
  );
}

export interface Class1Items {
  total: number;
  lines: Class1Line[];
}

/** The payment's share of each voucher: they are spread just as if they were payrolled. */
export function class1OnlyItems(payment: BenefitPayment): Class1Items | BenefitProblem {
  const vouchers = payment.records?.filter(isClass1OnlyRecord) ?? [];
  if (vouchers.length === 0) return { total: 0, lines: [] };
  const records = vouchers.map((record) => ({ ...record, includeInPayroll: true }));
  const spread = benefitsForPayroll({ ...payment, records, excludeMedical: false, opening: null });
  if ("error" in spread) return spread;
  const lines = spread.lines.map(({ id, category, period }) => ({ id, category, period }));
  return { total: spread.period.all, lines };
}

/** The amount of each benefit record already included in this tax year's payrolls, payrolled or not. */
export function class1DoneByRecord(
  payrolls: readonly PayrollWithLines[],
  startYear: number,
  payDay: unknown = null,
): Readonly<Record<string, number>> {
  return payrolledByRecord(payrolls, startYear, payDay).byId;
}
