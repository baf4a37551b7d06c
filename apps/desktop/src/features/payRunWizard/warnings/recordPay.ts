/** Warnings about basic pay that doesn't come from today's record. */
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { formatMoney } from "../../../shared/formats/money.ts";
import { typedPay } from "../payment/followRecord.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

function recordWarning({ row, facts }: WorkedRow, t: T): string | null {
  if (!row.recordChanged || !facts) return null;
  if (typedPay(row, facts).length === 0)
    return row.holidayPay ? t("warnings.recordHolidayPay") : null;
  const { salary, hourlyPrice, workingHours } = usualPay(facts, row.periodsCovered);
  const pay =
    facts.salaryType === "hourly"
      ? t("breakdown.hoursAt", { hours: workingHours ?? 0, rate: formatMoney(hourlyPrice) })
      : formatMoney(salary);
  return t("warnings.recordPay", { pay });
}

/** Leave pay hides which salary was typed in a run that is made again. */
function earlierPayWarning({ row, summary }: WorkedRow, t: T): string | null {
  const { earlierBasicPay: before } = row;
  if (before === undefined || !summary || summary.basicPay === before) return null;
  return t("warnings.earlierPay", {
    before: formatMoney(before),
    now: formatMoney(summary.basicPay),
  });
}

export const recordPayWarnings = {
  recordPay: { steps: EVERYWHERE, textOf: recordWarning },
  earlierPay: { steps: EVERYWHERE, textOf: earlierPayWarning },
} satisfies Warnings;
