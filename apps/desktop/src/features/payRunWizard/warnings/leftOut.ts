import { issueText } from "../../hoursImport/importTexts.ts";
import { texts as importTexts } from "../../hoursImport/texts.ts";
import { typedPay } from "../payment/followRecord.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import type { Warnings } from "./warning.ts";

/** Pay that a file may have for somebody and that the payment doesn't have. */
function leftOutWarning({ row, facts, basis }: WorkedRow, t: T): string[] {
  if (!facts || row.supplementary || row.pal) return [];
  // Hours that were typed, or that came from elsewhere, settle it for people whom the file gave none.
  const isSettled = typedPay(row, facts).includes("workingHours");
  const withoutHours = basis.context?.leftOut.filter(
    ({ employeeId, code }) => employeeId === row.id && code !== "NOT_SELECTABLE",
  );
  const issues = [...(row.leftOut ?? []), ...((!isSettled && withoutHours) || [])];
  return issues.map((issue) => `${issueText(importTexts[t.language], issue)}.`);
}

export const leftOutWarnings = {
  // The preview of the file has named it before step 2.
  leftOut: { steps: ["review"], textOf: leftOutWarning },
} satisfies Warnings;
