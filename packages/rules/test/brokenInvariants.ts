/**
 * What holds for every payment: the sums on which the employee, HMRC and the next payment rely. Three kinds of payment
 * have a rule of their own:
 *
 * - A director's NICs are due on the year to date. A letter without pay in this payment can therefore have NICs in it,
 *   or give some back; only all letters together make up the payment's NICs.
 * - NICs worked out with the pay at linked companies can be a refund. It's never more than this employment has paid
 *   under the letter in the year to date.
 * - Arrears of a closed tax year are paid, and count for NICs and loans. Their tax is deducted, but neither the arrears
 *   nor the tax enter this year's totals.
 */
import type { NiLetterBlock } from "@quorvex/contracts/niFigures";
import type { CalculatedPayment } from "@quorvex/contracts/paymentResult";
import type { FiguresToDate } from "@quorvex/contracts/payroll";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { pickPriorPayroll } from "../src/calendar/priorPayroll.ts";
import { openingAsPrior } from "../src/employment/openingPrior.ts";
import { poundsOf, sumPounds } from "../src/money/pounds.ts";
import { blocksOf } from "../src/ni/letterBlocks.ts";
import { STAT_TYPES } from "../src/statutory/leaveTypes.ts";
import { payslipFigures } from "../src/payslip/payslipFigures.ts";

type Sum = [name: string, found: number | undefined, parts: readonly (number | undefined)[]];

function amountsOf(rows: readonly { amount: number }[] = []): number[] {
  return rows.map(({ amount }) => amount);
}

/** What the payment pays, what it deducts and what it costs. */
function paymentSums({ figures, payroll }: CalculatedPayment): Sum[] {
  const { calculatedValues: values, deductionDetails: off } = figures;
  const { adjustments, closedYearArrears, inPeriod, bik, taxablePay } = payroll.payment;
  const deductions = Object.values(off);
  const statutory = [off.incomeTax, off.nino, off.studentLoan, off.pgLoan];
  const added = [closedYearArrears?.amount, ...amountsOf(adjustments?.nonTaxOrNIC)];
  const taken = [...deductions, ...amountsOf(adjustments?.fromNetPay), adjustments?.payrollGiving];
  const minus = (amounts: typeof taken) => amounts.map((amount) => -(amount ?? 0));
  const costs = [values.employerNIC, values.employerPension, bik?.class1A.period];
  return [
    ["all deductions", values.totalDeductions, deductions],
    // A benefit in kind is part of the gross pay, but isn't paid out.
    [
      "net pay",
      values.netSalary,
      [values.grossSalary, ...added, ...minus([...taken, inPeriod?.pbik])],
    ],
    ["pay after deductions", values.payAfterStatDedns, [taxablePay, ...minus(statutory)]],
    ["cost", values.totalEmployerCost, [values.grossSalary, closedYearArrears?.amount, ...costs]],
  ];
}

/** The NI letters add up to the payment's NICs, and each letter's year grows by its part of the payment. */
function nicSums(before: readonly NiLetterBlock[], { figures, payroll }: CalculatedPayment): Sum[] {
  const { niLetterBlocks: blocks = [], payment } = payroll;
  const partsOf = (field: Exclude<keyof NiLetterBlock, "niLetter">) =>
    blocks.map((block) => block[field]);
  const earnings = payment.niLiable ? Math.max(0, payment.inPeriod?.nicEarnings ?? 0) : 0;
  const letters = blocks.flatMap((block): Sum[] => {
    const { niLetter } = block;
    const earlier = before.find((one) => one.niLetter === niLetter);
    const grown = (
      name: string,
      ytd: "grossEarningsForNICsYTD" | "empeeContribnsYTD" | "totalEmpNICYTD",
      period: number,
    ): Sum => [`${name} under ${niLetter} to date`, block[ytd], [earlier?.[ytd], period]];
    return [
      grown("earnings", "grossEarningsForNICsYTD", block.grossEarningsForNICsInPd),
      grown("the employee's NICs", "empeeContribnsYTD", block.empeeContribnsInPd),
      grown("the employer's NICs", "totalEmpNICYTD", block.totalEmpNICInPd),
    ];
  });
  return [
    ["NI earnings", earnings, partsOf("grossEarningsForNICsInPd")],
    ["the employee's NICs", figures.deductionDetails.nino, partsOf("empeeContribnsInPd")],
    ["the employer's NICs", figures.calculatedValues.employerNIC, partsOf("totalEmpNICInPd")],
    ...letters,
  ];
}

