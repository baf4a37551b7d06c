/**
 * Parses responses of HMRC's transaction engine. Lenient: a truncated or malformed response may still show
 * whether HMRC has the submission.
 */
import type { HmrcError } from "@quorvex/contracts/payRun";
import { SaxesParser, type SaxesTagPlain } from "saxes";

export interface GovTalkAnswer {
  /** In lower case: "acknowledgement", "response", "error" and so on. */
  qualifier: string | null;
  correlationId: string | null;
  /** The poll URL, and the poll interval in seconds. */
  pollUrl: string | null;
  pollInterval: number | null;
  errors: HmrcError[];
  /** The first error in words, for logs. */
  errorText: string | null;
}

/** What HMRC's answer itself has. */
type ErrorField = Exclude<keyof HmrcError, "employeeName" | "employeeId">;

const ERROR_FIELDS: Readonly<Record<string, ErrorField>> = {
  RaisedBy: "raisedBy",
  Number: "number",
  Type: "type",
  Text: "text",
  Location: "location",
};
const NO_ERROR: HmrcError = {
  raisedBy: null,
  number: null,
  type: null,
  text: null,
  location: null,
};

/** Strips the namespace prefix. */
function localName(name: string): string {
  return name.slice(name.lastIndexOf(":") + 1);
}

function intervalOf({ attributes }: SaxesTagPlain): number | null {
  const [, value = ""] =
    Object.entries(attributes).find(([name]) => name.toLowerCase() === "pollinterval") ?? [];
  return /^\d+$/u.test(value) ? Number(value) : null;
}

export function readAnswer(xml: string): GovTalkAnswer {
  /** The first text of each element outside the errors. An element that is still open has no text yet. */
  const texts = new Map<string, string | null>();
  const errors: HmrcError[] = [];
  const open: { name: string; text: string }[] = [];
  let error: HmrcError | null = null;
  let pollInterval: number | null = null;

  const parser = new SaxesParser();
  parser.on("error", () => {});
  parser.on("opentag", (tag) => {
    const name = localName(tag.name);
    open.push({ name, text: "" });
    if (name === "Error") error = { ...NO_ERROR };
    if (name === "ResponseEndPoint" && !texts.has(name)) pollInterval = intervalOf(tag);
  });
  const addText = (text: string): void => {
    const element = open.at(-1);
    if (element) element.text += text;
  };
  parser.on("text", addText);
  parser.on("cdata", addText);
  parser.on("closetag", () => {
    const { name = "", text = "" } = open.pop() ?? {};
    const value = text.trim() || null;
    const field = ERROR_FIELDS[name];
    if (error && name === "Error") {
      errors.push(error);
      error = null;
    } else if (error && field) {
      error[field] ??= value;
    } else if (!texts.has(name)) {
      texts.set(name, value);
    }
  });
  parser.write(xml).close();

  const textOf = (name: string): string | null => texts.get(name) ?? null;
  return {
    qualifier: textOf("Qualifier")?.toLowerCase() ?? null,
    correlationId: textOf("CorrelationID"),
    pollUrl: textOf("ResponseEndPoint"),
    pollInterval,
    errors,
    errorText: errors.length > 0 ? (errors[0]?.text ?? null) : textOf("ErrorText"),
  };
}

const LONGEST_LOGGED = 500;

/** Prepares a response for the log, masking any password that it echoes. */
export function _maskXml(xml: unknown): string {
  if (typeof xml !== "string") return "";
  return xml
    .replace(/(<(?:[\w.-]+:)?Value(?:\s[^<>]*)?>).*?(?=<\/(?:[\w.-]+:)?Value|$)/gsu, "$1****")
    .slice(0, LONGEST_LOGGED)
    .replace(/\s+/gu, " ");
}
