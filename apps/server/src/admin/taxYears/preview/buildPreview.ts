/** What an operator sees before publishing a stored document. */
import type { BaselineMode, TaxYearPreview } from "@quorvex/contracts/api/admin/taxYears";
import { refusedPathOf } from "../../../core/taxYears/publishedYear.ts";
import type { Serialisable } from "../../../platform/routes.ts";
import { TaxYearConfigs, type TaxYearDocument } from "../../../records/admin/taxYearConfigs.ts";
import { ratesOf } from "../rateFields.ts";
import { getById } from "../taxYears.ts";
import { diffConfigs } from "./diffConfigs.ts";
import { integrityWarnings } from "./integrityWarnings.ts";
import { samplePayslips } from "./samplePayslips.ts";

/** The year's other active document, or else that of the latest earlier year. */
function pickBaseline({ _id, taxYear }: TaxYearDocument): Promise<TaxYearDocument | null> {
  return TaxYearConfigs.findOne({ status: "active", taxYear: { $lte: taxYear }, _id: { $ne: _id } })
    .sort({ taxYear: -1 })
    .lean();
}

function modeOf(baseline: TaxYearDocument | null, { taxYear }: TaxYearDocument): BaselineMode {
  if (!baseline) return "first";
  return baseline.taxYear === taxYear ? "replace" : "previous-year";
}

const summaryOf = ({ taxYear, status, version }: TaxYearDocument) => ({ taxYear, status, version });

export async function buildPreview(id: string): Promise<Serialisable<TaxYearPreview>> {
  const document = await getById(id);
  const baseline = await pickBaseline(document);
  const { effectiveFrom, effectiveTo } = document;
  return {
    config: { ...summaryOf(document), ...ratesOf(document), effectiveFrom, effectiveTo },
    baseline: baseline && summaryOf(baseline),
    baselineMode: modeOf(baseline, document),
    diff: diffConfigs(baseline, document),
    warnings: integrityWarnings(document),
    refusedPath: refusedPathOf(document),
    samples: samplePayslips(document),
  };
}
