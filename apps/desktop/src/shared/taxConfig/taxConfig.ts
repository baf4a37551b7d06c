/**
 * The server's tax-year rates. A pay run must be computed with exactly these, so every year is
 * fetched. The last answer is cached for a start without a connection.
 */
import { pathOf } from "@quorvex/contracts/api/route";
import { type PublishedTaxYear, taxConfigApi } from "@quorvex/contracts/api/taxConfig";
import type { TaxYearConfig, TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { ukToday } from "@quorvex/rules/calendar/days";
import {
  SUPPORTED_TAX_YEARS,
  taxYearFromStart,
  taxYearOf,
} from "@quorvex/rules/calendar/taxCalendar";
import { ROLLED_UP_RATE_BP } from "@quorvex/rules/holiday/rolledUpPay";
import { nmwBlockOn } from "@quorvex/rules/hours/minimumWage";
import {
  DEFAULT_EMPLOYEE_RATE,
  DEFAULT_EMPLOYER_RATE,
  ENROLMENT_TRIGGER,
} from "@quorvex/rules/pensions/pensionRates";
import { SMALL_EMPLOYER_MAX_NICS } from "@quorvex/rules/rti/statutoryRecovery";
import { taxYear2026 } from "@quorvex/rules/taxYear/2026-27";
import { config as builtInRates, nmwBlocks } from "@quorvex/rules/taxYear/taxYearConfig";
import { API_CONFIG } from "../api/config.ts";
import { formatMoney, NO_VALUE } from "../formats/money.ts";
import { formatNumber } from "../formats/numbers.ts";
import { formatTaxYear, startYearOf } from "../formats/taxYears.ts";
import { createObservable, useObservable } from "../observable.ts";
import { getItem, setItem } from "../storage.ts";

interface Fetched {
  /** The active year's label and rates. */
  taxYear?: string;
  config?: TaxYearConfig;
  availableYears?: string[];
  rates?: TaxYearRates;
}

const CACHE_KEY = "taxConfig";
const fetched = createObservable<Fetched>({});
let newestLoad = 0;

/** A plain request: the route is public and must also work for an outdated client. */
async function fetchYear(year?: string): Promise<PublishedTaxYear | undefined> {
  try {
    const path = year ? pathOf(taxConfigApi.ofYear, { year }) : taxConfigApi.current.path;
    const response = await fetch(API_CONFIG.BASE_URL + path, {
      headers: { Accept: "application/json" },
      signal: AbortSignal.timeout(API_CONFIG.TIMEOUT_MS),
    });
    const { data } = (await response.json()) as { data?: PublishedTaxYear };
    return response.ok && data?.config ? data : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Fetches every year, and makes `year` (by default the server's current one) the active one.
 * Never rejects: a year that can't be fetched keeps its cached rates.
 */
export async function loadTaxConfig(year?: string): Promise<void> {
  const load = ++newestLoad;
  if (!fetched.get().config) fetched.set(getItem<Fetched>(CACHE_KEY, {}));
  const active = await fetchYear(year);
  if (!active) return;

  const others = active.availableYears.filter((label) => label !== active.taxYear);
  const answers = [active, ...(await Promise.all(others.map((label) => fetchYear(label))))];
  const rates: Record<string, TaxYearConfig> = {};
  for (const label of active.availableYears) {
    const config =
      answers.find((answer) => answer?.taxYear === label)?.config ?? getTaxRates()[label];
    if (config) rates[label] = config;
  }
  if (load < newestLoad && fetched.get().config) return;
  fetched.set({ ...active, rates });
  setItem(CACHE_KEY, fetched.get());
}

/** The rates of every year, for `calculatePayment`. The built-in years until the server has answered. */
export function getTaxRates(): TaxYearRates {
  return fetched.get().rates ?? builtInRates;
}

/** The rates as the server has them now. Call it before a pay run is computed. */
export async function reloadTaxRates(): Promise<TaxYearRates> {
  await loadTaxConfig();
  return getTaxRates();
}

/** `getTaxRates` for a component: it renders again when new rates arrive. */
export function useTaxRates(): TaxYearRates {
  return useObservable(fetched).rates ?? builtInRates;
}

/** The active year's rates; null before the first answer if nothing is cached. */
export function getFetchedConfig(): TaxYearConfig | null {
  return fetched.get().config ?? null;
}

export function setTaxConfig(config: TaxYearConfig): void {
  fetched.set({ ...fetched.get(), config });
}

/** The start years of the tax years that have rates, ascending. */
export function ratesTaxYears(): number[] {
  const labels = fetched.get().availableYears ?? [];
  const announced = labels
    .filter((label) => /^(?:\d{2}){1,2}-\d{2}$/u.test(label))
    .map(startYearOf);
  return [...new Set([...SUPPORTED_TAX_YEARS, ...announced])].toSorted((a, b) => a - b);
}

function activeStartYear(): number {
  const first = /(\d{4}|\d{2})\D*\d{2,4}/u.exec(fetched.get().taxYear ?? "")?.[1];
  if (first === undefined) return taxYearOf(ukToday()).startYear;
  const start = Number(first);
  if (first.length === 4) return start;
  return start + (start >= 70 ? 1900 : 2000);
}

/** "2026/27" */
export function getActiveTaxYear(): string {
  return formatTaxYear(activeStartYear());
}

function positiveOr(value: number | undefined, fallback = 0): number {
  return value !== undefined && Number.isFinite(value) && value > 0 ? value : fallback;
}

const wholePounds = (amount: number) => `£${formatNumber(amount, 0)}`;

/** Today's minimum wages, which change a few days before the tax year, or the newest that are known. */
function minimumWageVars() {
  const known = nmwBlocks({ ...builtInRates, ...getTaxRates() }).toSorted((a, b) =>
    a.effectiveFrom.localeCompare(b.effectiveFrom),
  );
  const wages = nmwBlockOn(known, ukToday()) ?? known.at(-1);
  const fromAge = (age: number) =>
    formatMoney(wages?.bands.find(({ minAge }) => minAge === age)?.rate);
  return {
    statWageFrom21: fromAge(21),
    statWageFrom18: fromAge(18),
    statWageFrom16: fromAge(16),
    statWageApprentice: formatMoney(wages?.apprentice),
    /** As `formatDate` writes it, which needs this module's types. */
    statWagesSince: wages?.effectiveFrom.split("-").toReversed().join("/") ?? NO_VALUE,
  };
}

/** Rates and limits of the law by their placeholders, such as {statRate}: a text never has the figure itself. */
export function statutoryRateVars(provisionalLabel = "provisional") {
  const config = getFetchedConfig();
  const fallback = builtInRates[taxYearFromStart(activeStartYear()).label] ?? taxYear2026;
  const rate = positiveOr(
    config?.statutory.weeklyStandardRate,
    fallback.statutory.weeklyStandardRate,
  );
  const annualLel = positiveOr(config?.nic.lowerEarningsLimit, fallback.nic.lowerEarningsLimit);
  const isProvisional = (config ?? fallback).provisional?.some(
    (name) => name === "statutory" || name === "statutory.weeklyStandardRate",
  );
  const { lowerLimit, upperLimit } = config?.pensionLimits ?? fallback.pensionLimits;
  const { secondaryThreshold } = (config ?? fallback).nic.employer;
  return {
    statRate: formatMoney(rate),
    statLel: formatMoney(annualLel / 52),
    statYear: getActiveTaxYear() + (isProvisional ? ` (${provisionalLabel})` : ""),
    statPensionFrom: wholePounds(lowerLimit),
    statPensionTo: wholePounds(upperLimit),
    statEnrolmentPay: wholePounds(ENROLMENT_TRIGGER),
    statEnrolmentMonthlyPay: wholePounds(ENROLMENT_TRIGGER / 12),
    statEnrolmentWeeklyPay: wholePounds(ENROLMENT_TRIGGER / 52),
    /** Percent, as the other rates are. */
    statEmployeePension: DEFAULT_EMPLOYEE_RATE,
    statEmployerPension: DEFAULT_EMPLOYER_RATE,
    statRolledUpHoliday: ROLLED_UP_RATE_BP / 100,
    statEmployerNicsFrom: wholePounds(secondaryThreshold),
    statSmallEmployerNics: wholePounds(SMALL_EMPLOYER_MAX_NICS),
    ...minimumWageVars(),
  };
}
