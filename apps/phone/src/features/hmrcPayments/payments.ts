import type { PaymentMonth, PaymentMonthDetail } from "@quorvex/contracts/api/mobile/employerViews";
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

/** The lines that add up to the amount due. What is deducted is negative. */
export function breakdownLines({ breakdown }: PaymentMonthDetail) {
  return [
    ["payeTax", breakdown.tax],
    ["employeeNI", breakdown.eeNI],
    ["employerNI", breakdown.erNI],
    ["studentLoans", breakdown.studentLoan],
    ["postgraduateLoans", breakdown.pgLoan],
    ["statutoryRecovered", 0 - breakdown.statutoryRecovered],
    ["allowance", 0 - breakdown.employmentAllowance],
    ["cis", 0 - breakdown.cis],
    ["levy", breakdown.levy],
  ] as const;
}

export function allowanceNote({ ea }: PaymentMonthDetail, t: Translator): string | null {
  if (!ea) return null;
  const cap = money(ea.cap);
  return ea.usedUpInMonth
    ? t("employer.allowanceUsedUp", { cap, n: ea.usedUpInMonth })
    : t("employer.allowanceUsed", { cap, used: money(ea.used) });
}
