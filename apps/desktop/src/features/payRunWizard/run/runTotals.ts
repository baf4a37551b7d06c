import { sumPounds } from "@quorvex/rules/money/pounds";
import type { RowSummary } from "../payment/rowSummary.ts";

/** The money columns of the review, in order. */
export const REVIEW_COLUMNS = ["gross", "tax", "niAmount", "pension", "loans", "net"] as const;
export type ReviewColumn = (typeof REVIEW_COLUMNS)[number];

export const FIGURE_OF: Record<ReviewColumn, (summary: RowSummary) => number> = {
  gross: (summary) => summary.grossSalaryForTax,
  tax: (summary) => summary.incomeTax + summary.arrearsTax,
  niAmount: (summary) => summary.nino,
  pension: (summary) => summary.pension,
  loans: (summary) => summary.student + summary.pgLoan,
  net: (summary) => summary.netSalary,
};

export interface RunTotals extends Record<ReviewColumn, number> {
  employerNi: number;
  cost: number;
  /** Tax, both NICs and loans. */
  hmrc: number;
  employerMissing: boolean;
  /** The number of payments without figures. They add nothing, so the totals are incomplete. */
  refused: number;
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
  const employerNi = total(({ employerNIC }) => employerNIC);
  return {
    gross: total(FIGURE_OF.gross),
    tax,
    niAmount,
    pension: total(FIGURE_OF.pension),
    loans,
    net: total(FIGURE_OF.net),
    employerNi,
    cost: total(({ totalEmployerCost }) => totalEmployerCost),
    hmrc: sumPounds([tax, niAmount, employerNi, loans]),
    employerMissing: known.some(
      (row) => row.employerNIC === null || row.totalEmployerCost === null,
    ),
    refused: summaries.length - known.length,
  };
}
