/** Directors on the alternative method whose year only a payment of £0.00 settles, because nobody is paid any more. */
import type { EpsInput } from "@quorvex/contracts/eps";
import { ukToday } from "@quorvex/rules/calendar/days";
import { taxMonthStart, taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { type DirectorToSettle, isSettledByPayment } from "../../shared/directorToSettle.ts";
import { formatDate } from "../../shared/formats/dates.ts";
import type { T } from "./texts.ts";

/**
 * True if the EPS says that the tax year has no further payment. Before month 12 has begun, no EPS can say so, and directors may still
 * be paid. A scheme that has ceased before the tax year's last day has no payday on it.
 */
export function endsTheYear({ noPayment, final, taxYearStart }: EpsInput): boolean {
  const isLast = noPayment?.toMonth === 12 || final?.forYear === true;
  const hasCeased = final?.schemeCeased && final.dateCeased < taxYearFromStart(taxYearStart).end;
  return isLast && !hasCeased && taxMonthStart(taxYearStart, 12) <= ukToday();
}

/** "" if there is nothing to settle first. */
export function settleFirst(open: readonly DirectorToSettle[], startYear: number, t: T): string {
  const named = open.filter(isSettledByPayment);
  if (named.length === 0) return "";
  const names = named.map(({ name }) => name).join(", ");
  const { end } = taxYearFromStart(startYear);
  const text = t("eps.preview.openDirectors", { names, date: formatDate(end) });
  // After a payment on the last day, the tax year's earlier paydays are refused.
  return ukToday() < end ? `${text} ${t("eps.preview.paydaysFirst")}` : text;
}
