/** Stores HMRC's release of a tax year's schema and business rules, which then overrides the bundled set. */
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import { SUPPORTED_TAX_YEARS, startYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { deriveSchemaMeta } from "@quorvex/rules/rti/schemaNamespace";
import type { Types } from "mongoose";
import { CodedError } from "../../platform/codedError.ts";
import { retryDuplicate } from "../../platform/database/connection.ts";
import { writePrivate } from "../../platform/privateFolder.ts";
import type { TaxYearDocument } from "../../records/admin/taxYearConfigs.ts";
import { epsNamespace } from "../eps/epsXml.ts";
import { SUBMISSION_ELEMENT } from "./envelope.ts";
import { inGateFolder } from "./gateFolder.ts";
import type { MessageKind } from "./hmrcService.ts";
import { SCHEMA_MODEL, SHIPPED_VERSIONS } from "./schemaSets.ts";
import { schemaReadsFiles, stylesheetReadsFiles } from "./uploadedReads.ts";
import { ToolRefusal, xmllint, xsltproc } from "./xmlTools.ts";
import { alignActiveYear } from "./yearVersions.ts";

export interface SchemaRelease {
  /** The year that the operator expects. The actual year is read from the uploaded files. */
  taxYear?: unknown;
  /** HMRC's name of the release; by default made from the schema's namespace. */
  rim?: unknown;
  xsd: unknown;
  xslt: unknown;
}

export interface StoredRelease {
  taxYear: TaxYearLabel;
  rim: string;
  source: "db";
  updatedAt: Date;
}

/** The active document of the tax year, if its schema versions had to follow the schema. */
export type AlignedYear = { before: TaxYearDocument; after: TaxYearDocument } | null;

const MIN_LENGTH = 200;
const SCHEMA_TAG = /<\w*:?schema[\s>]/iu;
const STYLESHEET_TAG = /<\w*:?(?:stylesheet|transform)[\s>]/iu;
/** XSLT instructions that write files. The rules never need them. */
const WRITES_FILES = /exsl:document|<\s*(?:a?xsl:)?document\b/iu;
/**
 * An entity can copy a local file, such as `.env`, into what the tools print, and a default attribute can add
 * what the checks here look for.
 */
const HAS_DOCTYPE = /<!(?:DOCTYPE|ENTITY)/iu;
const ENCODING = /^\uFEFF?<\?xml[^>]*\sencoding\s*=\s*["']([^"']*)/u;
/** The checks here read the text as it stands; under UTF-7, say, the tools would read other markup in it. */
const PLAIN_ENCODING = /^(?:utf-8|us-ascii|iso-8859-\d+|windows-125\d)$/iu;
const TAX_YEAR = /^\d\d-\d\d$/u;

function refusal(code: string, message: string): CodedError {
  return new CodedError(code, message, 400);
}

function isText(value: unknown, tag: RegExp): value is string {
  return typeof value === "string" && value.length >= MIN_LENGTH && tag.test(value);
}

function yearOf(
  kind: MessageKind,
  { taxYear, xsd, xslt }: SchemaRelease & { xsd: string; xslt: string },
) {
  const element = SUBMISSION_ELEMENT[kind];
  const meta = deriveSchemaMeta(element, xsd);
  const rules = deriveSchemaMeta(element, xslt);
  if (!meta || !rules) {
    throw refusal("NO_YEAR", `Could not read the ${element} namespace year from the XSD/XSLT`);
  }
  if (meta.taxYear !== rules.taxYear) {
    const message = `XSD year (${meta.taxYear}) and XSLT year (${rules.taxYear}) do not match`;
    throw refusal("YEAR_MISMATCH", message);
  }
  // Rules for another namespace find nothing to check, so every message would pass them.
  if (meta.version !== rules.version) {
    const message = `XSD version (${meta.version}) and XSLT version (${rules.version}) do not match`;
    throw refusal("VERSION_MISMATCH", message);
  }
  if (typeof taxYear === "string" && TAX_YEAR.test(taxYear) && taxYear !== meta.taxYear) {
    const message = `Selected year ${taxYear} does not match the schema year ${meta.taxYear}`;
    throw refusal("YEAR_MISMATCH", message);
  }
  return meta;
}

/** The texts are handed to command-line tools that can read any file of the server. */
function refuseUnsafe(xsd: string, xslt: string): void {
  if (WRITES_FILES.test(xslt)) {
    const message = "XSLT uses a file-write construct (exsl:document) and is not allowed";
    throw refusal("UNSAFE_XSLT", message);
  }
  for (const [code, name, text] of [
    ["BAD_XSD", "XSD", xsd],
    ["UNSAFE_XSLT", "XSLT", xslt],
  ] as const) {
    if (HAS_DOCTYPE.test(text)) {
      throw refusal(code, `${name} has a DOCTYPE or declares an entity and is not allowed`);
    }
    const encoding = ENCODING.exec(text)?.[1] ?? "utf-8";
    if (!PLAIN_ENCODING.test(encoding)) {
      throw refusal(code, `${name} declares the encoding ${encoding}. Save it as UTF-8`);
    }
  }
  if (readsFiles("BAD_XSD", "XSD", () => schemaReadsFiles(xsd))) {
    const message = "XSD loads other files (include, import or redefine) and is not allowed";
    throw refusal("BAD_XSD", message);
  }
  if (readsFiles("BAD_XSLT", "XSLT", () => stylesheetReadsFiles(xslt))) {
    const message = "XSLT reads other files (document, include or import) and is not allowed";
    throw refusal("UNSAFE_XSLT", message);
  }
}

function readsFiles(code: string, name: string, look: () => boolean): boolean {
  try {
    return look();
  } catch {
    throw refusal(code, `The ${name} is not well-formed XML. Was the file cut off?`);
  }
}

/** xmllint's exit codes when it could use the schema, whatever it said of the document. */
const SCHEMA_WORKS = new Set([3, 4]);
const ANY_DOCUMENT = "<any/>";

/**
 * A schema or rules that the tools can't compile would make every message of the year a draft. What the tools
 * say isn't passed on: it can quote the file. A tool that doesn't run throws a plain error.
 */
async function refuseBroken(kind: MessageKind, xsd: string, xslt: string): Promise<void> {
  await inGateFolder(kind, async (folder) => {
    await writePrivate(folder, "schema.xsd", xsd);
    await writePrivate(folder, "schema.xslt", xslt);
    await writePrivate(folder, "any.xml", ANY_DOCUMENT);
    await xmllint(folder, "any.xml", "schema.xsd").catch((error: unknown) => {
      if (!(error instanceof ToolRefusal)) throw error;
      if (SCHEMA_WORKS.has(error.exitCode)) return;
      throw refusal("BAD_XSD", "The XSD is not a working schema. Was the file cut off or changed?");
    });
    await xsltproc(folder, "schema.xslt", "any.xml").catch((error: unknown) => {
      if (!(error instanceof ToolRefusal)) throw error;
      throw refusal("BAD_XSLT", "The XSLT doesn't run. Was the file cut off or changed?");
    });
  });
}

/** The version of the EPS is built in, so a schema of another one would refuse every EPS of the year. */
function refuseOtherEps(taxYear: TaxYearLabel, version: number): void {
  if (!SUPPORTED_TAX_YEARS.includes(startYearOf(taxYear))) return;
  if (epsNamespace(taxYear).endsWith(`/${version}`)) return;
  const message = `This release of Quorvex writes the EPS of ${taxYear} for another version of the schema. Update Quorvex first`;
  throw refusal("VERSION_MISMATCH", message);
}

/** What a year still lacks in live mode, where only stored releases count. */
export async function missingRelease(taxYear: TaxYearLabel): Promise<MessageKind | null> {
  const kinds = ["FPS", "EPS"] as const;
  const stored = await Promise.all(kinds.map((kind) => SCHEMA_MODEL[kind].exists({ taxYear })));
  return kinds.find((_kind, index) => !stored[index]) ?? null;
}

/** Throws a `CodedError` on refusal. `updatedBy` is the administrator, or null for a script. */
export async function upsertSchema(
  kind: MessageKind,
  release: SchemaRelease,
  updatedBy: Types.ObjectId | null = null,
): Promise<StoredRelease & { alignedYear: AlignedYear }> {
  const { xsd, xslt } = release;
  if (!isText(xsd, SCHEMA_TAG)) throw refusal("BAD_XSD", `Not a valid ${kind} XSD`);
  if (!isText(xslt, STYLESHEET_TAG)) throw refusal("BAD_XSLT", "Not a valid Schematron XSLT");
  refuseUnsafe(xsd, xslt);
  const meta = yearOf(kind, { ...release, xsd, xslt });
  const { taxYear } = meta;
  if (kind === "EPS") refuseOtherEps(taxYear, meta.version);
  await refuseBroken(kind, xsd, xslt);
  const rim = (typeof release.rim === "string" && release.rim.trim()) || meta.rim;
  const stored = await retryDuplicate(() =>
    SCHEMA_MODEL[kind]
      .findOneAndUpdate(
        { taxYear },
        { $set: { rim, xsd, xslt, updatedBy } },
        { upsert: true, returnDocument: "after", projection: { updatedAt: 1 } },
      )
      .lean()
      .orFail(),
  );
  const alignedYear = kind === "FPS" ? await alignActiveYear(taxYear) : null;
  return { taxYear, rim, source: "db", updatedAt: stored.updatedAt, alignedYear };
}

/** The year then falls back to its bundled set, if there is one. */
export async function deleteSchema(kind: MessageKind, taxYear: TaxYearLabel) {
  const { deletedCount } = await SCHEMA_MODEL[kind].deleteOne({ taxYear });
  const bundledFallback = SHIPPED_VERSIONS.some((shipped) => shipped.taxYear === taxYear);
  const alignedYear = kind === "FPS" ? await alignActiveYear(taxYear) : null;
  return { deleted: deletedCount > 0, taxYear, bundledFallback, alignedYear };
}
