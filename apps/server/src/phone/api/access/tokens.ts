/** The mobile API's tokens. Each signed kind has its own audience, so that it is never accepted as another. */
import { createHash, randomBytes } from "node:crypto";
import { errors, type JWTPayload, jwtVerify, SignJWT } from "jose";
import { oncePerRequest } from "../../../platform/requests/oncePerRequest.ts";
import { mobileConfig } from "../config.ts";

export const AUD_ACCESS = "qv-mobile";
export const AUD_CHALLENGE = "qv-mobile-chal";
export const AUD_STEPUP = "qv-mobile-su";
export const AUD_DL = "qv-mobile-dl";

export const STEPUP_TTL_SEC = 300;
export const DOWNLOAD_TTL_SEC = 60;

/** `sub` is the account's id and `did` the device's. */
export type AccessClaims = {
  sub: string;
  did: string;
  /** The device's refresh family. */
  fam: string;
  /** The account's `tokenVersion` at signing. */
  tv: number;
  mfa: boolean;
  /** When the authenticator was last proven, in milliseconds since the epoch. */
  mfaAt: number | null;
};

export type Verified<Claims> = (Claims & { exp?: number }) | "expired" | "invalid";

function tokenKind<Claims extends JWTPayload>(audience: string, ttlSec: () => number) {
  const key = (): Uint8Array => Buffer.from(mobileConfig().jwt.secret);
  return {
    sign: (claims: Claims): Promise<string> => {
      const now = Math.floor(Date.now() / 1000);
      return new SignJWT(claims)
        .setProtectedHeader({ alg: "HS256", typ: "JWT" })
        .setIssuer(mobileConfig().jwt.iss)
        .setAudience(audience)
        .setIssuedAt(now)
        .setExpirationTime(now + ttlSec())
        .sign(key());
    },
    /** Checks the token alone, not the state of its account or device. */
    verify: async (token: string): Promise<Verified<Claims>> => {
      const expected = { algorithms: ["HS256"], issuer: mobileConfig().jwt.iss, audience };
      try {
        return (await jwtVerify<Claims>(token, key(), expected)).payload;
      } catch (error) {
        return error instanceof errors.JWTExpired ? "expired" : "invalid";
      }
    },
  };
}

export const { sign: signAccess, verify: verifyAccess } = tokenKind<AccessClaims>(
  AUD_ACCESS,
  () => mobileConfig().jwt.ttlSec,
);
/** Carries a sign-in from the password to the authenticator step. */
export const { sign: signChallenge, verify: verifyChallenge } = tokenKind<{
  sub: string;
  did: string;
  stage: string;
}>(AUD_CHALLENGE, () => 600);
/** `jti` is the challenge record that the token's single use consumes. */
export const { sign: signStepUp, verify: verifyStepUp } = tokenKind<{
  sub: string;
  action: string;
  jti: string;
}>(AUD_STEPUP, () => STEPUP_TTL_SEC);
export const { sign: signDownload, verify: verifyDownload } = tokenKind<{
  sub: string;
  did: string;
  jti: string;
}>(AUD_DL, () => DOWNLOAD_TTL_SEC);

export function sha256(text: string): string {
  return createHash("sha256").update(text).digest("hex");
}

/** A refresh or reset token. Only its hash is stored. */
export function newOpaqueToken(): { token: string; hash: string } {
  const token = randomBytes(32).toString("base64url");
  return { token, hash: sha256(token) };
}

/** Some clients store a token as JSON text, with its quotes. */
export function unquoted(token: string): string {
  return token.trim().replaceAll(/^"|"$/gu, "");
}

/** Of the access token in an `Authorization` header. */
export async function claimsIn(authorization = ""): Promise<Verified<AccessClaims>> {
  const token = /^Bearer\s(.+)$/u.exec(authorization)?.[1];
  return token ? verifyAccess(unquoted(token)) : "invalid";
}

/** Whose genuine access token the request has. Doesn't check that the account may still be used. */
export const tokenAccount = oncePerRequest(async ({ headers }) => {
  const claims = await claimsIn(headers.authorization);
  return typeof claims === "string" ? undefined : claims.sub;
});

export function inSeconds(seconds: number): string {
  return new Date(Date.now() + seconds * 1000).toISOString();
}
