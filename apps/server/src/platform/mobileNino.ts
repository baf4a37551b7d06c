/**
 * Keyed hashes (HMAC) of National Insurance numbers, which match one person's records without revealing
 * the number. Storing and searching both use this module, so that their hashes agree.
 */
import { createHmac } from "node:crypto";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import { settings } from "./settings.ts";

/** The configured key, untrimmed; null when it is blank. */
export function hmacKey(): string | null {
  const key = settings().MOBILE_HMAC_KEY;
  return key.trim() ? key : null;
}

/** Without a key, callers leave stored hashes unchanged. */
export function hasKey(): boolean {
  return hmacKey() !== null;
}

export function ninoHmac(nino: unknown): string | null {
  const key = hmacKey();
  const canonical = normaliseNino(nino).trim();
  return key && canonical ? createHmac("sha256", key).update(canonical).digest("hex") : null;
}
