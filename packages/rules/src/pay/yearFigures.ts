/**
 * The figures of the tax year that a payment was worked out with. They are stored with it, because a year's figures can
 * be published or corrected before the payment is sent.
 */
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { PayrollPayment, YearFigures } from "@quorvex/contracts/payroll";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { toYmd } from "../calendar/days.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { PLAN_KEY } from "../loans/loanDeductions.ts";
import { planName } from "../loans/loanPlans.ts";
import { regionOfCode } from "../paye/taxCode.ts";
import type { WorkedPayment } from "./payment/workedPayment.ts";

type Worked = Pick<WorkedPayment, "setup" | "tax" | "loans" | "absence">;

export function yearFiguresOf({ setup, tax, loans, absence }: Worked): YearFigures {
  const { config, letter, isNiLiable } = setup;
  const { nic, taxBands, studentLoan, statutory } = config;
  const region = regionOfCode(tax.code) ?? "england";
  const plan = planName(loans.plan);
  const figures: YearFigures = { taxBands: { [region]: taxBands[region] } };
  if (isNiLiable) {
    const { employee, employer } = nic.nicCategories[letter] ?? {};
    const { freeportInvestmentZone, lowerEarningsLimit } = nic;
    figures.nic = {
      employee: nic.employee,
      employer: { secondaryThreshold: nic.employer.secondaryThreshold },
      nicCategories: { [letter]: { employee, employer } },
      ...(freeportInvestmentZone && { freeportInvestmentZone }),
      ...(lowerEarningsLimit && { lowerEarningsLimit }),
    };
  }
  if (plan || loans.hasPostgraduateLoan) {
    const { rate, pgThreshold, pgRate } = studentLoan;
    figures.studentLoan = {
      ...(plan && { [PLAN_KEY[plan]]: studentLoan[PLAN_KEY[plan]], rate }),
      ...(loans.hasPostgraduateLoan && { pgThreshold, pgRate }),
    };
  }
  if (absence.leave && absence.leave.totalPence > 0) figures.statutory = statutory;
  return figures;
}

function holds(stored: unknown, current: unknown): boolean {
  if (typeof stored !== "object" || stored === null) return stored === current;
  const now = (current ?? {}) as Record<string, unknown>;
  return Object.entries(stored).every(([key, value]) => holds(value, now[key]));
}

/** The tax year whose figures have changed since the payment was worked out, or null. */
export function changedYearOf(
  { paymentDate, yearFigures }: Partial<Pick<PayrollPayment, "paymentDate" | "yearFigures">>,
  rates: TaxYearRates,
): TaxYearLabel | null {
  const payday = toYmd(paymentDate);
  if (!yearFigures || payday === null) return null;
  const { label } = taxYearOf(payday);
  return holds(yearFigures, rates[label]) ? null : label;
}
