/**
 * The rates in force: the built-in years, overridden by those that operators have published. A pay run
 * calls `currentRates()` once and passes the result down, so its rates can't change half-way.
 */
import { isDeepStrictEqual } from "node:util";
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { TaxYearConfig, TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { config as builtIn } from "@quorvex/rules/taxYear/taxYearConfig";
import { databaseIsReady } from "../../platform/database/connection.ts";
import { messageOf } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";
import { type TaxYearDocument, TaxYearConfigs } from "../../records/admin/taxYearConfigs.ts";
import { publishedYear } from "./publishedYear.ts";

let rates: TaxYearRates = builtIn;

export function currentRates(): TaxYearRates {
  return rates;
}

/** The admin panel has no fields for benefits in kind and the minimum wage: those stay built in. */
function withBuiltInBlocks(label: TaxYearLabel, published: TaxYearConfig): TaxYearConfig {
  const { bik, nmw } = builtIn[label] ?? {};
  return { ...(bik && { bik }), ...(nmw && { nmw }), ...published };
}

export function valueAt(year: object | undefined, path: string): unknown {
  return path
    .split(".")
    .reduce<unknown>((value, key) => (value as Record<string, unknown> | undefined)?.[key], year);
}

/** A carried-forward figure stays provisional until an operator changes it. */
export function provisionalPaths(label: TaxYearLabel, year: object): string[] | undefined {
  return builtIn[label]?.provisional?.filter((path) =>
    isDeepStrictEqual(valueAt(year, path), valueAt(builtIn[label], path)),
  );
}

function withProvisionalPaths(label: TaxYearLabel, year: TaxYearConfig): TaxYearConfig {
  const provisional = provisionalPaths(label, year);
  return { ...(provisional && { provisional }), ...year };
}

function readPublished(documents: readonly TaxYearDocument[]): TaxYearRates {
  const years: Record<TaxYearLabel, TaxYearConfig> = {};
  for (const document of documents) {
    const label = document.taxYear;
    const read = publishedYear.safeParse(document);
    if (read.success)
      years[label] = withProvisionalPaths(label, withBuiltInBlocks(label, read.data));
    else console.error(`[taxYearConfig] ${label} ignored: ${read.error.issues[0]?.path.join(".")}`);
  }
  return years;
}

/** Loads the published years. On any failure the current rates stay in force. */
export async function loadTaxYearConfigFromDb(): Promise<void> {
  if (!databaseIsReady()) return;
  try {
    const documents = await TaxYearConfigs.find({ status: "active" }).maxTimeMS(2_000).lean();
    rates = Object.freeze({ ...builtIn, ...readPublished(documents) });
  } catch (error) {
    console.warn(
      `[taxYearConfig] DB load başarısız, kod fallback kullanılıyor: ${messageOf(error)}`,
    );
  }
}

/** Reloads the published rates again and again, by default every minute. */
export function followPublishedRates(): void {
  setInterval(() => void loadTaxYearConfigFromDb(), settings().RATES_RELOAD_MS).unref();
}
