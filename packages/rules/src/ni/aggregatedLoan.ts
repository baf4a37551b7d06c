/**
 * The loan basis of an aggregated payment. Loan earnings are aggregated like NI earnings, over the shorter
 * pay period (SI 2009/470 reg. 45, 46).
 */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { periodRange } from "../calendar/payPeriods.ts";
import { type DirectorWindow, periodWindow } from "./aggregationWindow.ts";
import {
  isPaidIn,
  type OwnPayment,
  paidEarnings,
  type PaidEarnings,
  sumOf,
} from "./linkedPayments.ts";

/** Earnings and loan deductions at linked companies that count towards this payment's loan deductions. */
export interface LoanBasis {
  freq: PayFrequency;
  earnings: number;
  studentLoan: number;
  pgLoan: number;
}

export function loanBasis(freq: PayFrequency, payments: readonly PaidEarnings[]): LoanBasis {
  return {
    freq,
    earnings: sumOf(payments, "nicEarnings"),
    studentLoan: sumOf(payments, "studentLoan"),
    pgLoan: sumOf(payments, "pgLoan"),
  };
}

/** The director's earnings period doesn't apply to loans, so only payments in the pay period count. */
export function loanBasisDirector(
  payments: readonly OwnPayment[],
  payDay: Day,
  freq: PayFrequency | null | undefined,
): LoanBasis | null {
  if (!freq || freq === "IR" || freq === "IO") return null;
  return loanBasis(freq, paidEarnings(payments).filter(isPaidIn(periodRange(payDay, freq))));
}

/** The loan basis for a director: uses the aggregation period that would apply to an ordinary employee. */
export function loanBesideDirector(
  { linked }: DirectorWindow,
  payDay: Day,
  freq: PayFrequency,
): LoanBasis | null {
  const period = periodWindow(payDay, freq, linked);
  if (period === null || "error" in period) return null;
  return loanBasisDirector(
    linked.map(({ payment }) => payment),
    payDay,
    period.freq,
  );
}
