/** The IRmark: the checksum by which HMRC tells that a message's Body arrived as it was made. */
import { createHash } from "node:crypto";
import { canonicalXml } from "./canonicalXml.ts";
import { textElement } from "./xml.ts";

const BEFORE_MARK = "</DefaultCurrency>";

/** Computes the IRmark of a Body that doesn't contain one yet. */
export function generateIRmark(bodyText: string): string {
  const body = bodyText.replace(/\r\n?/gu, "\n");
  return createHash("sha1").update(canonicalXml(body)).digest("base64");
}

/** Inserts the IRmark into the Body. Any other change to the Body would invalidate it. */
export function withIRmark(bodyText: string): string {
  const at = bodyText.indexOf(BEFORE_MARK) + BEFORE_MARK.length;
  const mark = textElement("IRmark", generateIRmark(bodyText), { Type: "generic" });
  return bodyText.slice(0, at) + mark + bodyText.slice(at);
}
