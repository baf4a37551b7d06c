/** Validates lump sums and flexible payments to a pension payee. */
import type { FlexiblePensionPayment, PensionLumpSum } from "@quorvex/contracts/employee";
import { penceTyped } from "../money/typedAmounts.ts";
import { isFlexibleType } from "./flexibleTypes.ts";

export const TCP_TYPES = ["A", "B", "C"] as const satisfies PensionLumpSum["type"][];
export const TCP_FUND_STATUSES = [
  "uncrystallised",
  "crystallised",
  "mixed",
] as const satisfies PensionLumpSum["pensionStatus"][];

const MOST_LUMP_SUM = 99_999;

/** Unvalidated input from a form or a request. */
type Typed<T> = { [Field in keyof T]?: unknown };

/** Accepts an integer or a string of digits. Null for anything else, even if `Number()` could convert it. */
function wholePounds(value: unknown): number | null {
  const isDigits = typeof value === "string" && /^\d+$/u.test(value.trim());
  const pounds = isDigits ? Number(value) : value;
  return typeof pounds === "number" && Number.isInteger(pounds) ? pounds : null;
}

type TaxFreeError = "TCP_AMOUNT_INVALID" | "TCP_FUND_INVALID";

/** The tax-free part of a lump sum (25% of the uncrystallised amount), or an error code. */
export function tcpTaxFree({
  amount,
  pensionStatus,
  uncrystallisedAmount,
}: Typed<PensionLumpSum>): number | TaxFreeError {
  const whole = wholePounds(amount);
  if (whole === null || whole < 1 || whole > MOST_LUMP_SUM) return "TCP_AMOUNT_INVALID";
  if (pensionStatus === "uncrystallised") return whole / 4;
  if (pensionStatus === "crystallised") return 0;
  const part = wholePounds(uncrystallisedAmount);
  const isPart = pensionStatus === "mixed" && part !== null && part >= 0 && part <= whole;
  return isPart ? part / 4 : "TCP_FUND_INVALID";
}

export function validateTcp(
  record: Typed<PensionLumpSum>,
): { ok: true; taxFreeAmount: number } | { ok: false; code: "TCP_TYPE_INVALID" | TaxFreeError } {
  if (!TCP_TYPES.some((known) => known === record.type)) {
    return { ok: false, code: "TCP_TYPE_INVALID" };
  }
  const taxFree = tcpTaxFree(record);
  return typeof taxFree === "number"
    ? { ok: true, taxFreeAmount: taxFree }
    : { ok: false, code: taxFree };
}

type FlexibleError =
  | "FLEX_TYPE_INVALID"
  | "FLEX_AMOUNT_INVALID"
  | "FLEX_DB_SURPLUS_NONTAX"
  | "FLEX_AMOUNT_REQUIRED";

function flexibleError({
  type,
  taxablePayment,
  nontaxablePayment,
}: Typed<FlexiblePensionPayment>): FlexibleError | null {
  if (!isFlexibleType(type)) return "FLEX_TYPE_INVALID";
  const taxable = penceTyped(taxablePayment);
  const nontaxable = penceTyped(nontaxablePayment);
  if (taxable === null || nontaxable === null || Math.min(taxable, nontaxable) < 0) {
    return "FLEX_AMOUNT_INVALID";
  }
  const isSurplus = type === "definedBenefitSurplus";
  if (isSurplus && nontaxable > 0) return "FLEX_DB_SURPLUS_NONTAX";
  return taxable + nontaxable === 0 ? "FLEX_AMOUNT_REQUIRED" : null;
}

/** Doesn't check that the type is valid in the payment's tax year: `pendingPaymentError` does that. */
export function validateFlex(
  record: Typed<FlexiblePensionPayment>,
): { ok: true } | { ok: false; code: FlexibleError } {
  const code = flexibleError(record);
  return code === null ? { ok: true } : { ok: false, code };
}
