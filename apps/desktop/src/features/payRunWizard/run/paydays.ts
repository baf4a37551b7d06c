import type { DayRange } from "@quorvex/contracts/payPeriod";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { startYearOf } from "../../../shared/formats/taxYears.ts";
import type { Facts } from "../payment/runRow.ts";

/** A payday this many days ahead is more often a typing mistake than a plan, so the wizard asks. */
export const FUTURE_DATE_DAYS = 45;

/** The paydays that the wizard accepts: in years with rates, and not before the history that the rows contain. */
export function paydayRange(employees: readonly Facts[], rates: TaxYearRates): DayRange {
  const years = Object.keys(rates).map(startYearOf);
  const firstWithRates = taxYearFromStart(Math.min(...years)).start;
  const historyFrom = employees[0]?.historyFrom ?? firstWithRates;
  return {
    start: historyFrom > firstWithRates ? historyFrom : firstWithRates,
    end: taxYearFromStart(Math.max(...years)).end,
  };
}
