/**
 * Checks one FPS or EPS for an operator, with the steps of the pay run's gate and the envelope schema.
 * Unlike the gate it uses a shipped set in every mode, and it refuses work instead of queueing it.
 */
import { TAX_YEAR_LABEL } from "@quorvex/contracts/api/admin/taxYears";
import type { ValidationResult } from "@quorvex/contracts/api/admin/validator";
import type { XsdError } from "@quorvex/contracts/rtiCheck";
import {
  detectTaxYear,
  ENTITIES,
  MIN_LENGTH,
  putInPlace,
  writeInput,
} from "../../hmrc/govtalk/gate.ts";
import { inGateFolder } from "../../hmrc/govtalk/gateFolder.ts";
import {
  checkBody,
  checkEnvelope,
  checkRules,
  parserErrors,
  plainBody,
} from "../../hmrc/govtalk/gateSteps.ts";
import type { MessageKind } from "../../hmrc/govtalk/hmrcService.ts";
import { getSchemaSet, type SchemaSet } from "../../hmrc/govtalk/schemaSets.ts";
import { ApiError } from "../pipeline/ApiError.ts";

type Checks = Pick<ValidationResult, "wellFormed" | "envelope" | "xsd" | "schematron">;

const DOCTYPE_NOTE =
  "DOCTYPE / <!ENTITY> declarations are not allowed (XXE protection). Remove them from the XML.";
const NO_ENVELOPE_NOTE =
  "Business rules need the full <GovTalkMessage> envelope. A bare <IRenvelope> cannot be rule-checked — paste the complete submission.";
const BUSY = "Validator is busy (too many concurrent validations). Retry in a moment.";

/** FPS and EPS together. Each validation keeps a processor core busy. */
const MAX_INFLIGHT = 3;
let inFlight = 0;

const skipped = (errors: XsdError[] = []) => ({ ran: false, valid: false, errors });
const notApplicable = (errors?: XsdError[]) => ({ ...skipped(errors), applicable: false });

function malformed(errors: XsdError[]): Checks {
  return {
    wellFormed: false,
    envelope: notApplicable(),
    xsd: skipped(errors),
    schematron: skipped(),
  };
}

async function runChecks(
  kind: MessageKind,
  xml: string,
  set: SchemaSet,
  folder: string,
): Promise<Checks> {
  await writeInput(folder, xml);
  const files = await putInPlace(set, folder);
  const noBodyNote = `No <IRenvelope> body found to validate against the ${kind} schema.`;
  const hasEnvelope = xml.includes("GovTalkMessage");
  // The steps write different files and never throw, so they can run side by side.
  const [xsd, envelope, schematron] = await Promise.all([
    checkBody(folder, files.xsd, { noBodyNote, plain: plainBody(xml) }),
    hasEnvelope ? checkEnvelope(folder) : null,
    hasEnvelope ? checkRules(folder, files.xslt, files.parameters) : null,
  ]);
  // The rules parse the whole message, so they can't run on a malformed one.
  const errors = xsd.ran && schematron?.ran ? null : await parserErrors(folder);
  if (errors) return malformed(errors);
  return {
    wellFormed: true,
    envelope: envelope ? { ...envelope, applicable: true } : notApplicable(),
    xsd,
    schematron: schematron ?? notApplicable([{ message: NO_ENVELOPE_NOTE }]),
  };
}

async function check(kind: MessageKind, xml: string, set: SchemaSet): Promise<Checks> {
  if (ENTITIES.test(xml)) return malformed([{ message: DOCTYPE_NOTE }]);
  if (inFlight >= MAX_INFLIGHT) throw ApiError.tooManyRequests(BUSY, "VALIDATOR_BUSY");
  inFlight += 1;
  try {
    return await inGateFolder("validator", (folder) => runChecks(kind, xml, set, folder));
  } finally {
    inFlight -= 1;
  }
}

/** Whatever is wrong with the submission is a finding in the result; only a bad request is refused. */
export async function validateSubmission(
  kind: MessageKind,
  xml: unknown,
  taxYear: unknown,
): Promise<ValidationResult> {
  if (typeof taxYear !== "string" || !TAX_YEAR_LABEL.test(taxYear)) {
    throw ApiError.badRequest('taxYear must be "YY-YY"', "BAD_YEAR");
  }
  if (typeof xml !== "string" || xml.trim().length < MIN_LENGTH) {
    throw ApiError.badRequest(`Provide ${kind} XML`, "NO_XML");
  }
  const set = await getSchemaSet(kind, taxYear);
  if (!set) throw ApiError.badRequest(`No schema for tax year: ${taxYear}`, "BAD_YEAR");

  const detectedTaxYear = detectTaxYear(kind, xml) ?? null;
  const yearMismatch = detectedTaxYear !== null && detectedTaxYear !== taxYear;
  const checks = await check(kind, xml, set);
  const valid =
    !yearMismatch && checks.envelope.valid && checks.xsd.valid && checks.schematron.valid;
  return {
    taxYear,
    rim: set.rim,
    source: set.source,
    detectedTaxYear,
    yearMismatch,
    valid,
    ...checks,
  };
}
