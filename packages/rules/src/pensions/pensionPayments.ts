/**
 * Lump sums and flexible payments to a pension payee (a person whose pension the employer pays through the
 * payroll). A payroll includes the pending records; they are marked as sent once HMRC accepts the payroll.
 */
import type { Employee, FlexiblePensionPayment, PensionLumpSum } from "@quorvex/contracts/employee";
import type { PaidFlexiblePayment, PaidLumpSum } from "@quorvex/contracts/payroll";
import type { StatusRefusal } from "@quorvex/contracts/refusal";
import { penceOf, poundsOf } from "../money/pounds.ts";
import { idText } from "../rti/fieldText.ts";
import { FLEX_TYPES_FOR } from "./flexibleTypes.ts";
import { pensionError } from "./pensionErrors.ts";

/** The employee fields that hold lump sums and flexible payments. */
export const PENSION_LISTS = [
  "trivialCommutationPayments",
  "flexiblePensionPayments",
] as const satisfies readonly (keyof Employee)[];

type PaymentState = Pick<PensionLumpSum, "status" | "isSended" | "payrollId">;

function isLinked({ payrollId }: PaymentState): boolean {
  return idText(payrollId) !== "";
}

/** True if the next payroll will include the record. */
export function isPendingRecord(record: PaymentState): boolean {
  return record.status === true && record.isSended !== true && !isLinked(record);
}

/** True if the record was sent or is in a payroll, so it can no longer be deleted. */
export function isLockedRecord(record: PaymentState): boolean {
  return record.isSended === true || isLinked(record);
}

/**
 * Unlinks records from rejected payrolls. HMRC never recorded those, so the replacement run includes them.
 */
export function withoutRejectedLinks<T extends PaymentState>(
  records: readonly T[] | T | null | undefined,
  rejectedPayrollIds: ReadonlySet<string>,
): T[] {
  return asArray(records).map((record) =>
    record.isSended !== true && rejectedPayrollIds.has(idText(record.payrollId))
      ? { ...record, payrollId: null }
      : record,
  );
}

/** Older records and payrolls hold a single object where there is a list now. */
export function asArray<T>(value: readonly T[] | T | null | undefined): readonly T[] {
  if (value === undefined || value === null) return [];
  return Array.isArray(value) ? (value as readonly T[]) : [value as T];
}

type PaymentRecords = Pick<Employee, (typeof PENSION_LISTS)[number]>;

export interface PendingPayments {
  tcp: PensionLumpSum[];
  flex: FlexiblePensionPayment | null;
  /** A payroll takes one lump sum of each type and one flexible payment. */
  code: "TCP_DUPLICATE_TYPE" | "FLEX_DUPLICATE" | null;
}

export function pendingFor(employee: PaymentRecords): PendingPayments {
  const tcp = asArray(employee.trivialCommutationPayments).filter(isPendingRecord);
  const flexible = asArray(employee.flexiblePensionPayments).filter(isPendingRecord);
  const hasTwoOfAType = new Set(tcp.map(({ type }) => type)).size < tcp.length;
  const code = flexible.length > 1 ? "FLEX_DUPLICATE" : null;
  return { tcp, flex: flexible[0] ?? null, code: hasTwoOfAType ? "TCP_DUPLICATE_TYPE" : code };
}

export function isPensionPayee(employee: { pensionPayee?: unknown } | null | undefined): boolean {
  return employee?.pensionPayee === true;
}

type PendingPaymentProblem =
  | "TCP_DUPLICATE_TYPE"
  | "FLEX_DUPLICATE"
  | "PENSION_PAYEE_REQUIRED"
  | "FLEX_TYPE_NOT_IN_YEAR";

/** The refusal if the pending payments can't be included in a payroll, otherwise null. */
export function pendingPaymentError(
  employee: PaymentRecords & Pick<Employee, "pensionPayee">,
  taxYear: string | number,
): (StatusRefusal & { code: PendingPaymentProblem }) | null {
  const { tcp, flex, code } = pendingFor(employee);
  const refuse = (problem: PendingPaymentProblem) => ({
    ...pensionError(problem),
    code: problem,
    status: 409 as const,
  });
  if (code !== null) return refuse(code);
  if (!isPensionPayee(employee) && (tcp.length > 0 || flex !== null)) {
    return refuse("PENSION_PAYEE_REQUIRED");
  }
  const isUnknownType = flex !== null && !FLEX_TYPES_FOR(taxYear).includes(flex.type);
  return isUnknownType ? refuse("FLEX_TYPE_NOT_IN_YEAR") : null;
}

export interface PensionAmounts {
  taxableAdd: number;
  nonTaxAdd: number;
  grossAdd: number;
}

/** What lump sums and a flexible payment add to the pay, in pounds. */
export function pensionAmounts({
  tcp,
  flex,
}: {
  tcp?: readonly Partial<PaidLumpSum>[] | Partial<PaidLumpSum> | null;
  flex?: Partial<PaidFlexiblePayment> | null;
}): PensionAmounts {
  let taxable = penceOf(flex?.taxablePayment);
  let nonTaxable = penceOf(flex?.nontaxablePayment);
  for (const { amount, taxFreeAmount } of asArray(tcp)) {
    taxable += penceOf(amount) - penceOf(taxFreeAmount);
    nonTaxable += penceOf(taxFreeAmount);
  }
  return {
    taxableAdd: poundsOf(taxable),
    nonTaxAdd: poundsOf(nonTaxable),
    grossAdd: poundsOf(taxable + nonTaxable),
  };
}
