/** Copies the built-in tax years into documents, so that the panel starts with real figures. */
import type { TaxYearConfig } from "@quorvex/contracts/taxYearConfig";
import { config as builtIn } from "@quorvex/rules/taxYear/taxYearConfig";
import { alignActiveYear, versionConflict } from "../../hmrc/govtalk/yearVersions.ts";
import { TaxYearConfigs } from "../../records/admin/taxYearConfigs.ts";
import { logger } from "../pipeline/logger.ts";
import { ratesOf } from "../taxYears/rateFields.ts";

/** With the versions that a stored FPS schema needs, which can differ from the built-in ones. */
async function seededFields(taxYear: string, year: TaxYearConfig) {
  const note = "Seeded from the built-in configuration";
  const versions = await versionConflict({ ...year, taxYear });
  return { ...ratesOf(year), ...versions, publishedAt: new Date(), version: 1, note };
}

/** Rewrites the year's active document, unless an operator has edited or published it. */
async function rewriteIfUntouched(taxYear: string, year: TaxYearConfig): Promise<boolean> {
  const untouched = { taxYear, status: "active", updatedBy: null, publishedBy: null } as const;
  const { matchedCount } = await TaxYearConfigs.updateOne(untouched, {
    $set: await seededFields(taxYear, year),
  });
  return matchedCount > 0;
}

async function seedYear(taxYear: string, year: TaxYearConfig): Promise<void> {
  if (!(await TaxYearConfigs.exists({ taxYear, status: "active" }))) {
    const fields = await seededFields(taxYear, year);
    await TaxYearConfigs.create({ taxYear, status: "active", ...fields });
  } else if (!(await rewriteIfUntouched(taxYear, year))) {
    logger.info(`[seed] tax year config kept, an administrator has changed it: ${taxYear}`);
    return;
  }
  logger.info(`[seed] tax year config upserted: ${taxYear}`);
}

export async function seedTaxYearConfigs(): Promise<void> {
  // In order, and no year after one that failed.
  for (const [taxYear, year] of Object.entries(builtIn)) await seedYear(taxYear, year);
}

/**
 * For every release: a seeded document would otherwise hide the release's new rates, and one that an operator has
 * changed could name an older version than the release's FPS schema has. Creates none.
 */
export async function refreshSeededYears(): Promise<{ refreshed: string[]; edited: string[] }> {
  const refreshed: string[] = [];
  const refresh = async (taxYear: string, year: TaxYearConfig) => {
    if (await rewriteIfUntouched(taxYear, year)) refreshed.push(taxYear);
    else await alignActiveYear(taxYear);
  };
  await Promise.all(Object.entries(builtIn).map((year) => refresh(...year)));
  const taxYear = { $in: Object.keys(builtIn), $nin: refreshed };
  const edited: string[] = await TaxYearConfigs.distinct("taxYear", { status: "active", taxYear });
  return { refreshed: refreshed.toSorted(), edited: edited.toSorted() };
}
