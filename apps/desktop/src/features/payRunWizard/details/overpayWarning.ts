import { LEAVE_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import type { WorkedRow } from "../run/workRow.ts";
import type { T } from "../texts.ts";

const ADDED_TO_PAY = LEAVE_TYPES.filter(({ replacesSalary }) => !replacesSalary);

/** A row starts with the usual basic pay, also where that may not be owed. Null if there is no doubt. */
export function overpayWarning({ row, summary }: WorkedRow, t: T): string | null {
  if (!summary || summary.basicPay <= 0) return null;
  if (row.pal) return t("overpay.afterLeaving");
  const added = summary.statutoryLines.find(({ code }) =>
    ADDED_TO_PAY.some(({ key }) => key === code.toLowerCase()),
  );
  return added ? t("overpay.addedToPay", { code: added.code }) : null;
}
