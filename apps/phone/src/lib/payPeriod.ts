import type { Translator } from "../i18n/translate";
import { formatDate, londonDate } from "./format";

type Period = { label?: string | null; paymentDate?: string | null } | null | undefined;

const MONTHS =
  "January February March April May June July August September October November December".split(
    " ",
  );
const LEADING_MONTH = new RegExp(`^(?:${MONTHS.join("|")})`, "iu");

/** The month that the label begins with, else the payment date's month, else the label itself. */
export function monthName(period: Period): string {
  const label = period?.label ?? "";
  const paidIn = londonDate(period?.paymentDate)?.month ?? 0;
  return LEADING_MONTH.exec(label)?.[0] ?? MONTHS[paidIn - 1] ?? label;
}

/** The year is the payment date's, never the tax year's. */
export function monthYear(period: Period): string {
  return `${monthName(period)} ${londonDate(period?.paymentDate)?.year ?? ""}`.trim();
}

export function paymentDate(period: Period): string {
  return formatDate(period?.paymentDate);
}

/** The server writes "Month 6" or "Week 23" in English. Any other label is shown as it is. */
export function translatePeriodLabel(label: string, t: Translator): string {
  const [, basis, n = ""] = /^(Month|Week) (\d+)$/u.exec(label) ?? [];
  if (!basis) return label;
  return t(basis === "Month" ? "employer.month" : "employer.week", { n });
}

/** "2026-27" is shown as "2026/27". */
export function taxYearWithSlash(taxYear: string | null | undefined): string {
  return (taxYear ?? "").replace("-", "/");
}
