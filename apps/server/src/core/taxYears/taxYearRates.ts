/**
 * The rates in force: what operators have published in the database, over the built-in years.
 * A pay run takes `currentRates()` once and hands it down, so that a publication can't change it half-way.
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

/** Takes over what is published now; on any failure the rates stay as they are. */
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

/** Keeps the rates of this process within a minute of what is published. */
export function followPublishedRates(): void {
  setInterval(() => void loadTaxYearConfigFromDb(), RELOAD_MS).unref();
}
