/** The tax year that a request names by its start year, alone or as "2026-27"; two digits mean 20YY. */
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { parseTaxYearStart } from "@quorvex/rules/pensions/contributionPeriod";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { clock } from "../../platform/clock.ts";

/** Null where it names none. */
export function namedTaxYear(value: unknown): number | null {
  return parseTaxYearStart(Number.parseInt(textOf(value), 10)) || null;
}

/** Today's where it names none. */
export function askedTaxYear(value: unknown): number {
  return namedTaxYear(value) ?? taxYearOf(clock.today()).startYear;
}
