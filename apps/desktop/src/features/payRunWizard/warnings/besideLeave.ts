/** What is typed beside maternity, adoption or neonatal care pay is for the days outside the leave, and is paid in full. */
import { IRREGULAR, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { toPenny } from "@quorvex/rules/money/pounds";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { formatMoney } from "../../../shared/formats/money.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { shareOutsideLeave } from "./hoursNotice.ts";
import { hasUsualPay } from "./overpay.ts";
import { sickHoursOf } from "./sickHours.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

/** Whoever types the pay may round it, or the hours. Pounds. */
const MOST_ROUNDING = 10;

function besideLeaveWarning(worked: WorkedRow, t: T): string | null {
  const { row, facts, summary } = worked;
  const freq = normaliseFreq(facts?.payrollType);
  if (!facts || !freq || IRREGULAR.includes(freq) || !summary?.isBesideLeave) return null;
  if (row.supplementary || row.hourLines || hasUsualPay(row, facts)) return null;
  const { salary, workingHours } = usualPay(facts, row.periodsCovered);
  const share = shareOutsideLeave(worked);
  const hours = (workingHours ?? 0) * share - sickHoursOf(worked) - (row.holiday?.hours ?? 0);
  const usual =
    row.salaryType === "fixed" ? salary * share : Math.max(0, hours) * (row.hourlyPrice ?? 0);
  if (summary.basicPay <= usual + MOST_ROUNDING) return null;
  return t("overpay.besideLeave", {
    entered: formatMoney(summary.basicPay),
    usual: formatMoney(toPenny(usual)),
  });
}

export const besideLeaveWarnings = {
  besideLeave: { steps: EVERYWHERE, textOf: besideLeaveWarning },
} satisfies Warnings;
