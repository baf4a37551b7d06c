/** Statutory pay ends after 39 weeks, but maternity and adoption leave can last 52, and the rest of it is unpaid. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { formatDate } from "../../../shared/formats/dates.ts";
import { typedAmountOf } from "../payment/earlierPay.ts";
import { leaveOf } from "../payment/employedDays.ts";
import { type Facts, ordinaryPayrolls } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { hasUsualPay } from "./overpay.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

/** ERA 1996 ss. 73 and 75B, with the regulations made under them. */
const WEEKS_OF_LEAVE = 52;

/** True if the last payment had nothing typed as basic pay: whoever is back is paid. */
function wasUnpaid(facts: Facts): boolean {
  const last = ordinaryPayrolls(facts).at(-1);
  return last !== undefined && typedAmountOf(last) === 0;
}

function leaveEndedWarning({ row, facts, payment }: WorkedRow, t: T): string | null {
  const { period, coveredRange = period } = payment?.payroll.payment ?? {};
  if (!facts || !coveredRange || row.supplementary || row.pal || !hasUsualPay(row, facts))
    return null;
  const { start, end } = coveredRange;
  for (const type of [STAT_TYPES.smp, STAT_TYPES.sap]) {
    const paid = leaveOf(type, facts);
    const after = (weeks: number): Day => addDays(paid?.start ?? "", weeks * 7);
    // A shorter leave has a last day because somebody is back.
    if (!paid || addDays(paid.end, 1) !== after(type.maxWeeks)) continue;
    const isFirst = paid.end >= addDays(start, -1) && paid.end < end;
    const goesOn = paid.end < start && after(WEEKS_OF_LEAVE) > start && wasUnpaid(facts);
    if (isFirst || goesOn) {
      const name = t(`createPayrollModal.statMenu.types.${type.record}`);
      return t("leaveCards.ended", { type: name, date: formatDate(paid.end) });
    }
  }
  return null;
}

export const leaveEndedWarnings = {
  leaveEnded: { steps: EVERYWHERE, textOf: leaveEndedWarning },
} satisfies Warnings;
