/** The tax year that a company's record shows ("2026-27"): the choices, the check and its refusals. */
import type { Refusal } from "@quorvex/contracts/refusal";
import { SUPPORTED_TAX_YEARS, taxYearFromStart, taxYearOf } from "./taxCalendar.ts";

export const LAST_LISTED_TAX_YEAR = 2040;

/** "2026-27" for the tax year that starts in 2026. */
export function taxYearLabel(startYear: number): string {
  return `${startYear}-${taxYearFromStart(startYear).label.slice(3)}`;
}

function listedYears(): string[] {
  const first = SUPPORTED_TAX_YEARS[0] ?? LAST_LISTED_TAX_YEAR;
  return Array.from({ length: LAST_LISTED_TAX_YEAR - first + 1 }, (_, index) =>
    taxYearLabel(first + index),
  );
}

/** Every year that a company form offers, oldest first. */
export const COMPANY_TAX_YEARS: readonly string[] = Object.freeze(listedYears());

export function currentCompanyTaxYear(today: unknown): string {
  return taxYearLabel(taxYearOf(today).startYear);
}

/** True for the format "2026-27", whether or not the year is supported. */
function isWellFormed(value: unknown): value is string {
  return (
    typeof value === "string" &&
    /^\d{4}-\d{2}$/.test(value) &&
    taxYearLabel(Number(value.slice(0, 4))) === value
  );
}

/** What a form shows: the stored year, or today's where none was ever chosen. */
export function companyTaxYearFormValue(stored: unknown, today: unknown): string {
  return isWellFormed(stored) ? stored : currentCompanyTaxYear(today);
}

export interface TaxYearOption {
  value: string;
  label: string;
  /** Whether payroll can be run in that year. */
  hasRates: boolean;
}

export function companyTaxYearOptions(
  stored: unknown,
  {
    ratesYears = SUPPORTED_TAX_YEARS,
    noRatesNote = "",
  }: { ratesYears?: readonly number[]; noRatesNote?: string } = {},
): TaxYearOption[] {
  const years = new Set(COMPANY_TAX_YEARS);
  if (isWellFormed(stored)) years.add(stored);
  return [...years].toSorted().map((value) => {
    const hasRates = ratesYears.includes(Number(value.slice(0, 4)));
    const note = hasRates || !noRatesNote ? "" : ` — ${noRatesNote}`;
    return { value, label: `${value}${note}`, hasRates };
  });
}

/** A record that sends its stored year back unchanged passes, whatever that year is. */
export function companyTaxYearProblem(
  value: unknown,
  stored?: unknown,
): "TAX_YEAR_UNSUPPORTED" | null {
  if (value === undefined || value === null) return null;
  const text = typeof value === "string" ? value.trim() : null;
  if (text === "" || (text !== null && COMPANY_TAX_YEARS.includes(text))) return null;
  return stored && value === stored ? null : "TAX_YEAR_UNSUPPORTED";
}

/** The start of a refused value, short enough to show. */
function shown(value: unknown): string {
  const text = typeof value === "string" ? value : JSON.stringify(value);
  return text.slice(0, 20);
}

export function companyTaxYearError(
  value: unknown,
  stored?: unknown,
): (Refusal & { field: string }) | null {
  const code = companyTaxYearProblem(value, stored);
  if (code === null) return null;
  const [first, last] = [COMPANY_TAX_YEARS.at(0), COMPANY_TAX_YEARS.at(-1)];
  return {
    code,
    field: "taxYear",
    tr: `Vergi yılı geçersiz: ${shown(value)}. ${first} ile ${last} arasındaki yıllardan biri seçilmeli.`,
    en: `Tax year not valid: ${shown(value)}. Choose a tax year from ${first} to ${last}.`,
  };
}

/** The refusal of a payroll in a year whose rates are not known; another year's are never taken instead. */
export function ratesMissingError(
  startYear: number,
): Refusal & { field: string; data: { taxYear: string } } {
  const taxYear = taxYearLabel(startYear);
  return {
    code: "TAX_YEAR_RATES_MISSING",
    field: "paymentDate",
    tr: `${taxYear} vergi yılının oranları ve sınırları henüz sistemde yok (HMRC yayımlayınca eklenecek). Bu vergi yılında bordro hesaplanamaz ve gönderilemez.`,
    en: `Rates and thresholds for the ${taxYear} tax year are not in the system yet (they are added when HMRC publishes them). Payroll for this tax year cannot be calculated or sent.`,
    data: { taxYear },
  };
}
