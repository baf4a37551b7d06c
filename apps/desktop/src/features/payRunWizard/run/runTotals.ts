import { sumPounds } from "@quorvex/rules/money/pounds";
import type { RowSummary } from "../payment/rowSummary.ts";

const COLUMNS = ["gross", "tax", "niAmount", "pension", "loans", "adjustments", "net"] as const;
export type ReviewColumn = (typeof COLUMNS)[number];

/** What changes the net pay only, such as expenses, deductions from net pay and benefits in kind. */
function adjustmentsOf(summary: RowSummary): number {
  const { grossSalaryForTax, incomeTax, arrearsTax, nino, pension, student, pgLoan } = summary;
  const deductions = [incomeTax, arrearsTax, nino, pension, student, pgLoan];
  return sumPounds([summary.netSalary, -grossSalaryForTax, ...deductions]);
}

export const FIGURE_OF: Record<ReviewColumn, (summary: RowSummary) => number> = {
  gross: (summary) => summary.grossSalaryForTax,
  tax: (summary) => summary.incomeTax + summary.arrearsTax,
  niAmount: (summary) => summary.nino,
  pension: (summary) => summary.pension,
  loans: (summary) => summary.student + summary.pgLoan,
  adjustments: adjustmentsOf,
  net: (summary) => summary.netSalary,
};

export interface RunTotals extends Record<ReviewColumn, number> {
  employerNi: number;
  class1A: number;
  cost: number;
  /** Tax, all NICs and loans. */
  hmrc: number;
  /** The part of the tax that belongs to the closed year's month 12. */
  arrearsTax: number;
  employerMissing: boolean;
  /** The number of payments without figures. They add nothing, so the totals are incomplete. */
  refused: number;
  /** The money columns to show, in order. They lead from the gross to the net pay. */
  columns: readonly ReviewColumn[];
}

export function runTotals(summaries: readonly (RowSummary | null)[]): RunTotals {
  const known = summaries.filter((summary) => summary !== null);
  const total = (figure: (summary: RowSummary) => number | null) =>
    known.reduce((pence, summary) => pence + Math.round((figure(summary) ?? 0) * 100), 0) / 100;
  const [tax, niAmount, loans] = [
    total(FIGURE_OF.tax),
    total(FIGURE_OF.niAmount),
    total(FIGURE_OF.loans),
  ];
  const isAdjusted = known.some((summary) => adjustmentsOf(summary) !== 0);
  const employerNi = total(({ employerNIC }) => employerNIC);
  const class1A = total((summary) => summary.class1A);
  return {
    gross: total(FIGURE_OF.gross),
    tax,
    niAmount,
    pension: total(FIGURE_OF.pension),
    loans,
    adjustments: total(FIGURE_OF.adjustments),
    net: total(FIGURE_OF.net),
    employerNi,
    class1A,
    cost: total(({ totalEmployerCost }) => totalEmployerCost),
    hmrc: sumPounds([tax, niAmount, employerNi, class1A, loans]),
    arrearsTax: total((summary) => summary.arrearsTax),
    employerMissing: known.some(
      (row) => row.employerNIC === null || row.totalEmployerCost === null,
    ),
    refused: summaries.length - known.length,
    columns: COLUMNS.filter((column) => column !== "adjustments" || isAdjusted),
  };
}
