/** Admits the access token of an active account on a device that isn't revoked. */
import { deviceState, forgetDevice } from "../../services/devices/deviceState.ts";
import { type AccountState, accountState, forgetAccount } from "../accounts/accountState.ts";
import { refusal, type RefusalName } from "../frame/refusals.ts";
import { guard } from "../frame/router.ts";
import { attachSession, type Session } from "./session.ts";
import { type AccessClaims, claimsIn } from "./tokens.ts";
import { logged } from "../../../platform/log.ts";

export type AuthFailure = "unauth" | "expired" | "revoked" | "state";

const REFUSALS: Record<AuthFailure, RefusalName> = {
  unauth: "unauthorized",
  expired: "tokenExpired",
  revoked: "sessionRevoked",
  state: "stateUnavailable",
};

async function faultOf(
  account: AccountState,
  { did, tv }: AccessClaims,
): Promise<AuthFailure | null> {
  if (account.status === "deleted") return "unauth";
  if (account.status === "locked" || account.tokenVersion !== tv) return "revoked";
  return (await deviceState(did)).revoked ? "revoked" : null;
}

async function admit(claims: AccessClaims & { exp?: number }): Promise<Session | AuthFailure> {
  const { sub: accountId, did: deviceId, mfa, mfaAt, exp } = claims;
  let account = await accountState(accountId);
  let fault = await faultOf(account, claims);
  // "revoked" signs the phone out, so the cache alone never decides it: the token may come from a password
  // change or a new sign-in that another instance has just served.
  if (fault === "revoked") {
    forgetAccount(accountId);
    forgetDevice(deviceId);
    account = await accountState(accountId);
    fault = await faultOf(account, claims);
  }
  return (
    fault ?? {
      accountId,
      deviceId,
      totpEnabled: account.totpEnabled,
      mfaAt: mfa ? mfaAt : null,
      exp,
    }
  );
}

/** Judges an `Authorization` header. Never rejects. */
export async function resolve(authorization?: string): Promise<Session | AuthFailure> {
  const claims = await claimsIn(authorization);
  if (claims === "expired") return "expired";
  if (claims === "invalid" || !claims.sub || !claims.did) return "unauth";
  return admit(claims).catch(logged("mobile auth", "account not read:", "state" as const));
}

export const mobileAuth = guard(async (req) => {
  const session = await resolve(req.headers.authorization);
  if (typeof session === "string") throw refusal(REFUSALS[session]);
  attachSession(req, session);
});
