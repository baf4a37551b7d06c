/** The steps of a check: each runs the tools over the files in its folder. */
import type { RuleError, XsdError } from "@quorvex/contracts/rtiCheck";
import { messageOf } from "../../platform/log.ts";
import { writePrivate } from "../../platform/privateFolder.ts";
import { placesByLine, withLines } from "./bodyLines.ts";
import { schemaFile } from "./schemaSets.ts";
import { parseSchematronErrors, parseXmllintErrors } from "./toolReports.ts";
import { ToolRefusal, xmllint, xsltproc } from "./xmlTools.ts";

export interface XsdResult {
  /** True if the schema validation ran on a body. */
  ran: boolean;
  valid: boolean;
  errors: XsdError[];
}

export interface RulesResult {
  ran: boolean;
  /** The rules start at the envelope, so they don't apply to a bare body. */
  applicable?: boolean;
  valid: boolean;
  errors: RuleError[];
}

/** xmllint's exit code for a document that the schema refuses; others mean that the schema itself is broken. */
const REFUSED_BY_SCHEMA = 3;

/** The parser's errors for a malformed message; null for a well-formed one. */
export async function parserErrors(folder: string): Promise<XsdError[] | null> {
  try {
    await xmllint(folder, "input.xml");
    return null;
  } catch (error) {
    if (error instanceof ToolRefusal) return parseXmllintErrors(error.stderr);
    throw error;
  }
}

async function schemaErrors(folder: string, xsd: string, body: string): Promise<XsdError[]> {
  try {
    await xmllint(folder, "body.xml", xsd);
    return [];
  } catch (error) {
    if (!(error instanceof ToolRefusal && error.exitCode === REFUSED_BY_SCHEMA)) throw error;
    const places = placesByLine(body);
    return parseXmllintErrors(error.stderr).map((found) => {
      const location = places[(found.line ?? 0) - 1];
      return location === undefined ? found : { ...found, location };
    });
  }
}

const [BODY_START, BODY_END] = ["<IRenvelope", "</IRenvelope>"];

/**
 * The body of a message as our own writer makes it: it declares its namespace itself, so it can be cut out as
 * text. Null for any other message, from which a tool has to extract it.
 */
export function plainBody(message: string): string | null {
  const start = message.indexOf(`${BODY_START} xmlns="`);
  const end = message.indexOf(BODY_END, start) + BODY_END.length;
  const isPlain =
    start >= 0 &&
    end > start &&
    message.indexOf(BODY_START) === message.lastIndexOf(BODY_START) &&
    !message.includes(BODY_END, end) &&
    !message.includes("<!") &&
    !message.includes("xmlns:");
  return isPlain ? message.slice(start, end) : null;
}

interface BodyOptions {
  noBodyNote?: string;
  /** From `plainBody`. */
  plain?: string | null;
}

export async function checkBody(
  folder: string,
  xsd: string,
  { noBodyNote = "No <IRenvelope> body found.", plain }: BodyOptions = {},
): Promise<XsdResult> {
  try {
    const extract = () => xsltproc(folder, schemaFile("extract-irenv.xsl"), "input.xml");
    const body = withLines(plain ?? (await extract()));
    if (!body.includes("IRenvelope")) {
      return { ran: false, valid: false, errors: [{ message: noBodyNote }] };
    }
    await writePrivate(folder, "body.xml", body);
    const errors = await schemaErrors(folder, xsd, body);
    return { ran: true, valid: errors.length === 0, errors };
  } catch (error) {
    const message = `XSD step failed: ${messageOf(error)}`;
    return { ran: false, valid: false, errors: [{ message }] };
  }
}

/** The whole message against the GovTalk envelope schema, which accepts any body. */
export async function checkEnvelope(
  folder: string,
  xsd = schemaFile("envelope-v2-0-HMRC.xsd"),
): Promise<XsdResult> {
  try {
    await xmllint(folder, "input.xml", xsd);
    return { ran: true, valid: true, errors: [] };
  } catch (error) {
    const errors =
      error instanceof ToolRefusal
        ? parseXmllintErrors(error.stderr)
        : [{ message: `Envelope step failed: ${messageOf(error)}` }];
    return { ran: true, valid: false, errors };
  }
}

/** What the rules write when none is broken. Anything else is read by a tool. */
const EMPTY_RESPONSE = /^(?:<\?xml[^>]*\?>)?\s*<ErrorResponse(?:\s[^<>]*)?\/>\s*$/u;

export async function checkRules(
  folder: string,
  xslt: string,
  parameters: Readonly<Record<string, string>>,
): Promise<RulesResult> {
  try {
    const response = await xsltproc(folder, xslt, "input.xml", parameters);
    if (EMPTY_RESPONSE.test(response)) {
      return { ran: true, applicable: true, valid: true, errors: [] };
    }
    await writePrivate(folder, "err.xml", response);
    const report = await xsltproc(folder, schemaFile("errresp-to-text.xsl"), "err.xml");
    const errors = parseSchematronErrors(report);
    return { ran: true, applicable: true, valid: errors.length === 0, errors };
  } catch (error) {
    const message = `Schematron step failed: ${messageOf(error)}`;
    return { ran: false, applicable: true, valid: false, errors: [{ message }] };
  }
}
