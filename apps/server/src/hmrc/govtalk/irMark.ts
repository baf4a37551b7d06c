/** The IRmark: the checksum by which HMRC tells that a message's Body arrived as it was made. */
import { createHash } from "node:crypto";
import { canonicalXml } from "./canonicalXml.ts";
import { textElement } from "./xml.ts";

const BEFORE_MARK = "</DefaultCurrency>";
/** The submission, which is almost the whole Body, is between these. */
const [BEFORE_SUBMISSION, AFTER_SUBMISSION] = ["</IRheader>", "</IRenvelope>"];

/**
 * What our own writer doesn't use in a submission, but Canonical XML would change: carriage returns, empty-element
 * tags, comments, declarations, a second attribute, and an attribute with an entity or a line break.
 */
const NEEDS_PARSER = /\r|\/>|<[!?]|xmlns|" |="[^"]*[&\t\n]/u;

/** Parsing a large submission would block the event loop. As we write it, only quotes in its text differ. */
function canonicalBody(body: string): string {
  const start = body.indexOf(BEFORE_SUBMISSION) + BEFORE_SUBMISSION.length;
  const end = body.lastIndexOf(AFTER_SUBMISSION);
  const submission = body.slice(start, end);
  if (start < BEFORE_SUBMISSION.length || end < start || NEEDS_PARSER.test(submission)) {
    return canonicalXml(body);
  }
  const header = canonicalXml(body.slice(0, start) + body.slice(end));
  const at = header.indexOf(BEFORE_SUBMISSION) + BEFORE_SUBMISSION.length;
  const written = submission.replaceAll("&quot;", '"').replaceAll("&apos;", "'");
  return header.slice(0, at) + written + header.slice(at);
}

/** Computes the IRmark of a Body that doesn't contain one yet. */
export function generateIRmark(bodyText: string): string {
  const body = bodyText.replace(/\r\n?/gu, "\n");
  return createHash("sha1").update(canonicalBody(body)).digest("base64");
}

/** Inserts the IRmark into the Body. Any other change to the Body would invalidate it. */
export function withIRmark(bodyText: string): string {
  const at = bodyText.indexOf(BEFORE_MARK) + BEFORE_MARK.length;
  const mark = textElement("IRmark", generateIRmark(bodyText), { Type: "generic" });
  return bodyText.slice(0, at) + mark + bodyText.slice(at);
}
