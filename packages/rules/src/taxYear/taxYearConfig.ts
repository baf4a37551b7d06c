/** The built-in rates by tax year, and the one way to look a year up. */
import type { Day, TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type {
  MinimumWageConfig,
  TaxYearConfig,
  TaxYearRates,
} from "@quorvex/contracts/taxYearConfig";
import { startYearOf, type SupportedYear, taxYearOf } from "../calendar/taxCalendar.ts";
import { taxYear2025 } from "./2025-26.ts";
import { taxYear2026 } from "./2026-27.ts";
import { taxYear2027 } from "./2027-28.ts";

export const config: TaxYearRates = Object.freeze({
  "25-26": taxYear2025,
  "26-27": taxYear2026,
  "27-28": taxYear2027,
} satisfies Record<SupportedYear, TaxYearConfig>);

/** The rates of a tax year. Throws for an unknown year and never falls back to another year's rates. */
export function getConfig(taxYear: TaxYearLabel, rates: TaxYearRates): TaxYearConfig {
  const found = Object.hasOwn(rates, taxYear) ? rates[taxYear] : undefined;
  if (found) return found;
  const known = listTaxYears(rates).join(", ");
  throw new RangeError(`taxYearConfig: '${taxYear}' için config yok. Bilinen: ${known}.`);
}

/** For what only needs a figure of the right size: the rates of the nearest known tax year. */
export function nearestConfig(startYear: number, rates: TaxYearRates): TaxYearConfig {
  const distance = (label: TaxYearLabel) => Math.abs(startYearOf(label) - startYear);
  const [nearest = ""] = listTaxYears(rates).toSorted((a, b) => distance(a) - distance(b));
  return getConfig(nearest, rates);
}

export function listTaxYears(rates: TaxYearRates): TaxYearLabel[] {
  return Object.keys(rates).toSorted();
}

export function resolveTaxYear(day: Day): TaxYearLabel {
  return taxYearOf(day).label;
}

/** The minimum wages of every known year; the check picks the one in force on its day. */
export function nmwBlocks(rates: TaxYearRates): MinimumWageConfig[] {
  return Object.values(rates).flatMap((year) => (year.nmw ? [year.nmw] : []));
}
