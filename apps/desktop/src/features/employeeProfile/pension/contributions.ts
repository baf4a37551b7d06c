/** The decisions of the contribution list and its two payment dialogs. */
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import type { Day } from "@quorvex/contracts/payPeriod";
import type {
  ContributionPaymentStatus,
  ContributionRow,
} from "@quorvex/contracts/pensionContribution";
import { toPenny } from "@quorvex/rules/money/pounds";
import { afterPayment } from "@quorvex/rules/pensions/contributionPayments";
import { yearPaidNext } from "@quorvex/rules/rti/epsCalendar";
import { parseNumber } from "@quorvex/ui/parsing.ts";

export interface Filters {
  /** A start year. */
  taxYear: number;
  status: ContributionPaymentStatus | "all";
  sort: "asc" | "desc";
}

/** Those of the year whose contributions are due next: up to 22 April, last year's. */
export function defaultFilters(today: Day): Filters {
  return { taxYear: yearPaidNext(today), status: "all", sort: "desc" };
}

export function isFiltered(filters: Filters, { taxYear, status, sort }: Filters): boolean {
  return filters.taxYear !== taxYear || filters.status !== status || filters.sort !== sort;
}

/** English in both languages. */
export function getTaxYearOptions(today: Day) {
  const { startYear } = taxYearOf(today);
  return [startYear, startYear - 1, startYear - 2].map((year) => ({
    value: String(year),
    label: `Tax Year ${year}-${year + 1}`,
    description: `6 Apr ${year} - 5 Apr ${year + 1}`,
  }));
}

/** Rounds only a third decimal away, so that "12." and "12.0" can become "12.05". */
export function roundedAsTyped(text: string): string {
  const read = parseNumber(text, 10);
  return /^\d*\.\d{3,}$/u.test(text) && read.ok && read.value !== null
    ? toPenny(read.value).toFixed(2)
    : text;
}

/** Not a number if the text can't be read. */
export function typedPounds(text: string): number {
  const read = parseNumber(text, 2);
  return read.ok ? (read.value ?? 0) : Number.NaN;
}

export function paymentProblem(
  row: Pick<ContributionRow, "totalContribution" | "paidAmount">,
  amount: string,
  day: Day,
) {
  const check = afterPayment(row, typedPounds(amount));
  if (!check.ok) return check.reason === "notPositive" ? "amountRequired" : "amountExceeds";
  return day ? undefined : "dateRequired";
}

export function utcMidnight(day: Day): string {
  return `${day}T00:00:00.000Z`;
}
