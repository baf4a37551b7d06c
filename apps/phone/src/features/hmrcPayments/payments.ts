import type { PaymentMonth, PaymentMonthDetail } from "@quorvex/contracts/api/mobile/employerViews";
import { ukToday } from "@quorvex/rules/calendar/days";
import { startYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { stateOn } from "@quorvex/rules/rti/paymentState";
import type { Translator } from "../../i18n/translate";
import { money } from "../../lib/format";
import { PATHS } from "../../lib/paths";

export const periodLabel = ({ month, quarter }: PaymentMonth, t: Translator): string =>
  quarter ? t("employer.quarter", { n: quarter }) : t("employer.month", { n: month });

export const paymentPath = ({ taxYear, month }: PaymentMonth): string =>
  `${PATHS.payments}/${encodeURIComponent(taxYear)}/${month}`;

/** A period without a pay run has no amount. A payment is past from the day after its due date. */
export function standingOf(
  { state, hmrc }: { state: string; hmrc: { dueDate: string } },
  today: string,
): { isPending: boolean; isPast: boolean } {
  return { isPending: state === "pending" || state === "none", isPast: hmrc.dueDate < today };
}

export function stateOf({ taxYear, quarter, ...payment }: PaymentMonth): PaymentMonth["state"] {
  const frequency = quarter ? "quarterly" : "monthly";
  return stateOn(ukToday(), { ...payment, taxYear: startYearOf(taxYear), frequency });
}

/** The lines that add up to the amount due. What is deducted is negative. */
export function breakdownLines({ breakdown, credit }: PaymentMonthDetail) {
  return [
    ["payeTax", breakdown.tax],
    ["employeeNI", breakdown.eeNI],
    ["employerNI", breakdown.erNI],
    ...(breakdown.class1A ? ([["class1A", breakdown.class1A]] as const) : []),
    ["studentLoans", breakdown.studentLoan],
    ["postgraduateLoans", breakdown.pgLoan],
    ["statutoryRecovered", 0 - breakdown.statutoryRecovered],
    ["allowance", 0 - breakdown.employmentAllowance],
    ["cis", 0 - breakdown.cis],
    ["levy", breakdown.levy],
    ...(credit ? ([[credit > 0 ? "creditKept" : "creditUsed", credit]] as const) : []),
  ] as const;
}

/** What the lines can't say by themselves. */
export function breakdownNotes(payment: PaymentMonthDetail, t: Translator): string[] {
  const { breakdown, credit, carried = credit, hmrc, month, quarter } = payment;
  const isLastOfYear = month === 12 || quarter === 4;
  return [
    breakdown.statutoryRecovered > 0 && t("employer.recoveredNote"),
    isLastOfYear && carried !== 0 && hmrc.amount === 0 && t("employer.creditNote"),
    allowanceNote(payment, t),
  ].filter((note) => typeof note === "string");
}

function allowanceNote({ ea }: PaymentMonthDetail, t: Translator): string | null {
  if (!ea) return null;
  const cap = money(ea.cap);
  return ea.usedUpInMonth
    ? t("employer.allowanceUsedUp", { cap, n: ea.usedUpInMonth })
    : t("employer.allowanceUsed", { cap, used: money(ea.used) });
}
