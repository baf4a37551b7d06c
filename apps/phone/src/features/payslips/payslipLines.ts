import type {
  IssuedLine,
  IssuedPayslip,
  PayslipFigures,
  PubSummary,
} from "@quorvex/contracts/api/mobile/payslips";
import { sumPounds } from "@quorvex/rules/money/pounds";

const DEDUCTIONS = [
  { key: "tax", color: "barP1" },
  { key: "eeNI", color: "barP2" },
  { key: "pensionEe", color: "barP3" },
  { key: "studentLoan", color: "barP4" },
  { key: "pgLoan", color: "green" },
  { key: "otherDeductions", color: "inputBorder" },
] as const;

/** Lines of £0.00 are left out, as on the payslips that the app draws from the stored figures. */
export const withoutZeros = (lines: readonly IssuedLine[]) =>
  lines.filter(({ amount }) => amount !== 0);

/** The issued payslip's deductions, in the colours of the bar. */
export function issuedDeductions({ deductions }: IssuedPayslip, language: "en" | "tr") {
  return withoutZeros(deductions).map(({ name, amount }, place) => ({
    label: name[language],
    amount,
    color: DEDUCTIONS[place]?.color ?? "inputBorder",
  }));
}

/** A refund is a negative line: without it the total would not lead from gross pay to net pay. */
export function deductionsOf(figures: PayslipFigures) {
  const lines = DEDUCTIONS.map(({ key, color }) => {
    const amount = figures[key] ?? 0;
    return { key: key === "tax" && amount < 0 ? "taxRefund" : key, color, amount } as const;
  }).filter(({ amount }) => amount !== 0);
  return { lines, total: sumPounds(lines.map(({ amount }) => amount)) };
}

export function statusOf({
  hasOpenQuery,
  corrected,
}: Pick<PubSummary, "hasOpenQuery" | "corrected">) {
  if (hasOpenQuery) return { label: "payslips.queryOpen", tone: "neutral" } as const;
  return corrected ? ({ label: "payslips.corrected", tone: "amber" } as const) : null;
}

/** The chosen tax year, else the newest. Until one is chosen, the server sends the payslips of every year. */
export function payslipsOfYear<Item extends { period: { taxYear: string } }>(
  answer: { taxYears: string[]; items: Item[] } | undefined,
  chosenYear: string | undefined,
): { year: string | undefined; rows: Item[] } {
  const year = chosenYear ?? answer?.taxYears[0];
  const items = answer?.items ?? [];
  return { year, rows: year ? items.filter(({ period }) => period.taxYear === year) : items };
}
