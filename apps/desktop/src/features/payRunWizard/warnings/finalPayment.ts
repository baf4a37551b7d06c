/** A payment before the last day tells HMRC of the leaving only if the clerk says that it is the final one. */
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { isTooFarAhead } from "@quorvex/rules/rti/daysAhead";
import { formatDate } from "../../../shared/formats/dates.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

/** In the next pay period nothing more is owed, so no other ordinary payment follows. */
function finalPaymentWarning({ row, facts, payment, basis }: WorkedRow, t: T): string | null {
  const { period, paymentDate = "" } = payment?.payroll.payment ?? {};
  const leavingDay = leavingDayOf(facts);
  if (!period || leavingDay === null || row.finalPayment || row.supplementary || row.pal)
    return null;
  if (leavingDay <= paymentDate || leavingDay > period.end) return null;
  if (isTooFarAhead(leavingDay, basis.today)) return null;
  const label = t("createPayrollModal.finalPayment.label", { date: formatDate(leavingDay) });
  return t("unpaid.finalPayment", { label });
}

export const finalPaymentWarnings = {
  finalPayment: { steps: EVERYWHERE, textOf: finalPaymentWarning },
} satisfies Warnings;
