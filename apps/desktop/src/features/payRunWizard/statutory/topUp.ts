/** Company pay on top of statutory pay, up to what the absence took off the basic pay. Amounts are pence. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { centiHours, plainHoursPence } from "@quorvex/rules/hours/hourLinesPence";
import { penceOf } from "@quorvex/rules/money/pounds";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { withAdvised } from "../payment/advice.ts";
import { hasUsualPay } from "../payment/followRecord.ts";
import { leaveCardsOf } from "../payment/leaveCards.ts";
import { sicknessWaitsFrom } from "../payment/sickDaysWait.ts";
import type { WorkedRow } from "../payment/workRow.ts";

export type TopUpOffer =
  | { status: "none" }
  | { status: "waits"; from: Day }
  | { status: "aweMissing" | "smpEarlier" | "noBase"; paid: number }
  | { status: "sum"; paid: number; base: number; full: number };

function offerOf(paid: number, base: number): TopUpOffer {
  return base > 0
    ? { status: "sum", paid, base, full: Math.max(0, base - paid) }
    : { status: "noBase", paid };
}

export function sickTopUp({ facts, payment }: WorkedRow): TopUpOffer {
  const sick = payment?.payroll.payment.sickPay;
  if (!sick || sick.skipped) {
    const from = facts && payment && sicknessWaitsFrom(facts, payment);
    return from ? { status: "waits", from } : { status: "none" };
  }
  if (sick.warnings.includes("SSP_AWE_MISSING"))
    return { status: "aweMissing", paid: sick.sspPence };
  return offerOf(sick.sspPence, sick.deductionPence);
}

/** The days outside the leave are paid anyway, so only the part that the leave took off is made up. */
export function maternityTopUp(worked: WorkedRow, paymentDate: Day): TopUpOffer {
  const { row, facts, payment, summary } = worked;
  const due = leaveCardsOf(worked, paymentDate).find(({ key }) => key === "smp")?.due;
  if (!due?.from || !facts || !payment || !summary) return { status: "none" };
  const paid = due.pence;
  if (due.from < periodRange(paymentDate, payment.payroll.payment.payFreq).start)
    return { status: "smpEarlier", paid };
  const { salary, workingHours } = withAdvised(usualPay(facts, row.periodsCovered), row);
  const fullPence =
    row.salaryType === "fixed"
      ? penceOf(salary)
      : plainHoursPence(centiHours(workingHours ?? 0) ?? 0, penceOf(row.hourlyPrice));
  // Only the user knows what typed pay leaves out.
  return offerOf(paid, hasUsualPay(worked) ? fullPence - penceOf(summary.basicPay) : 0);
}
