/** What an operator sees before publishing a stored document. */
import type { BaselineMode, TaxYearPreview } from "@quorvex/contracts/api/admin/taxYears";
import { refusedPathOf } from "../../../core/taxYears/publishedYear.ts";
import { provisionalPaths } from "../../../core/taxYears/taxYearRates.ts";
import { versionConflict } from "../../../hmrc/govtalk/yearVersions.ts";
import type { Serialisable } from "../../../platform/requests/routes.ts";
import { TaxYearConfigs, type TaxYearDocument } from "../../../records/admin/taxYearConfigs.ts";
import { ratesOf } from "../rateFields.ts";
import { getById } from "../taxYears.ts";
import type { Changes } from "../taxYearRules.ts";
import { diffConfigs } from "./diffConfigs.ts";
import { integrityWarnings } from "./integrityWarnings.ts";
import { samplePayslips } from "./samplePayslips.ts";

/** The year's other active document, or else that of the latest earlier year. */
function pickBaseline({ _id, taxYear }: TaxYearDocument): Promise<TaxYearDocument | null> {
  // The descending sort puts the same year ahead of earlier ones: with active documents for this
  // year and the last, this year's is picked. Excluding the document's own id keeps an active
  // document from being compared with itself.
  return TaxYearConfigs.findOne({ status: "active", taxYear: { $lte: taxYear }, _id: { $ne: _id } })
    .sort({ taxYear: -1 })
    .lean();
}

/**
 * previewChanges passes the stored document as the baseline, so there an unchanged year gives
 * "replace".
 */
function modeOf(baseline: TaxYearDocument | null, { taxYear }: TaxYearDocument): BaselineMode {
  if (!baseline) return "first";
  return baseline.taxYear === taxYear ? "replace" : "previous-year";
}

const summaryOf = ({ taxYear, status, version }: TaxYearDocument) => ({ taxYear, status, version });

/**
 * The baseline affects only its own summary, the mode and the diff. The warnings, versions,
 * provisional paths and samples describe the document alone, so they are the same whatever it is
 * compared with.
 */
async function compare(
  baseline: TaxYearDocument | null,
  document: TaxYearDocument,
): Promise<Serialisable<TaxYearPreview>> {
  const { effectiveFrom, effectiveTo } = document;
  // The fields are picked one by one, so anything else stored on the document stays out of the
  // preview's config.
  return {
    config: { ...summaryOf(document), ...ratesOf(document), effectiveFrom, effectiveTo },
    baseline: baseline && summaryOf(baseline),
    baselineMode: modeOf(baseline, document),
    diff: diffConfigs(baseline, document),
    warnings: integrityWarnings(document),
    refusedPath: refusedPathOf(document),
    neededVersions: await versionConflict(document),
    provisional: provisionalPaths(document.taxYear, document) ?? [],
    samples: samplePayslips(document),
  };
}

/** Of the stored document, against the one that it would replace. */
export async function buildPreview(id: string): Promise<Serialisable<TaxYearPreview>> {
  // Must come first, because the search for a baseline needs the document's year and id.
  const document = await getById(id);
  return compare(await pickBaseline(document), document);
}

/** Of the document with unsaved changes, against itself as it is stored. */
export async function previewChanges(
  id: string,
  changes: Changes,
): Promise<Serialisable<TaxYearPreview>> {
  const document = await getById(id);
  // The merge is shallow: a block in the changes replaces the stored block whole, so values left
  // out of it show as removed in the diff. Fields that the changes don't name keep their stored
  // value. Nothing is saved here.
  return compare(document, { ...document, ...changes });
}
