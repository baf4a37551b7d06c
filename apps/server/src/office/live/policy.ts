/** Who may open a live connection, and how much a client may send. */
import type { SocketRefusalCode } from "@quorvex/contracts/live";
import type { AccountState } from "../../core/access/accountState.ts";
import { readRevision } from "../../core/access/clientRevision.ts";
import { readToken } from "../../core/access/signInToken.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { settings } from "../../platform/settings.ts";
import { logged } from "../../platform/log.ts";
import type { Limit } from "./tokenBuckets.ts";

/** Open connections of one person in one process. */
export const MAX_PER_USER = 10;
export const EVENT_LIMIT: Limit = { max: 20, per: 10_000 };
/** Of one person. The phone's channel also counts a stranger's address by it. */
export const HANDSHAKE_LIMIT: Limit = { max: 60, per: 60_000 };
/** An address can be a whole office, or all clients of a proxy that forwards none. They reconnect together. */
export const ADDRESS_HANDSHAKE_LIMIT: Limit = { max: 1_200, per: 60_000 };

const LOCAL_ORIGIN = /^https?:\/\/(?:localhost|127\.0\.0\.1)(?::\d+)?$/u;

export function originAllowed(
  origin: string | undefined,
  {
    nodeEnv = settings().NODE_ENV,
    extra = settings().REALTIME_ORIGINS,
    dev = settings().REALTIME_DEV_ORIGINS,
  } = {},
): boolean {
  // Strict by default: a server's NODE_ENV is not always "production".
  const isLax = nodeEnv === "development" || dev === "1";
  if (!origin) return isLax;
  // The desktop loads its pages from files.
  if (origin === "file://") return true;
  if (extra.split(",").some((entry) => entry.trim() === origin)) return true;
  return isLax && LOCAL_ORIGIN.test(origin);
}

export interface Admission {
  userId: string;
  /** The token's version. */
  tv: number;
  /** The token's expiry in seconds since the epoch. */
  exp: number | null;
}

export type Authentication = ({ ok: true } & Admission) | { ok: false; code: SocketRefusalCode };

interface AuthOptions {
  /** The lowest client revision that is served; 0 serves all. */
  minRev?: number;
  stateOf: (userId: string, tv: number) => Promise<Omit<AccountState, "at">>;
}

const refused = (code: SocketRefusalCode): Authentication => ({ ok: false, code });

function revisionFault(rev: unknown, minRev: number): SocketRefusalCode | null {
  if (rev === undefined || rev === null) return null;
  const isScalar = typeof rev === "string" || typeof rev === "number";
  const revision = isScalar ? readRevision(String(rev)) : undefined;
  if (revision === undefined) return "CLIENT_REV_INVALID";
  return minRev > 0 && revision < minRev ? "CLIENT_OUTDATED" : null;
}

/** The checks of a REST call, except that a connection needs an existing account. Never rejects. */
export async function authenticate(
  auth: { token?: unknown; rev?: unknown } | null | undefined,
  { minRev = 0, stateOf }: AuthOptions,
): Promise<Authentication> {
  const token = typeof auth?.token === "string" ? auth.token.replace(/^"|"$/gu, "") : "";
  if (!token) return refused("TOKEN_MISSING");
  const fault = revisionFault(auth?.rev, minRev);
  if (fault) return refused(fault);

  const claims = await readToken(token);
  if (typeof claims === "string") {
    return refused(claims === "UNAUTHORIZED" ? "TOKEN_INVALID" : claims);
  }
  const { userId } = claims;
  if (!isRecordId(userId)) return refused("TOKEN_INVALID");
  const tv = Number(claims.tv) || 0;

  const state = await stateOf(userId, tv).catch(logged("realtime.auth", "account not read:", null));
  if (!state) return refused("AUTH_STATE_UNAVAILABLE");
  if (!state.found) return refused("USER_NOT_FOUND");
  if (!state.active) return refused("ACCOUNT_INACTIVE");
  if (state.tv !== tv) return refused("TOKEN_REVOKED");
  if (state.mustChange) return refused("PASSWORD_CHANGE_REQUIRED");
  return { ok: true, userId, tv, exp: claims.exp || null };
}
