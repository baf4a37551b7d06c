/** Parses a tax year from a request: "2026" or "2026-27". Two digits mean 20YY. */
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { parseTaxYearStart } from "@quorvex/rules/pensions/contributionPeriod";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { clock } from "../../platform/clock.ts";

/** The start year, or null when the value isn't a tax year. */
export function namedTaxYear(value: unknown): number | null {
  return parseTaxYearStart(Number.parseInt(textOf(value), 10)) || null;
}

/** The start year; defaults to the current tax year. */
export function askedTaxYear(value: unknown): number {
  return namedTaxYear(value) ?? taxYearOf(clock.today()).startYear;
}
