/**
 * The schema and business rules of a tax year: HMRC's release if an operator has stored one, otherwise the
 * bundled set, which is this project's own reading of HMRC's rules.
 */
import { fileURLToPath } from "node:url";
import type { SchemaVersion } from "@quorvex/contracts/api/admin/validator";
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { SupportedYear } from "@quorvex/rules/calendar/taxCalendar";
import type { Model } from "mongoose";
import { databaseIsReady } from "../../platform/database/connection.ts";
import { logFor, logged } from "../../platform/log.ts";
import { pick } from "../../platform/database/pick.ts";
import { EpsSchema, FpsSchema, type RtiSchema } from "../../records/hmrc/rtiSchemas.ts";
import { SUBMISSION_ELEMENT } from "./envelope.ts";
import type { MessageKind } from "./hmrcService.ts";

const log = logFor("schemaSets");

/** A stored set holds the text; a bundled set is in files that include other files. */
export type SchemaSet =
  | { source: "db"; rim: string; xsd: string; xslt: string }
  | { source: "bundled"; rim: string; xsdFile: string; xsltFile: string };

const SHIPPED = {
  "25-26": { rim: "RTI RIM 2026 v1-0" },
  "26-27": { rim: "RTI RIM 2027 v1-0", current: true },
  "27-28": { rim: "RTI RIM 2028 v2-0" },
} satisfies Record<SupportedYear, Pick<SchemaVersion, "rim" | "current">>;

export const SHIPPED_VERSIONS: readonly SchemaVersion[] = Object.entries(SHIPPED).map(
  ([taxYear, version]) => ({ taxYear, ...version, source: "bundled" }),
);

export const SCHEMA_MODEL: Readonly<Record<MessageKind, Model<RtiSchema>>> = {
  FPS: FpsSchema,
  EPS: EpsSchema,
};

/** A file in `schemas/`. The relative path is the same from the source and from the built module. */
export function schemaFile(name: string): string {
  return fileURLToPath(new URL(`../../../schemas/${name}`, import.meta.url));
}

async function storedSet(kind: MessageKind, taxYear: TaxYearLabel): Promise<SchemaSet | null> {
  if (!databaseIsReady()) return null;
  try {
    const stored = await pick(SCHEMA_MODEL[kind], ["rim", "xsd", "xslt"]).findOne({ taxYear });
    if (!stored?.xsd || !stored.xslt) return null;
    return { source: "db", rim: stored.rim || taxYear, xsd: stored.xsd, xslt: stored.xslt };
  } catch (error) {
    log.error(`the stored ${kind} set of ${taxYear} was not read:`, error);
    return null;
  }
}

/** Not cached, so that a schema release applies as soon as it is stored. */
export async function getSchemaSet(
  kind: MessageKind,
  taxYear: TaxYearLabel,
): Promise<SchemaSet | null> {
  const stored = await storedSet(kind, taxYear);
  const shipped = SHIPPED_VERSIONS.find((version) => version.taxYear === taxYear);
  if (stored || !shipped) return stored;
  const file = schemaFile(`rti/${taxYear}/${SUBMISSION_ELEMENT[kind]}`);
  return { source: "bundled", rim: shipped.rim, xsdFile: `${file}.xsd`, xsltFile: `${file}.xslt` };
}

/** Every year that has a set, oldest first. Without the database, only the shipped ones. */
export async function listVersions(kind: MessageKind): Promise<SchemaVersion[]> {
  const isFilled = { $exists: true, $ne: "" };
  const stored = await pick(SCHEMA_MODEL[kind], ["taxYear", "rim", "updatedAt"])
    .find({ xsd: isFilled, xslt: isFilled })
    .catch(logged("schema sets", "stored versions not read:", []));
  const versions = new Map(SHIPPED_VERSIONS.map((version) => [version.taxYear, version]));
  for (const { taxYear, rim, updatedAt } of stored) {
    versions.set(taxYear, {
      ...versions.get(taxYear),
      taxYear,
      rim: rim || taxYear,
      source: "db",
      updatedAt: updatedAt.toISOString(),
    });
  }
  return [...versions.values()].toSorted((a, b) => a.taxYear.localeCompare(b.taxYear));
}
