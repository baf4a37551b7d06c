/** The amount of each benefit record already payrolled in a tax year. */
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

/** An earlier payroll, or a payroll history row that has the same fields at the top level. */
export interface PayrollWithLines extends TakenLines {
  payment?: (TakenLines & Partial<Omit<PayrollPayment, keyof TakenLines>>) | null;
}

export interface PayrolledSoFar {
  /** Pounds by record id. */
  byId: Readonly<Record<string, number>>;
  lastPayDay: Day | null;
}

/**
 * The amounts up to the payday, or for the whole year if no payday is given. Sums both a voucher's Class
 * 1-only lines and its payrolled lines, so that a voucher that becomes payrolled isn't counted twice.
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
