/** Authentication: requires a valid token of an account that may be used now. */
import type { Request, RequestHandler, Response } from "express";
import { logFor } from "../../platform/log.ts";
import { oncePerRequest } from "../../platform/requests/oncePerRequest.ts";
import { requestPath } from "../../platform/requests/requestPath.ts";
import { settings } from "../../platform/settings.ts";
import { within } from "../../platform/limits/timeLimit.ts";
import { type AccountState, accountState } from "./accountState.ts";
import type { SignInClaims } from "./signedInRequest.ts";
import { readToken, signedFor, type TokenFault } from "./signInToken.ts";

const log = logFor("auth");

interface AuthRefusal {
  statusCode: number;
  code: string;
  message: string;
}

const unauthorised = (code: string, message: string): AuthRefusal => ({
  statusCode: 401,
  code,
  message,
});

const TOKEN_MISSING = unauthorised("TOKEN_MISSING", "Yetkilendirme token'ı bulunamadı");
const WITHOUT_PERSON = unauthorised("TOKEN_INVALID", "Geçersiz token");
const BAD_TOKEN: Readonly<Record<TokenFault, AuthRefusal>> = {
  TOKEN_EXPIRED: unauthorised("TOKEN_EXPIRED", "Token süresi dolmuş"),
  TOKEN_INVALID: unauthorised("TOKEN_INVALID", "Geçersiz token formatı"),
  TOKEN_NOT_ACTIVE: unauthorised("TOKEN_NOT_ACTIVE", "Token henüz geçerli değil"),
  UNAUTHORIZED: unauthorised("UNAUTHORIZED", "Geçersiz token"),
};
const ACCOUNT_INACTIVE = unauthorised(
  "ACCOUNT_INACTIVE",
  "Hesap aktif değil / Account is not active",
);
const TOKEN_REVOKED = unauthorised(
  "TOKEN_REVOKED",
  "Oturum sona erdi, yeniden giriş yapın / Your session has ended; sign in again",
);
const PASSWORD_CHANGE_REQUIRED: AuthRefusal = {
  statusCode: 403,
  code: "PASSWORD_CHANGE_REQUIRED",
  message: "Önce şifrenizi değiştirin / Change your password first",
};
const STATE_UNAVAILABLE: AuthRefusal = {
  statusCode: 503,
  code: "AUTH_STATE_UNAVAILABLE",
  message: "Hesap durumu okunamadı / The account state could not be read",
};

/** The calls allowed to an account with a temporary password. */
const CHANGE_ALLOWED = new Set([
  "PUT /auth/password",
  "GET /auth/me",
  "GET /auth/authcontrol",
  "POST /auth/logout",
]);

function refuseSignIn(res: Response, refusal: AuthRefusal): void {
  res.status(refusal.statusCode).json(refusal);
}

function tokenOf(req: Request): string {
  const [, token = ""] = (req.get("authorization") ?? "").split(" ");
  return token.replace(/^"|"$/gu, "");
}

/**
 * Whose token the request has, if its signature is valid and it hasn't expired. Doesn't check that the account
 * still exists.
 */
export const tokenAccount = oncePerRequest(async (req) => {
  const claims = tokenOf(req) ? await readToken(tokenOf(req)) : "TOKEN_INVALID";
  return typeof claims === "string" ? undefined : claims.userId;
});

/** Whose token the request has, if we have signed it. It may have expired, as every desktop's has in the morning. */
export const tokenOwner = oncePerRequest((req) => signedFor(tokenOf(req)));

function accountRefusal(state: AccountState, tv: number, call: string): AuthRefusal | null {
  if (!state.active) return ACCOUNT_INACTIVE;
  if (state.found && state.tv !== tv) return TOKEN_REVOKED;
  if (state.mustChange && !CHANGE_ALLOWED.has(call)) return PASSWORD_CHANGE_REQUIRED;
  return null;
}

async function signInRefusal(req: Request): Promise<AuthRefusal | null> {
  const token = tokenOf(req);
  if (!token) {
    log.info(`no token: ${req.method} ${requestPath(req)}`);
    return TOKEN_MISSING;
  }
  const claims = await readToken(token);
  if (typeof claims === "string") return BAD_TOKEN[claims];
  if (!claims.userId) return WITHOUT_PERSON;
  req.user = claims as SignInClaims;
  const tv = Number(claims.tv) || 0;
  try {
    const { AUTH_STATE_TIMEOUT_MS: timeoutMs } = settings();
    const state = await within(timeoutMs, "account state", accountState(claims.userId, tv));
    return accountRefusal(state, tv, `${req.method} ${requestPath(req)}`);
  } catch (error) {
    log.error("account state not read:", error);
    return STATE_UNAVAILABLE;
  }
}

/** Sets `req.user` and calls the next handler, or responds with the reason for the refusal. */
export const authMiddleware: RequestHandler = async (req, res, next) => {
  const refusal = await signInRefusal(req);
  if (refusal) refuseSignIn(res, refusal);
  else next();
};
