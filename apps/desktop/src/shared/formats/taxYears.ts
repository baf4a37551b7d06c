import { taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";

/** The first year of a label: 2026 for "26-27", "2026-27", "2026/27" and "2627". */
export function startYearOf(label: string): number {
  const first = /^(\d{4}|\d{2})\D/u.exec(label)?.[1] ?? label.slice(0, 2);
  return first.length === 4 ? Number(first) : 2000 + Number(first);
}

/** "2026/27", from a start year or a label. */
export function formatTaxYear(taxYear: number | string): string {
  const start = typeof taxYear === "number" ? taxYear : startYearOf(taxYear);
  return `${start}/${String(start + 1).slice(-2)}`;
}

/** The first and last day of a tax year, as local midnights and as days. */
export function getTaxYearDateRange(label: string) {
  const { startYear, start, end } = taxYearFromStart(startYearOf(label));
  return {
    startDate: new Date(startYear, 3, 6),
    endDate: new Date(startYear + 1, 3, 5),
    startDateString: start,
    endDateString: end,
  };
}
