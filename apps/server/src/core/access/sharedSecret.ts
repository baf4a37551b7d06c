/** Authenticates our other processes on the internal routes, by a shared secret. */
import { timingSafeEqual } from "node:crypto";
import type { Request, RequestHandler } from "express";
import { clientIp } from "../../platform/requests/clientAddress.ts";
import { logFor } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";
import { refusedByCode } from "../../platform/requests/refused.ts";

const log = logFor("sharedSecretAuth");
/**
 * The captured part starts with a character that isn't a space, so a header with the scheme alone
 * counts as no token.
 */
const BEARER = /^bearer\s+(\S.*)$/iu;

/** One secret for each calling process. */
type SecretVariable = "PUBLIC_VIEWER_SECRET" | "ADMIN_INTERNAL_SECRET" | "MOBILE_INTERNAL_SECRET";

function isSameSecret(given: string, expected: string): boolean {
  const [one, other] = [Buffer.from(given.trim()), Buffer.from(expected.trim())];
  // `timingSafeEqual` throws for buffers of different lengths, so the lengths are compared first.
  // They are byte lengths, after trimming.
  return one.length === other.length && timingSafeEqual(one, other);
}

function bearerOf(req: Request): string | undefined {
  return BEARER.exec(req.get("authorization") ?? "")?.[1];
}

/** Never true while the variable is unset. */
export function hasSharedSecret(req: Request, envKey: SecretVariable): boolean {
  const given = bearerOf(req);
  // An unset secret has 0 bytes, while a token from `bearerOf` has at least 1, so the two can't be
  // equal.
  return given !== undefined && isSameSecret(given, settings()[envKey]);
}

export function sharedSecretAuth(
  envKey: SecretVariable,
  { label = envKey }: { label?: string } = {},
): RequestHandler {
  return (req, res, next) => {
    const refuse = (status: number, code: string, message: string): void => {
      refusedByCode(status, code, { message }).send(res);
    };
    // Read on every request, not once when the route is set up.
    const expected = settings()[envKey];
    // This comes before the look at the header, so a blank setting shows as a 500 and isn't
    // mistaken for a caller's wrong token.
    if (!expected.trim()) {
      log.error(`${envKey} env değişkeni tanımlı değil`);
      return refuse(500, "SERVER_MISCONFIGURED", "Internal: shared secret missing");
    }
    const given = bearerOf(req);
    if (given === undefined) return refuse(401, "UNAUTHORIZED", `${label} bearer token eksik`);
    if (!isSameSecret(given, expected)) {
      log.warn(`${label} secret mismatch from ip=${clientIp(req)}`);
      return refuse(401, "UNAUTHORIZED", `${label} secret geçersiz`);
    }
    req.publicViewer = true;
    next();
  };
}
