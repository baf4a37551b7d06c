/**
 * National Insurance numbers as keyed hashes: they tell that two records are one person, and nothing more.
 * Whatever stores or searches such a hash makes it here, so that both always agree.
 */
import { createHmac } from "node:crypto";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import { settings } from "./settings.ts";

/** The configured key as it stands, or null. */
export function hmacKey(): string | null {
  const key = settings().MOBILE_HMAC_KEY;
  return key.trim() ? key : null;
}

/** Without a key, stored hashes are left alone. */
export function hasKey(): boolean {
  return hmacKey() !== null;
}

export function ninoHmac(nino: unknown): string | null {
  const key = hmacKey();
  const canonical = normaliseNino(nino).trim();
  return key && canonical ? createHmac("sha256", key).update(canonical).digest("hex") : null;
}
