/** Storing HMRC's release of a tax year's schema and business rules, which then takes the shipped set's place. */
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { Types } from "mongoose";
import { CodedError } from "../../platform/codedError.ts";
import { retryDuplicate } from "../../platform/database.ts";
import { SUBMISSION_ELEMENT } from "./envelope.ts";
import type { MessageKind } from "./hmrcService.ts";
import { SCHEMA_MODEL } from "./schemaSets.ts";

export interface SchemaRelease {
  /** The year that the operator means; the texts themselves say which it is. */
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
/** What writes files; the rules never need it. */
const WRITES_FILES = /exsl:document|<\s*(?:a?xsl:)?document\b/iu;
const TAX_YEAR = /^\d\d-\d\d$/u;

function refusal(code: string, message: string): CodedError {
  return new CodedError(code, message, 400);
}

function isText(value: unknown, tag: RegExp): value is string {
  return typeof value === "string" && value.length >= MIN_LENGTH && tag.test(value);
}

/** The year and release that the namespace in a schema or stylesheet names. */
function deriveSchemaMeta(
  kind: MessageKind,
  text: string,
): { taxYear: TaxYearLabel; rim: string } | null {
  const namespace = new RegExp(`${SUBMISSION_ELEMENT[kind]}/(\\d\\d-(\\d\\d))/(\\d+)`, "u");
  const [, taxYear, endYear, version] = namespace.exec(text) ?? [];
  return taxYear ? { taxYear, rim: `RTI RIM 20${endYear} v${version}-0` } : null;
}

function yearOf(
  kind: MessageKind,
  { taxYear, xsd, xslt }: SchemaRelease & { xsd: string; xslt: string },
) {
  const meta = deriveSchemaMeta(kind, xsd);
  const rulesYear = deriveSchemaMeta(kind, xslt)?.taxYear;
  if (!meta || !rulesYear) {
    const element = SUBMISSION_ELEMENT[kind];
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

/** Fails with a coded refusal. `updatedBy` is the administrator, or none for a script. */
export async function upsertSchema(
  kind: MessageKind,
  release: SchemaRelease,
  updatedBy: Types.ObjectId | null = null,
): Promise<StoredRelease> {
  const { xsd, xslt } = release;
  if (!isText(xsd, SCHEMA_TAG)) throw refusal("BAD_XSD", `Not a valid ${kind} XSD`);
  if (!isText(xslt, STYLESHEET_TAG)) throw refusal("BAD_XSLT", "Not a valid Schematron XSLT");
  if (WRITES_FILES.test(xslt)) {
    const message = "XSLT uses a file-write construct (exsl:document) and is not allowed";
    throw refusal("UNSAFE_XSLT", message);
  }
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
