import type { Payroll, PayrollAdditions } from "@quorvex/contracts/payroll";
import { linesTotals } from "@quorvex/rules/hours/hourLines";
import { centiHours, plainHoursPence } from "@quorvex/rules/hours/hourLinesPence";
import { penceOf, poundsOf, sumPounds } from "@quorvex/rules/money/pounds";
import { ADDITIONAL_FIELD_KEYS } from "@quorvex/rules/pay/salaryInputs";

const STATUTORY_FIELDS = [
  ["SMP", "smpPeriod"],
  ["SAP", "sapPeriod"],
  ["SPP", "sppPeriod"],
  ["ShPP", "shPPPeriod"],
  ["SPBP", "spbpPeriod"],
  ["SNCP", "sncpPeriod"],
] as const;

/** A calculated or a stored payroll. */
export type SummarisedPayroll = Pick<
  Payroll,
  | "payment"
  | "salary"
  | "workingHours"
  | "hourlyPrice"
  | "grossSalary"
  | "additions"
  | "deductions"
  | "netSalary"
  | "employerNIC"
  | "employerPension"
  | "totalEmployerCost"
>;

/** The figures of one payment, in pounds. */
export interface RowSummary {
  /** Gross pay, payrolled benefits included. */
  grossSalaryForTax: number;
  incomeTax: number;
  arrearsTax: number;
  /** The employee's NICs. */
  nino: number;
  pension: number;
  student: number;
  pgLoan: number;
  netSalary: number;
  /** Null if they weren't calculated. */
  employerNIC: number | null;
  totalEmployerCost: number | null;
  employerPension: number;
  /** The employer's NICs on benefits in kind, where they must go through the payroll. */
  class1A: number;

  /** The parts of the gross pay. */
  basicPay: number;
  hours: { count: number; rate: number } | null;
  extras: PayrollAdditions;
  sspPeriod: number;
  /** What sick days took off the basic pay. */
  sickDeduction: number;
  statutoryLines: { code: string; amount: number }[];
  benefitsTotalForTaxAndNIC: number;

  /** These change the net pay only. */
  arrears: number;
  nonTaxOrNIC: number;
  fromNetPay: number;
  payrollGiving: number;
  periodsCovered: number;
}

function basicPayOf({ salary, workingHours, hourlyPrice, payment }: SummarisedPayroll): number {
  if (typeof salary === "number") return salary;
  if (payment.hourLines?.length) return poundsOf(linesTotals(payment.hourLines).basicPence);
  return poundsOf(plainHoursPence(centiHours(workingHours) ?? 0, penceOf(hourlyPrice)));
}

function totalOf(lines: readonly { amount: number }[] = []): number {
  return sumPounds(lines.map(({ amount }) => amount));
}

/** Renames a payroll's figures for the screens. */
export function calculatePayrollSummary(payroll: SummarisedPayroll): RowSummary {
  const { payment, deductions = {}, workingHours, hourlyPrice = 0 } = payroll;
  const { sickPay, adjustments } = payment;
  const isAtOneRate = !payment.hourLines?.length && typeof payroll.salary !== "number";
  return {
    grossSalaryForTax: payroll.grossSalary,
    incomeTax: deductions.incomeTax ?? 0,
    arrearsTax: deductions.priorYearTax ?? 0,
    nino: deductions.nino ?? 0,
    pension: deductions.pension ?? 0,
    student: deductions.studentLoan ?? 0,
    pgLoan: deductions.pgLoan ?? 0,
    netSalary: payroll.netSalary ?? 0,
    employerNIC: payroll.employerNIC ?? null,
    totalEmployerCost: payroll.totalEmployerCost ?? null,
    employerPension: payroll.employerPension ?? 0,
    class1A: payment.bik?.class1A.period ?? 0,
    basicPay: basicPayOf(payroll),
    hours: workingHours && isAtOneRate ? { count: workingHours, rate: hourlyPrice } : null,
    extras: payroll.additions ?? {},
    sspPeriod: payment.sspPeriod ?? 0,
    sickDeduction: sickPay ? poundsOf(sickPay.sspPence - sickPay.grossAdjustPence) : 0,
    statutoryLines: STATUTORY_FIELDS.map(([code, field]) => ({
      code,
      amount: payment[field] ?? 0,
    })).filter(({ amount }) => amount > 0),
    benefitsTotalForTaxAndNIC: payment.benefitsTaxedViaPayroll ?? 0,
    arrears: payment.closedYearArrears?.amount ?? 0,
    nonTaxOrNIC: totalOf(adjustments?.nonTaxOrNIC),
    fromNetPay: totalOf(adjustments?.fromNetPay),
    payrollGiving: adjustments?.payrollGiving ?? 0,
    periodsCovered: payment.periodsCovered ?? 1,
  };
}

/** The total of the pay that the breakdown lists by name. Cash benefits and pension lump sums make up the rest of the gross. */
export function shownOf(summary: RowSummary): number {
  return sumPounds([
    summary.basicPay,
    ...ADDITIONAL_FIELD_KEYS.map((key) => summary.extras[key]),
    summary.sspPeriod,
    -summary.sickDeduction,
    totalOf(summary.statutoryLines),
    summary.benefitsTotalForTaxAndNIC,
  ]);
}
