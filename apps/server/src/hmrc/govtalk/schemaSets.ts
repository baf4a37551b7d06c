/**
 * The schema and business rules of a tax year: HMRC's release that an operator has stored, or else the set
 * that ships with the system, which is the project's own reading of HMRC's rules.
 */
import { fileURLToPath } from "node:url";
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { Model } from "mongoose";
import { databaseIsReady } from "../../platform/database.ts";
import { logFor } from "../../platform/log.ts";
import { EpsSchema, FpsSchema, type RtiSchema } from "../../records/hmrc/rtiSchemas.ts";
import { SUBMISSION_ELEMENT } from "./envelope.ts";
import type { MessageKind } from "./hmrcService.ts";

const log = logFor("schemaSets");

/** A stored set is text; a shipped one stands in files that include others. */
export type SchemaSet =
  | { source: "db"; xsd: string; xslt: string }
  | { source: "bundled"; xsdFile: string; xsltFile: string };

export const SHIPPED_YEARS: readonly TaxYearLabel[] = ["25-26", "26-27", "27-28"];

export const SCHEMA_MODEL: Readonly<Record<MessageKind, Model<RtiSchema>>> = {
  FPS: FpsSchema,
  EPS: EpsSchema,
};

/** A file of `schemas/`, which lies as far from the built module as from its source. */
export function schemaFile(name: string): string {
  return fileURLToPath(new URL(`../../../schemas/${name}`, import.meta.url));
}

async function storedSet(kind: MessageKind, taxYear: TaxYearLabel): Promise<SchemaSet | null> {
  if (!databaseIsReady()) return null;
  try {
    const stored = await SCHEMA_MODEL[kind].findOne({ taxYear }, { xsd: 1, xslt: 1 }).lean();
    return stored?.xsd && stored.xslt ? { source: "db", xsd: stored.xsd, xslt: stored.xslt } : null;
  } catch (error) {
    log.error(`the stored ${kind} set of ${taxYear} was not read:`, error);
    return null;
  }
}

/** Read afresh for every check, so that a release counts as soon as it is stored. */
export async function getSchemaSet(
  kind: MessageKind,
  taxYear: TaxYearLabel,
): Promise<SchemaSet | null> {
  const stored = await storedSet(kind, taxYear);
  if (stored || !SHIPPED_YEARS.includes(taxYear)) return stored;
  const file = schemaFile(`rti/${taxYear}/${SUBMISSION_ELEMENT[kind]}`);
  return { source: "bundled", xsdFile: `${file}.xsd`, xsltFile: `${file}.xslt` };
}
