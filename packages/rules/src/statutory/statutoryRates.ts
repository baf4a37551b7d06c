/** The weekly rates and earnings limits of statutory pay, and which tax year's rate applies to a week. */
import type { Day, TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { StatutoryRates } from "@quorvex/contracts/statutoryPay";
import type { TaxYearConfig } from "@quorvex/contracts/taxYearConfig";
import { taxYearFromStart, taxYearOf } from "../calendar/taxCalendar.ts";
import { sundayOf } from "../calendar/weeks.ts";

type ConfiguredFigures = Pick<TaxYearConfig, "nic" | "statutory">;

/** A year's figure to the nearest penny; null for a year that has none. */
function weeklyPence(pounds: number | undefined, weeks: number): number | null {
  const isKnown = pounds !== undefined && Number.isFinite(pounds) && pounds > 0;
  return isKnown ? Math.round((pounds * 100) / weeks) : null;
}

function yearRates({ nic, statutory }: ConfiguredFigures) {
  return {
    standardWeeklyPence: weeklyPence(statutory.weeklyStandardRate, 1),
    // The limit is kept as an annual figure, 52 times the weekly one that the law sets.
    lelWeeklyPence: weeklyPence(nic.lowerEarningsLimit, 52),
  };
}

export function ratesFromConfigs(
  configs: Readonly<Record<TaxYearLabel, ConfiguredFigures>>,
): StatutoryRates {
  return Object.fromEntries(
    Object.entries(configs).map(([label, config]) => [label, yearRates(config)]),
  );
}

/**
 * The tax year whose standard rate a pay week takes: the new one from the weeks that start on or after the
 * first Sunday in April (Up-rating Orders, art. 1; SPM220400).
 */
export function rateYearLabel(weekStart: Day): TaxYearLabel {
  const year = Number(weekStart.slice(0, 4));
  const firstSundayInApril = sundayOf(`${year}-04-07`);
  return taxYearFromStart(weekStart >= firstSundayInApril ? year : year - 1).label;
}

/** The weekly lower earnings limit in force on a day; null where none is known. */
export function lelWeeklyPenceOn(rates: StatutoryRates, day: Day): number | null {
  return rates[taxYearOf(day).label]?.lelWeeklyPence ?? null;
}

/**
 * The first day of the payroll history used for statutory pay: the start of the previous tax year. It isn't
 * known whether earlier leave days were paid, so they are never paid.
 */
export function statutoryHistoryFrom(today: Day): Day {
  return taxYearFromStart(taxYearOf(today).startYear - 1).start;
}
