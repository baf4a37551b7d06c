/** A new salary or rate is paid for the whole pay period, also if it began within it: the record has no date for it. */
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { formatDate } from "../../../shared/formats/dates.ts";
import { hadUsualPay } from "../payment/earlierPay.ts";
import { type Facts, ordinaryPayrolls } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { hasUsualPay } from "./overpay.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

/** True if the last ordinary payment had the usual pay, and today's record has another. */
function hasNewPay(facts: Facts): boolean {
  const last = ordinaryPayrolls(facts).at(-1);
  // Another pay frequency has another usual pay.
  if (!last || !hadUsualPay(last) || last.period?.freq !== facts.payrollType) return false;
  const usual = usualPay(facts, last.periodsCovered);
  const isHourly = facts.salaryType === "hourly";
  if (last.dayPay) return isHourly || last.dayPay.pence !== Math.round(usual.salary * 100);
  const { hourlyPrice, workingHours, hoursBeforeReduce = workingHours } = last;
  // A payment with leave pay doesn't tell them.
  if (hourlyPrice === undefined) return false;
  return !isHourly || hourlyPrice !== usual.hourlyPrice || hoursBeforeReduce !== usual.workingHours;
}

function newPayWarning({ row, facts, summary, payment }: WorkedRow, t: T): string | null {
  if (!facts || !summary?.basicPay || row.supplementary || row.pal || row.hourLines) return null;
  const { period, coveredRange = period } = payment?.payroll.payment ?? {};
  return coveredRange && hasUsualPay(row, facts) && hasNewPay(facts)
    ? t("warnings.newPay", { start: formatDate(coveredRange.start) })
    : null;
}

export const newPayWarnings = {
  newPay: { steps: EVERYWHERE, textOf: newPayWarning },
} satisfies Warnings;
