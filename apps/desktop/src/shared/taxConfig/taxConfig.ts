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
import { taxYear2026 } from "@quorvex/rules/taxYear/2026-27";
import { config as builtInRates } from "@quorvex/rules/taxYear/taxYearConfig";
import { API_CONFIG } from "../api/config.ts";
import { formatMoney } from "../formats/money.ts";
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

/** The values of {statRate}, {statLel}, {statYear}, {statPensionFrom} and {statPensionTo} in texts. */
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
  return {
    statRate: formatMoney(rate),
    statLel: formatMoney(annualLel / 52),
    statYear: getActiveTaxYear() + (isProvisional ? ` (${provisionalLabel})` : ""),
    statPensionFrom: `£${formatNumber(lowerLimit)}`,
    statPensionTo: `£${formatNumber(upperLimit)}`,
  };
}
