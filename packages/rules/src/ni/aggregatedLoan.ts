/** The loan basis of an aggregated payment: loans follow the NICs, on the shorter period (SI 2009/470 reg. 45, 46). */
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

/** The linked earnings and deductions that a loan is worked on together with this payment. */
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

/** Loans know no director's period, so only the payments of a pay period count. */
export function loanBasisDirector(
  payments: readonly OwnPayment[],
  payDay: Day,
  freq: PayFrequency | null | undefined,
): LoanBasis | null {
  if (!freq || freq === "IR" || freq === "IO") return null;
  return loanBasis(freq, paidEarnings(payments).filter(isPaidIn(periodRange(payDay, freq))));
}

/** The basis on the period over which the payments would be added up if nobody were a director. */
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
