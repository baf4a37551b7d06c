import { shortRange } from "../payment/shortRange.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import type { Warnings } from "./warning.ts";

/** An earlier run planned a holiday for this period, and nobody has added it to the payment. */
function plannedHolidayWarning({ row, plannedHoliday }: WorkedRow, t: T): string | null {
  if (!plannedHoliday?.inPeriod || row.holiday || row.supplementary) return null;
  const { from, to } = plannedHoliday.inPeriod;
  return t("createPayrollModal.holiday.notAdded", { range: shortRange(from, to, " – ") });
}

export const plannedHolidayWarnings = {
  // Step 2 offers to add the holiday instead.
  plannedHoliday: { steps: ["review"], textOf: plannedHolidayWarning },
} satisfies Warnings;
