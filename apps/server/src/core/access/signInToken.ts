/** The JWT that authenticates calls to the main API. */
import { errors, jwtVerify, SignJWT } from "jose";
import type { Types } from "mongoose";
import { settings } from "../../platform/settings.ts";
import type { SignInClaims } from "./signedInRequest.ts";

const ALGORITHM = "HS256";

function secret(): Uint8Array {
  return new TextEncoder().encode(settings().JWT_SECRET);
}

/** A bare number in `JWT_EXPIRES_IN` means seconds. */
function lifetime(): string {
  const span = settings().JWT_EXPIRES_IN;
  return /^\d+$/u.test(span) ? `${span} seconds` : span;
}

/** A token for a `Users` or `Teams` record. The account's next password change revokes it. */
export function generateToken(account: {
  _id: Types.ObjectId;
  tokenVersion?: number;
}): Promise<string> {
  return new SignJWT({ userId: String(account._id), tv: account.tokenVersion ?? 0 })
    .setProtectedHeader({ alg: ALGORITHM, typ: "JWT" })
    .setIssuedAt()
    .setExpirationTime(lifetime())
    .sign(secret());
}

export type TokenFault = "TOKEN_EXPIRED" | "TOKEN_NOT_ACTIVE" | "TOKEN_INVALID" | "UNAUTHORIZED";

function faultOf(error: unknown): TokenFault {
  if (error instanceof errors.JWTExpired) return "TOKEN_EXPIRED";
  if (error instanceof errors.JWTClaimValidationFailed && error.claim === "nbf") {
    return "TOKEN_NOT_ACTIVE";
  }
  return error instanceof errors.JOSEError ? "TOKEN_INVALID" : "UNAUTHORIZED";
}

/** The claims of a valid, unexpired token; otherwise the reason why it is refused. */
export async function readToken(token: string): Promise<Partial<SignInClaims> | TokenFault> {
  try {
    const { payload } = await jwtVerify<Partial<SignInClaims>>(token, secret(), {
      algorithms: [ALGORITHM],
    });
    return payload;
  } catch (error) {
    return faultOf(error);
  }
}

/** The account of a token with a valid signature, also of one that has expired. */
export async function signedFor(token: string): Promise<string | undefined> {
  const options = { algorithms: [ALGORITHM], currentDate: new Date(0) };
  const verified = await jwtVerify<Partial<SignInClaims>>(token, secret(), options).catch(
    () => undefined,
  );
  return verified?.payload.userId;
}
