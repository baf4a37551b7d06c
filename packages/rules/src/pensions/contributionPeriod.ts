/** Which pension contribution records a request means: those of a tax year, of a calendar year, or all. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxYearFromStart } from "../calendar/taxCalendar.ts";

const YEAR = /^(\d{4}|\d{2})(?:[-/](\d{4}|\d{2}))?$/u;

function fourDigits(year: string): number {
  return year.length === 2 ? 2000 + Number(year) : Number(year);
}

/** The start year of 2026, "26", "26-27" or "2026/2027"; null when nothing is given, NaN when it is no tax year. */
export function parseTaxYearStart(value: unknown): number | null {
  if (value === undefined || value === null || value === "") return null;
  const text = typeof value === "string" || typeof value === "number" ? String(value).trim() : "";
  const [, first, second] = YEAR.exec(text) ?? [];
  if (first === undefined) return Number.NaN;
  const start = fourDigits(first);
  if (second === undefined) return start;
  const isNextYear =
    second.length === 4 ? Number(second) === start + 1 : Number(second) === (start + 1) % 100;
  return isNextYear ? start : Number.NaN;
}

export type ContributionPeriod =
  | { kind: "all" }
  /** Invalid input matches no records. Otherwise a batch payment would pay the records of every year. */
  | { kind: "none" }
  | { kind: "calendarYear"; year: number }
  /** Records without a tax year count when their payday lies from `start` to `end`. */
  | { kind: "taxYear"; startYear: number; start: Day; end: Day };

/** A tax year wins over a calendar year. */
export function contributionPeriod({
  year,
  taxYear,
}: { year?: unknown; taxYear?: unknown } = {}): ContributionPeriod {
  const startYear = parseTaxYearStart(taxYear);
  if (startYear !== null) {
    const isKnown = startYear >= 2000 && startYear <= 2100;
    if (!isKnown) return { kind: "none" };
    const { start, end } = taxYearFromStart(startYear);
    return { kind: "taxYear", startYear, start, end };
  }
  if (year === undefined || year === null || year === "") return { kind: "all" };
  const isNumber = typeof year === "number" || typeof year === "string";
  const calendarYear = isNumber ? Number(year) : Number.NaN;
  if (!Number.isInteger(calendarYear)) return { kind: "none" };
  return { kind: "calendarYear", year: calendarYear < 100 ? 2000 + calendarYear : calendarYear };
}
