/** What the payrolls of a tax year have taken of each benefit record. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { BenefitLine, Class1Line, PayrollPayment } from "@quorvex/contracts/payroll";
import { toYmd } from "../calendar/days.ts";
import { addPounds } from "../money/pounds.ts";
import { isInTaxYear, laterDay } from "./benefitYear.ts";

interface TakenLines {
  paymentDate?: unknown;
  benefitLines?: readonly Pick<BenefitLine, "id" | "period">[] | null;
  class1Lines?: readonly Pick<Class1Line, "id" | "period">[] | null;
}

/** An earlier payroll, or a row of the payroll history with the same facts at its top. */
export interface PayrollWithLines extends TakenLines {
  payment?: (TakenLines & Partial<Omit<PayrollPayment, keyof TakenLines>>) | null;
}

export interface PayrolledSoFar {
  /** Pounds by record id. */
  byId: Readonly<Record<string, number>>;
  lastPayDay: Day | null;
}

/**
 * Taken up to the payday, or in the whole year without one. A voucher that bore Class 1 NIC before it was payrolled
 * counts with both, so that neither takes it again.
 */
export function payrolledByRecord(
  payrolls: readonly PayrollWithLines[],
  startYear: number,
  payDay: unknown = null,
): PayrolledSoFar {
  const upTo = toYmd(payDay);
  const taken = new Map<string, number>();
  let lastPayDay: Day | null = null;
  for (const payroll of payrolls) {
    const { payment } = payroll;
    const paidOn = toYmd(payroll.paymentDate ?? payment?.paymentDate);
    if (paidOn === null || !isInTaxYear(paidOn, startYear)) continue;
    if (upTo !== null && paidOn > upTo) continue;
    lastPayDay = laterDay(lastPayDay, paidOn);
    const lines = [
      ...(payroll.benefitLines ?? payment?.benefitLines ?? []),
      ...(payroll.class1Lines ?? payment?.class1Lines ?? []),
    ];
    for (const { id, period } of lines) {
      if (id) taken.set(id, addPounds(taken.get(id), period));
    }
  }
  return { byId: Object.fromEntries(taken), lastPayDay };
}
