/** HMRC sends the codes of the new tax year (P9) from January on, and the record has only one code, used at once. */
import { addDays } from "@quorvex/rules/calendar/days";
import { taxMonth, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { formatDate } from "../../../shared/formats/dates.ts";
import { ordinaryPayrolls } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

/** From 6 January. */
const FIRST_MONTH_OF_NOTICES = 10;

function earlyCodeWarning({ row, facts, payment }: WorkedRow, t: T): string | null {
  const { taxCode, paymentDate = "" } = payment?.payroll.payment ?? {};
  const last = facts && ordinaryPayrolls(facts).at(-1);
  if (!taxCode || !last?.taxCode || row.supplementary || row.pal) return null;
  const { start, end } = taxYearOf(paymentDate);
  if (last.taxCode === taxCode || last.paymentDate < start) return null;
  if (taxMonth(paymentDate) < FIRST_MONTH_OF_NOTICES) return null;
  return t("warnings.earlyCode", { before: last.taxCode, from: formatDate(addDays(end, 1)) });
}

export const taxCodeWarnings = {
  earlyCode: { steps: EVERYWHERE, textOf: earlyCodeWarning },
} satisfies Warnings;
