/**
 * Validates messages with HMRC's own schemas and business rules, which this repository may not contain. The
 * variable HMRC_RTI_FILES names the folder that holds them, with a subfolder for each tax year ("2026-27").
 */
import { readdirSync, readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import { SUBMISSION_ELEMENT } from "../src/hmrc/govtalk/envelope.ts";
import { detectTaxYear, putInPlace, writeInput } from "../src/hmrc/govtalk/gate.ts";
import { inGateFolder } from "../src/hmrc/govtalk/gateFolder.ts";
import { checkBody, checkEnvelope, checkRules } from "../src/hmrc/govtalk/gateSteps.ts";
import type { MessageKind } from "../src/hmrc/govtalk/hmrcService.ts";
import { getSchemaSet, schemaFile, type SchemaSet } from "../src/hmrc/govtalk/schemaSets.ts";
import { writePrivate } from "../src/platform/privateFolder.ts";
import { TaskLimit } from "../src/platform/limits/accountTaskLimit.ts";

const FOLDER = process.env["HMRC_RTI_FILES"] ?? "";
export const HAS_HMRC_FILES = FOLDER !== "";
export const HMRC_YEARS = ["25-26", "26-27"] as const;

/** The file's full path; undefined if HMRC's pack of the year lacks it. */
export function hmrcPath(
  taxYear: TaxYearLabel,
  name: string,
  extension: string,
): string | undefined {
  // A relative path starts at the top of the repository.
  const folder = resolve(import.meta.dirname, "../../..", FOLDER, `20${taxYear}`);
  const file = readdirSync(folder).find(
    (each) => each.startsWith(name) && each.endsWith(`.${extension}`),
  );
  return file && join(folder, file);
}

function hmrcFile(taxYear: TaxYearLabel, name: string, extension: string): string | undefined {
  const path = hmrcPath(taxYear, name, extension);
  return path && readFileSync(path, "utf8");
}

/**
 * HMRC's rules for the EPS of 2025-26 are published as a text only. They are those of 2026-27 in the earlier
 * year, without the rules on state aid (7940 to 7950).
 */
function epsRulesOf2025(): string | undefined {
  const rules = hmrcFile("26-27", SUBMISSION_ELEMENT.EPS, "xslt");
  return rules?.replaceAll("26-27", "25-26").replaceAll("2027", "2026");
}

function hmrcSet(kind: MessageKind, taxYear: TaxYearLabel): SchemaSet {
  const element = SUBMISSION_ELEMENT[kind];
  const xsd = hmrcFile(taxYear, element, "xsd");
  const xslt = hmrcFile(taxYear, element, "xslt") ?? epsRulesOf2025();
  if (!xsd || !xslt) throw new Error(`HMRC's files for the ${kind} of ${taxYear} are incomplete`);
  return { source: "db", rim: taxYear, xsd, xslt };
}

/** HMRC's schema of the envelope names the one for signatures by its web address. */
async function hmrcEnvelope(folder: string, taxYear: TaxYearLabel): Promise<string> {
  const signatures = schemaFile("xmldsig-core-schema.xsd");
  const text = hmrcFile(taxYear, "envelope", "xsd") ?? "";
  const local = text.replace(/schemaLocation="[^"]*"/u, () => `schemaLocation="${signatures}"`);
  await writePrivate(folder, "envelope.xsd", local);
  return "envelope.xsd";
}

/** Something that a schema set refuses. */
export interface Finding {
  /** A rule's number, or the name of the element that the schema refuses. */
  code: string;
  /** The element's path, or that of its employment; empty outside the employees. */
  location: string;
  message: string;
}

export type Authority = "rehearsal set" | "HMRC's files";

/** Each check runs five tools. */
const checks = new TaskLimit({ atOnce: 4, maxWaiting: Number.POSITIVE_INFINITY });

async function check(
  folder: string,
  { isHmrc, kind, xml }: { isHmrc: boolean; kind: MessageKind; xml: string },
): Promise<Finding[]> {
  const taxYear = detectTaxYear(kind, xml) ?? "";
  const set = isHmrc ? hmrcSet(kind, taxYear) : await getSchemaSet(kind, taxYear);
  if (!set) throw new Error(`no set for the ${kind} of ${taxYear}`);
  await writeInput(folder, xml);
  const { xsd, xslt, parameters } = await putInPlace(set, folder);
  const envelopeXsd = isHmrc ? await hmrcEnvelope(folder, taxYear) : undefined;
  const [envelope, body, rules] = await Promise.all([
    checkEnvelope(folder, envelopeXsd),
    checkBody(folder, xsd),
    checkRules(folder, xslt, parameters),
  ]);
  const refused = [...envelope.errors, ...body.errors].map(({ message, location = "" }) => ({
    code: /\}(\w+)'/u.exec(message)?.[1] ?? "no code",
    location,
    message,
  }));
  const broken = rules.errors.map(({ number = "no code", location = "", message }) => ({
    code: number,
    location,
    message,
  }));
  return [...refused, ...broken];
}

/** What the rehearsal set of the message's tax year, or HMRC's, refuses in it, its envelope included. */
export function findingsOf(
  authority: Authority,
  kind: MessageKind,
  xml: string,
): Promise<Finding[]> {
  const isHmrc = authority === "HMRC's files";
  return checks.run(() =>
    inGateFolder("validator", (folder) => check(folder, { isHmrc, kind, xml })),
  );
}
