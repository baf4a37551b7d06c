/** Copies the built-in tax years into documents, so that the panel starts with real figures. */
import { type ConfigChange, RATE_BLOCKS } from "@quorvex/contracts/api/admin/taxYears";
import type { TaxYearConfig } from "@quorvex/contracts/taxYearConfig";
import { startYearOf, taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { config as builtIn } from "@quorvex/rules/taxYear/taxYearConfig";
import { alignActiveYear, versionConflict } from "../../hmrc/govtalk/yearVersions.ts";
import { valueAt } from "../../core/taxYears/taxYearRates.ts";
import { type TaxYearDocument, TaxYearConfigs } from "../../records/admin/taxYearConfigs.ts";
import { logger } from "../pipeline/logger.ts";
import { diffConfigs } from "../taxYears/preview/diffConfigs.ts";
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

/** What a release has done with the figures of a year that an operator has edited. */
interface EditedYear {
  taxYear: string;
  /** Paths of figures that still repeated the year before's, and now have the release's values. */
  taken: string[];
  /** Paths of figures that differ from the release's. */
  kept: string[];
}

/** Until a year's figures are published, they repeat the year before's. Whoever has edited one hasn't chosen the others. */
async function takeNewFigures(
  edited: TaxYearDocument,
  release: TaxYearConfig,
  yearsBefore: readonly object[],
): Promise<EditedYear> {
  const { _id, taxYear } = edited;
  const changes = diffConfigs(ratesOf(edited), ratesOf(release)).filter(({ path }) =>
    RATE_BLOCKS.some((block) => path.startsWith(`${block}.`)),
  );
  const isRepeated = ({ path, from, kind }: ConfigChange) =>
    kind === "changed" && yearsBefore.some((year) => valueAt(year, path) === from);
  const taken = changes.filter(isRepeated);
  const kept = changes.filter((change) => !isRepeated(change)).map(({ path }) => path);
  if (taken.length === 0) return { taxYear, taken: [], kept };
  // An operator may be saving the same figures.
  const unchanged = Object.fromEntries(taken.map(({ path, from }) => [path, from]));
  const values = Object.fromEntries(taken.map(({ path, to }) => [path, to]));
  const { matchedCount } = await TaxYearConfigs.updateOne(
    { _id, status: "active", ...unchanged },
    { $set: values },
  );
  return { taxYear, taken: matchedCount > 0 ? Object.keys(values) : [], kept };
}

/**
 * For every release: a seeded document would otherwise hide the release's new rates, and one that an operator has
 * changed could name an older version than the release's FPS schema has. Creates none.
 */
export async function refreshSeededYears(): Promise<{ refreshed: string[]; edited: EditedYear[] }> {
  const active = await TaxYearConfigs.find({ status: "active" }).sort({ taxYear: 1 }).lean();
  const refreshed: string[] = [];
  const edited: EditedYear[] = [];
  for (const document of active) {
    const { taxYear } = document;
    const release = builtIn[taxYear];
    if (!release) continue;
    if (await rewriteIfUntouched(taxYear, release)) {
      refreshed.push(taxYear);
      continue;
    }
    await alignActiveYear(taxYear);
    const before = taxYearFromStart(startYearOf(taxYear) - 1).label;
    const yearsBefore = [builtIn[before], active.find((year) => year.taxYear === before)];
    const known = yearsBefore.filter((year) => year !== undefined);
    edited.push(await takeNewFigures(document, release, known));
  }
  return { refreshed, edited };
}