/** The year to date is the one before and the payment. */
function yearSums(before: Partial<FiguresToDate>, { figures, payroll }: CalculatedPayment): Sum[] {
  const { payment } = payroll;
  const now: Partial<FiguresToDate> = payroll.figuresToDate ?? {};
  const { calculatedValues: values, deductionDetails: off } = figures;
  const added: Partial<Record<keyof FiguresToDate, number>> = {
    taxablePay: payment.taxablePay,
    totalTax: off.incomeTax,
    studentLoansTD: off.studentLoan,
    postgradLoansTD: off.pgLoan,
    benefitsTaxedViaPayrollYTD: payment.benefitsTaxedViaPayroll ?? 0,
    empeePenContribnsPaidYTD: payment.empeePenContribnsPaid ?? 0,
    empeePenContribnsNotPaidYTD: payment.empeePenContribnsNotPaid ?? 0,
    sspYTD: values.sspPeriod,
    smpYTD: values.smpPeriod,
    sapYTD: values.sapPeriod,
    sppYTD: values.sppPeriod,
    shPPYTD: values.shPPPeriod,
    sncpYTD: values.sncpPeriod,
  };
  // Leave pay of earlier payments that wasn't due.
  for (const { type, pence } of payment.overpaidLeave ?? []) {
    const { ytd } = STAT_TYPES[type];
    added[ytd] = sumPounds([added[ytd], -poundsOf(pence)]);
  }
  const fields = Object.keys(added) as (keyof typeof added)[];
  const bereavement = (year: Partial<FiguresToDate>) => [year.spbpYTD, year.spbpNIREYTD];
  return [
    ...fields.map((field): Sum => [field, now[field], [before[field], added[field]]]),
    ["SPBP to date", sumPounds(bereavement(now)), [...bereavement(before), values.spbpPeriod]],
  ];
}

/** The lines of a payslip that only make up for others that are missing. */
function unexplainedLines({ payroll }: CalculatedPayment): string[] {
  const { payments, adjustments } = payslipFigures({ payroll });
  return [...payments, ...adjustments]
    .filter(({ label }) => label === "otherPay" || label === "otherAdjustments")
    .map(({ label, amount }) => `the payslip has ${label} of ${amount}`);
}

/** Each sum that doesn't hold, as a sentence. */
export function brokenInvariants(facts: PayrollCreateRow, result: CalculatedPayment): string[] {
  const { paymentDate } = result.payroll.payment;
  const prior =
    pickPriorPayroll(facts.recentPayrolls, paymentDate) ?? openingAsPrior(facts, paymentDate);
  const sums = [
    ...paymentSums(result),
    ...nicSums(blocksOf(prior), result),
    ...yearSums(prior?.figuresToDate ?? {}, result),
  ];
  const { netSalary } = result.figures.calculatedValues;
  const negative = (result.payroll.niLetterBlocks ?? []).filter(
    ({ empeeContribnsYTD, totalEmpNICYTD }) => Math.min(empeeContribnsYTD, totalEmpNICYTD) < 0,
  );
  return [
    ...unexplainedLines(result),
    ...(netSalary < 0 ? [`net pay is ${netSalary}`] : []),
    ...negative.map(({ niLetter }) => `the NICs under ${niLetter} to date are below 0`),
    ...sums
      .filter(([, found = 0, parts]) => found !== sumPounds(parts))
      .map(([name, found, parts]) => `${name}: ${found} isn't the sum of ${parts.join(", ")}`),
  ];
}
