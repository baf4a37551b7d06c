/**
 * A tax year's settings name the version of its FPS schema. If the schema set in force has another version, HMRC's
 * rules refuse every FPS of the year, or the FPS silently lacks the group of payrolled benefits.
 */
import type { SchemaVersions } from "@quorvex/contracts/api/admin/taxYears";
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import { deriveSchemaMeta } from "@quorvex/rules/rti/schemaNamespace";
import { config as builtIn } from "@quorvex/rules/taxYear/taxYearConfig";
import { type TaxYearDocument, TaxYearConfigs } from "../../records/admin/taxYearConfigs.ts";
import { SUBMISSION_ELEMENT } from "./envelope.ts";
import { getSchemaSet } from "./schemaSets.ts";

/** The element that only the second form of the benefits group has. */
const HAS_BENEFITS_V2 = /\sname=["']Cars["']/u;
const isV2 = ({ fpsSchemaVersion }: SchemaVersions) => fpsSchemaVersion === "v2";

function versionsOf(xsd: string): SchemaVersions | null {
  const meta = deriveSchemaMeta(SUBMISSION_ELEMENT.FPS, xsd);
  const fpsSchemaVersion = HAS_BENEFITS_V2.test(xsd) ? "v2" : "v1";
  return meta && { rtiNamespaceVersion: meta.version, fpsSchemaVersion };
}

/** What the year's schema set needs; null for a year without one. */
async function neededVersions(taxYear: TaxYearLabel): Promise<SchemaVersions | null> {
  const set = await getSchemaSet("FPS", taxYear);
  if (set?.source === "db") return versionsOf(set.xsd);
  const shipped = set && builtIn[taxYear];
  if (!shipped) return null;
  const { rtiNamespaceVersion, fpsSchemaVersion } = shipped;
  return { rtiNamespaceVersion, fpsSchemaVersion };
}

/** The versions that the year must have instead of its own; null if it may stay as it is. */
export async function versionConflict(
  year: SchemaVersions & { taxYear: TaxYearLabel },
): Promise<SchemaVersions | null> {
  const needed = await neededVersions(year.taxYear);
  const fits =
    !needed ||
    (needed.rtiNamespaceVersion === year.rtiNamespaceVersion && isV2(needed) === isV2(year));
  return fits ? null : needed;
}

/** Call after the year's schema set has changed. Returns the active document before and after, if it changed. */
export async function alignActiveYear(
  taxYear: TaxYearLabel,
): Promise<{ before: TaxYearDocument; after: TaxYearDocument } | null> {
  const before = await TaxYearConfigs.findOne({ taxYear, status: "active" }).lean();
  const versions = before && (await versionConflict(before));
  if (!versions) return null;
  const after = await TaxYearConfigs.findOneAndUpdate(
    { _id: before._id, status: "active" },
    { $set: versions },
    { returnDocument: "after" },
  ).lean();
  return after && { before, after };
}
