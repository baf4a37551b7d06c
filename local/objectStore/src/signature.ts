/** Checks AWS Signature Version 4, in the query (a presigned address) or in the Authorization header. */
import { createHash, createHmac } from "node:crypto";
import type { IncomingMessage } from "node:http";

export interface Credentials {
  accessKeyId: string;
  secretAccessKey: string;
}

/**
 * One shape for both ways of signing, so that the steps after `readClaim` needn't know which one
 * the client chose.
 */
interface Claim {
  /** "<access key>/<day>/<region>/s3/aws4_request" */
  credential: string;
  signedHeaders: string;
  signature: string;
  /** In the form 20261026T093000Z. */
  time: string;
  validForSec: number;
  payloadHash: string;
}

/** How old a request with a signature in its header may be. */
const MAX_SKEW_SEC = 900;
const AUTHORIZATION = /^AWS4-HMAC-SHA256 Credential=(.+), ?SignedHeaders=(.+), ?Signature=(.+)$/u;

const headerOf = (req: IncomingMessage, name: string) => String(req.headers[name] ?? "").trim();

function readClaim(req: IncomingMessage, query: URLSearchParams): Claim {
  const [, credential, signedHeaders = "", signature = ""] =
    AUTHORIZATION.exec(headerOf(req, "authorization")) ?? [];
  // The header wins over the query. A request with neither gets empty strings, and its empty key
  // id then fails as InvalidAccessKeyId.
  if (credential) {
    const time = headerOf(req, "x-amz-date");
    const payloadHash = headerOf(req, "x-amz-content-sha256");
    return { credential, signedHeaders, signature, time, validForSec: MAX_SKEW_SEC, payloadHash };
  }
  const parameter = (name: string) => query.get(`X-Amz-${name}`) ?? "";
  return {
    credential: parameter("Credential"),
    signedHeaders: parameter("SignedHeaders"),
    signature: parameter("Signature"),
    time: parameter("Date"),
    validForSec: Number(parameter("Expires")),
    payloadHash: "UNSIGNED-PAYLOAD",
  };
}

/** RFC 3986, which also encodes five characters that `encodeURIComponent` leaves. */
function encode(text: string): string {
  // For example, "a (1)" becomes "a%20%281%29".
  return encodeURIComponent(text).replaceAll(
    /[!'()*]/gu,
    (character) => `%${character.charCodeAt(0).toString(16).toUpperCase()}`,
  );
}

/**
 * Rebuilds the text that the client hashed. It must agree to the last character, or the digest and
 * thus the signature differ.
 */
function canonicalRequest(req: IncomingMessage, url: URL, claim: Claim): string {
  // Works on a copy, because `get` reads the query of the same `url` later. The signature is
  // removed since it can't cover itself.
  const query = new URLSearchParams(url.searchParams);
  query.delete("X-Amz-Signature");
  query.sort();
  const headers = claim.signedHeaders.split(";");
  // The path is decoded and encoded again to bring differing escapes into one form, part by part
  // so that slashes survive. Each header line ends in its own line break, so the join leaves the
  // blank line that the format needs after them.
  return [
    req.method,
    decodeURIComponent(url.pathname).split("/").map(encode).join("/"),
    [...query].map(([name, value]) => `${encode(name)}=${encode(value)}`).join("&"),
    headers.map((name) => `${name}:${headerOf(req, name).replaceAll(/\s+/gu, " ")}\n`).join(""),
    claim.signedHeaders,
    claim.payloadHash,
  ].join("\n");
}

function expiresAtMs({ time, validForSec }: Claim): number {
  // Turns "20261026T093000Z" into "2026-10-26T09:30:00Z", which `Date.parse` understands. Any
  // other form that it can't parse gives NaN.
  const iso = time.replace(/^(\d{4})(\d\d)(\d\dT\d\d)(\d\d)/u, "$1-$2-$3:$4:");
  return Date.parse(iso) + validForSec * 1000;
}

/** S3's error code for the request, or null if it is correctly signed and hasn't expired. */
export function signatureFault(
  req: IncomingMessage,
  url: URL,
  credentials: Credentials,
  nowMs: number,
): string | null {
  const claim = readClaim(req, url.searchParams);
  // The scope is the day, region, service and closing word. It is used twice below: as text to
  // sign and as the steps that derive the key.
  const [accessKeyId, ...scope] = claim.credential.split("/");
  if (accessKeyId !== credentials.accessKeyId) return "InvalidAccessKeyId";
  const digest = createHash("sha256")
    .update(canonicalRequest(req, url, claim))
    .digest("hex");
  const signedText = ["AWS4-HMAC-SHA256", claim.time, scope.join("/"), digest].join("\n");
  // Each round's result is the key of the next: the prefixed secret signs the day, that result
  // signs the region, and so on. With `signedText` last in the list, the final round yields the
  // signature itself.
  const expected = [...scope, signedText].reduce(
    (key, text) => createHmac("sha256", key).update(text).digest(),
    Buffer.from(`AWS4${credentials.secretAccessKey}`),
  );
  if (expected.toString("hex") !== claim.signature) return "SignatureDoesNotMatch";
  // Checked last, when the time is known to be the one that was signed. The exact moment of expiry
  // still passes, and NaN from an unreadable time compares as false and so counts as expired.
  return nowMs <= expiresAtMs(claim) ? null : "ExpiredRequest";
}
