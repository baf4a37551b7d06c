import type { PlannedHoliday } from "@quorvex/contracts/holiday";
import { shortRange } from "../details/shortRange.ts";
import type { RunRow } from "../run/runRow.ts";
import type { T } from "../texts.ts";

/** An earlier run planned a holiday for this period, and nobody has added it to the payment. */
export function plannedHolidayWarning(
  row: RunRow,
  plan: PlannedHoliday | undefined,
  t: T,
): string[] {
  if (!plan?.inPeriod || row.holiday || row.supplementary) return [];
  const { from, to } = plan.inPeriod;
  return [t("createPayrollModal.holiday.notAdded", { range: shortRange(from, to, " – ") })];
}
