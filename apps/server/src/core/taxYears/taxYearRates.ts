/**
 * The rates in force: the built-in years, overridden by those that operators have published. A pay run
 * calls `currentRates()` once and passes the result down, so its rates can't change half-way.
 */
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { TaxYearConfig, TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { config as builtIn } from "@quorvex/rules/taxYear/taxYearConfig";
import mongoose from "mongoose";
import { databaseIsReady } from "../../platform/database.ts";
import { messageOf } from "../../platform/log.ts";
import { publishedYear } from "./publishedYear.ts";

const RELOAD_MS = 60_000;
const PUBLISHED = "admin_tax_year_configs";

let rates: TaxYearRates = builtIn;

export function currentRates(): TaxYearRates {
  return rates;
}

/** The admin panel has no fields for benefits in kind and the minimum wage: those stay built in. */
function withBuiltInBlocks(label: TaxYearLabel, published: TaxYearConfig): TaxYearConfig {
  const { bik, nmw } = builtIn[label] ?? {};
  return { ...(bik && { bik }), ...(nmw && { nmw }), ...published };
}

function readPublished(documents: readonly Record<string, unknown>[]): TaxYearRates {
  const years: Record<TaxYearLabel, TaxYearConfig> = {};
  for (const document of documents) {
    const label = String(document["taxYear"]);
    const read = publishedYear.safeParse(document);
    if (read.success) years[label] = withBuiltInBlocks(label, read.data);
    else console.error(`[taxYearConfig] ${label} ignored: ${read.error.issues[0]?.path.join(".")}`);
  }
  return years;
}

/** Loads the published years. On any failure the current rates stay in force. */
export async function loadTaxYearConfigFromDb(): Promise<void> {
  if (!databaseIsReady()) return;
  try {
    const documents = await mongoose.connection
      .collection(PUBLISHED)
      .find({ status: "active" }, { maxTimeMS: 2_000 })
      .toArray();
    rates = Object.freeze({ ...builtIn, ...readPublished(documents) });
  } catch (error) {
    console.warn(
      `[taxYearConfig] DB load başarısız, kod fallback kullanılıyor: ${messageOf(error)}`,
    );
  }
}

/** Reloads the published rates every minute. */
export function followPublishedRates(): void {
  setInterval(() => void loadTaxYearConfigFromDb(), RELOAD_MS).unref();
}
