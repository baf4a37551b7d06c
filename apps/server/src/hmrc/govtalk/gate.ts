/**
 * The offline gate: validates an FPS or EPS against its tax year's schema and business rules before sending.
 * If it can't validate, it returns the reason, and callers keep the submission as a draft.
 */
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { MessageCheck } from "@quorvex/contracts/rtiCheck";
import { declaredTaxYear } from "@quorvex/rules/rti/schemaNamespace";
import { AccountTaskLimit } from "../../platform/limits/accountTaskLimit.ts";
import { clock } from "../../platform/clock.ts";
import { messageOf } from "../../platform/log.ts";
import { writePrivate } from "../../platform/privateFolder.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { settings } from "../../platform/settings.ts";
import { SUBMISSION_ELEMENT } from "./envelope.ts";
import { inGateFolder } from "./gateFolder.ts";
import {
  checkBody,
  checkRules,
  parserErrors,
  plainBody,
  type RulesResult,
  type XsdResult,
} from "./gateSteps.ts";
import { isLive, type MessageKind } from "./hmrcService.ts";
import { getSchemaSet, type SchemaSet } from "./schemaSets.ts";

interface Findings {
  wellFormed: boolean;
  valid: boolean;
  xsd: XsdResult;
  schematron: RulesResult;
}

export type GateResult =
  | { skipped: true; reason: string; taxYear?: TaxYearLabel }
  | ({ skipped: false; taxYear: TaxYearLabel; source: SchemaSet["source"] } & Findings);

/** Shorter text can't be a message. */
export const MIN_LENGTH = 20;
/** Each check keeps up to two processor cores busy. */
const checks = new AccountTaskLimit({ atOnce: 3, maxWaiting: 200 });
/** The limit per kind of error: they are stored on the run, whose record has a size limit. */
const MAX_STORED_ERRORS = 500;

/** They could copy a file of the server into what the tools print. In UTF-16 a NUL would separate their letters. */
export const ENTITIES = /<!(?:DOCTYPE|ENTITY)|\0/iu;
/** The message is written as UTF-8. Under another declared encoding the tools would read other markup in it. */
const DECLARED_ENCODING = /^(\uFEFF?<\?xml[^>]*?)encoding\s*=\s*(?:"[^"]*"|'[^']*')/u;
const CREDENTIALS = /(<(?:[\w.-]+:)?(?:SenderID|Value)(?:\s[^>]*)?>)[^<]*/gu;

/** The tax year that the message's own namespace names. */
export function detectTaxYear(kind: MessageKind, xml: unknown): TaxYearLabel | undefined {
  return typeof xml === "string" ? declaredTaxYear(SUBMISSION_ELEMENT[kind], xml) : undefined;
}

function malformed(xsd: XsdResult): Findings {
  return {
    wellFormed: false,
    valid: false,
    xsd,
    schematron: { ran: false, valid: false, errors: [] },
  };
}

function rulesNotApplicable(): Promise<RulesResult> {
  const errors = [{ message: "Business rules need the full GovTalkMessage envelope." }];
  return Promise.resolve({ ran: false, applicable: false, valid: false, errors });
}

/** The day on which HMRC's date rules judge; "" leaves them the system date. */
function rehearsedDay(): string {
  const { NODE_ENV, HMRC_GATE_TODAY, QUORVEX_TODAY } = settings();
  const isRehearsal = NODE_ENV !== "production" && /^\d{4}-\d\d-\d\d$/u.test(HMRC_GATE_TODAY);
  return isRehearsal ? HMRC_GATE_TODAY : QUORVEX_TODAY;
}

/** HMRC's stylesheet reads the system date, which this replaces. */
function onRehearsedDay(xslt: string): string {
  const day = rehearsedDay();
  if (day === "") return xslt;
  return xslt
    .replace(/date:date\(\s*\)/gu, `'${day}'`)
    .replace(/date:year\(\s*\)/gu, day.slice(0, 4));
}

interface SetInPlace {
  xsd: string;
  xslt: string;
  parameters: Readonly<Record<string, string>>;
}

