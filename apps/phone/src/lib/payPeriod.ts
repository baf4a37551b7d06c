import { ukToday } from "@quorvex/rules/calendar/days";
import type { Translator } from "../i18n/translate";
import { type DateInput, formatDate, londonDate, MONTHS } from "./format";

type Period = { label?: string | null; paymentDate?: string | null } | null | undefined;

const LEADING_MONTH = new RegExp(`^(?:${MONTHS.join("|")})`, "iu");

/** The month that the label begins with, else the payment date's month, else the label itself. */
export function monthName(period: Period): string {
  const label = period?.label ?? "";
  const paidIn = MONTHS[(londonDate(period?.paymentDate)?.month ?? 0) - 1];
  return LEADING_MONTH.exec(label)?.[0] ?? paidIn ?? label;
}

/** The year is the payment date's, never the tax year's. */
export function monthYear(period: Period): string {
  return `${monthName(period)} ${londonDate(period?.paymentDate)?.year ?? ""}`.trim();
}

export function paymentDate(period: Period): string {
  return formatDate(period?.paymentDate);
}

/** "Paid 28 Oct 2026" from that day on; before, and for a draft, "Pay date 28 Oct 2026". "" without a date. */
export function payDateLine(date: DateInput, t: Translator, { isDraft = false } = {}): string {
  const text = formatDate(date);
  if (!date || !text) return "";
  const isPaid = !isDraft && ukToday(new Date(date)) <= ukToday();
  return t(isPaid ? "common.paidOn" : "common.payDateOn", { date: text });
}

/** For a sum, which can have several paydays. */
export function payDatesLine(dates: readonly DateInput[], t: Translator): string {
  return dates.length > 1 ? t("employer.payDays", { n: dates.length }) : payDateLine(dates[0], t);
}

/** "October take-home pay". A week's pay isn't the month's. */
export function takeHomeLine(period: Period, t: Translator): string {
  return period?.label?.startsWith("Week ")
    ? t("payslips.takeHomePay")
    : t("payslips.takeHome", { month: monthName(period) });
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
