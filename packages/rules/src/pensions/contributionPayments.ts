/**
 * Tracks how much of a payroll's contribution has been paid to the pension provider. Sums use whole pence.
 */
import type { PensionContribution } from "@quorvex/contracts/pensionContribution";
import { addPounds, penceOf, poundsOf, subtractPounds } from "../money/pounds.ts";

export interface PaidSoFar {
  totalContribution: number;
  paidAmount: number;
}

/** What the employer owes the provider for a payment. */
export function totalContribution({
  employeeContribution,
  employerContribution,
}: Pick<PensionContribution, "employeeContribution" | "employerContribution">): number {
  return addPounds(employeeContribution, employerContribution);
}

export function unpaidAmount({ totalContribution: total, paidAmount }: PaidSoFar): number {
  return Math.max(0, subtractPounds(total, paidAmount));
}

export function paymentPercentage({ totalContribution: total, paidAmount }: PaidSoFar): number {
  return total === 0 ? 100 : (paidAmount / total) * 100;
}

export interface PaidState {
  paidAmount: number;
  paymentStatus: "paid" | "partial";
}

/**
 * The status after `paidAmount` has been paid in total. Null unless `paidAmount` is a number of at least 0.
 */
export function stateWhenPaid(total: number, paidAmount: unknown): PaidState | null {
  const isAmount = typeof paidAmount === "number" && Number.isFinite(paidAmount) && paidAmount >= 0;
  if (!isAmount) return null;
  const paidPence = penceOf(paidAmount);
  const isPaid = paidPence >= penceOf(total);
  return { paidAmount: poundsOf(paidPence), paymentStatus: isPaid ? "paid" : "partial" };
}

export type PaymentCheck =
  | ({ ok: true } & PaidState)
  | { ok: false; reason: "notPositive" }
  | { ok: false; reason: "aboveTotal"; outstanding: number };

/** Adds one payment to the amount paid. Refuses a payment above the outstanding amount. */
export function afterPayment(
  { totalContribution: total, paidAmount }: PaidSoFar,
  amount: unknown,
): PaymentCheck {
  const isPositive = typeof amount === "number" && Number.isFinite(amount) && penceOf(amount) > 0;
  if (!isPositive) return { ok: false, reason: "notPositive" };
  const state = stateWhenPaid(total, addPounds(paidAmount, amount));
  const outstanding = unpaidAmount({ totalContribution: total, paidAmount });
  return state !== null && penceOf(amount) <= penceOf(outstanding)
    ? { ok: true, ...state }
    : { ok: false, reason: "aboveTotal", outstanding };
}