export async function putInPlace(set: SchemaSet, folder: string): Promise<SetInPlace> {
  if (set.source === "bundled") {
    return {
      xsd: set.xsdFile,
      xslt: set.xsltFile,
      parameters: { today: rehearsedDay() || clock.today() },
    };
  }
  await writePrivate(folder, "schema.xsd", set.xsd);
  await writePrivate(folder, "schema.xslt", onRehearsedDay(set.xslt));
  return { xsd: "schema.xsd", xslt: "schema.xslt", parameters: {} };
}

/** Writes the message without its Gateway credentials, which only HMRC may receive. */
export async function writeInput(folder: string, xml: string): Promise<void> {
  const written = xml.replace(DECLARED_ENCODING, "$1").replace(CREDENTIALS, "$1placeholder");
  await writePrivate(folder, "input.xml", written);
}

async function check(folder: string, xml: string, set: SchemaSet): Promise<Findings> {
  await writeInput(folder, xml);
  const { xsd: schema, xslt, parameters } = await putInPlace(set, folder);
  // The two steps write different files, so they can run side by side.
  const [xsd, schematron] = await Promise.all([
    checkBody(folder, schema, { plain: plainBody(xml) }),
    xml.includes("GovTalkMessage") ? checkRules(folder, xslt, parameters) : rulesNotApplicable(),
  ]);
  // In a malformed message at least one step fails: the rules parse all of it, the schema perhaps only its body.
  const errors = xsd.ran && schematron.ran ? null : await parserErrors(folder);
  if (errors) return malformed({ ran: false, valid: false, errors });
  return { wellFormed: true, valid: xsd.valid && schematron.valid, xsd, schematron };
}

/** Never throws. `givenYear` overrides the year in the message. The check takes a turn of `account`. */
export async function validateMessage(
  kind: MessageKind,
  xml: unknown,
  givenYear?: TaxYearLabel,
  account: AnyId = "",
): Promise<GateResult> {
  const taxYear = givenYear ?? detectTaxYear(kind, xml);
  if (!taxYear) {
    return { skipped: true, reason: `tax year not detectable from ${kind} namespace` };
  }
  const skipped = (reason: string) => ({ skipped: true, reason, taxYear }) as const;
  if (typeof xml !== "string" || xml.trim().length < MIN_LENGTH) return skipped(`empty ${kind}`);

  const set = await getSchemaSet(kind, taxYear);
  if (!set) return skipped(`no schema set for ${taxYear}`);
  if (set.source === "bundled" && isLive()) {
    return skipped(`no schema set for ${taxYear}: live mode needs HMRC's own release`);
  }
  const { source } = set;
  if (ENTITIES.test(xml)) {
    const message = "DOCTYPE / <!ENTITY> not allowed (XXE).";
    const findings = malformed({ ran: false, valid: false, errors: [{ message }] });
    return { skipped: false, taxYear, source, ...findings };
  }
  try {
    const findings = await checks.run(account, () =>
      inGateFolder(kind, (folder) => check(folder, xml, set)),
    );
    return { skipped: false, taxYear, source, ...findings };
  } catch (error) {
    return skipped(`validator error: ${messageOf(error)}`);
  }
}

export function validateFps(
  xml: unknown,
  taxYear?: TaxYearLabel,
  account?: AnyId,
): Promise<GateResult> {
  return validateMessage("FPS", xml, taxYear, account);
}

export function validateEps(
  xml: unknown,
  taxYear?: TaxYearLabel,
  account?: AnyId,
): Promise<GateResult> {
  return validateMessage("EPS", xml, taxYear, account);
}

/** The form of the result that is stored on a run or an EPS. */
export function summarize(result: GateResult | null | undefined): MessageCheck {
  if (!result) return { validated: false, reason: "no result" };
  if (result.skipped) return { validated: false, reason: result.reason };
  const { taxYear, valid, wellFormed, xsd, schematron } = result;
  return {
    validated: true,
    taxYear,
    valid,
    wellFormed,
    xsdErrors: xsd.errors.slice(0, MAX_STORED_ERRORS),
    schematronErrors: schematron.errors.slice(0, MAX_STORED_ERRORS),
  };
}
