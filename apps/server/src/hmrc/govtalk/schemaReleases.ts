/** Stores HMRC's release of a tax year's schema and business rules, which then overrides the bundled set. */
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import { deriveSchemaMeta } from "@quorvex/rules/rti/schemaNamespace";
import type { Types } from "mongoose";
import { CodedError } from "../../platform/codedError.ts";
import { retryDuplicate } from "../../platform/database.ts";
import { SUBMISSION_ELEMENT } from "./envelope.ts";
import type { MessageKind } from "./hmrcService.ts";
import { SCHEMA_MODEL, SHIPPED_VERSIONS } from "./schemaSets.ts";
import { readsFiles } from "./stylesheetReads.ts";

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

const MIN_LENGTH = 200;
const SCHEMA_TAG = /<\w*:?schema[\s>]/iu;
const STYLESHEET_TAG = /<\w*:?(?:stylesheet|transform)[\s>]/iu;
/** XSLT instructions that write files. The rules never need them. */
const WRITES_FILES = /exsl:document|<\s*(?:a?xsl:)?document\b/iu;
/** An entity can copy a local file, such as `.env`, into what the tools print. */
const DECLARES_ENTITY = /<!ENTITY/iu;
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
  const rulesYear = deriveSchemaMeta(element, xslt)?.taxYear;
  if (!meta || !rulesYear) {
    throw refusal("NO_YEAR", `Could not read the ${element} namespace year from the XSD/XSLT`);
  }
  if (meta.taxYear !== rulesYear) {
    const message = `XSD year (${meta.taxYear}) and XSLT year (${rulesYear}) do not match`;
    throw refusal("YEAR_MISMATCH", message);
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
    if (DECLARES_ENTITY.test(text)) {
      throw refusal(code, `${name} declares an entity (<!ENTITY>) and is not allowed`);
    }
    const encoding = ENCODING.exec(text)?.[1] ?? "utf-8";
    if (!PLAIN_ENCODING.test(encoding)) {
      throw refusal(code, `${name} declares the encoding ${encoding}. Save it as UTF-8`);
    }
  }
  let reads: boolean;
  try {
    reads = readsFiles(xslt);
  } catch {
    throw refusal("BAD_XSLT", "Not a valid Schematron XSLT");
  }
  if (reads) {
    const message = "XSLT reads other files (document, include or import) and is not allowed";
    throw refusal("UNSAFE_XSLT", message);
  }
}

/** Throws a `CodedError` on refusal. `updatedBy` is the administrator, or null for a script. */
export async function upsertSchema(
  kind: MessageKind,
  release: SchemaRelease,
  updatedBy: Types.ObjectId | null = null,
): Promise<StoredRelease> {
  const { xsd, xslt } = release;
  if (!isText(xsd, SCHEMA_TAG)) throw refusal("BAD_XSD", `Not a valid ${kind} XSD`);
  if (!isText(xslt, STYLESHEET_TAG)) throw refusal("BAD_XSLT", "Not a valid Schematron XSLT");
  refuseUnsafe(xsd, xslt);
  const meta = yearOf(kind, { ...release, xsd, xslt });
  const { taxYear } = meta;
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
  return { taxYear, rim, source: "db", updatedAt: stored.updatedAt };
}

/** The year then falls back to its bundled set, if there is one. */
export async function deleteSchema(kind: MessageKind, taxYear: TaxYearLabel) {
  const { deletedCount } = await SCHEMA_MODEL[kind].deleteOne({ taxYear });
  const bundledFallback = SHIPPED_VERSIONS.some((shipped) => shipped.taxYear === taxYear);
  return { deleted: deletedCount > 0, taxYear, bundledFallback };
}
