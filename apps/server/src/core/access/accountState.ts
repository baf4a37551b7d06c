/** Whether an account may be used right now. Each process caches a yes for a minute. */
import type { Types } from "mongoose";
import { pingDatabase } from "../../platform/database/connection.ts";
import { logFor } from "../../platform/log.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { dropUser } from "../realtime/dropUser.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";

const log = logFor("auth");
const REMEMBERED_MS = 60_000;
const MOST_REMEMBERED = 5_000;

export interface AccountState {
  /** An account with this id exists. */
  found: boolean;
  active: boolean;
  /** The account's current token version. */
  tv: number;
  /** A team member who must still replace a temporary password. */
  mustChange: boolean;
  /** When the state was read, in epoch milliseconds. */
  at: number;
}

type ReadState = Omit<AccountState, "at">;

const NO_ACCOUNT: ReadState = { found: false, active: true, tv: 0, mustChange: false };
const remembered = new Map<string, AccountState>();
/** Counts invalidations, so that a read that started before one doesn't put a stale state in the cache. */
let forgotten = 0;

async function ownerLetsIn(agentId: unknown): Promise<boolean> {
  const owner = await Users.findById(agentId).select("status").lean();
  return owner !== null && owner.status !== "inactive" && owner.status !== "pending";
}

async function readState(id: string): Promise<ReadState> {
  if (!isRecordId(id)) return NO_ACCOUNT;
  const owner = await Users.findById(id).select("status tokenVersion").lean();
  if (owner) {
    const active = owner.status !== "inactive";
    return { found: true, active, tv: owner.tokenVersion ?? 0, mustChange: false };
  }
  const member = await Teams.findById(id)
    .select("status tokenVersion mustChangePassword agentId")
    .lean();
  if (!member) return NO_ACCOUNT;
  const enabled = member.status !== "removed" && member.status !== "inactive";
  return {
    found: true,
    active: enabled && (!member.agentId || (await ownerLetsIn(member.agentId))),
    tv: member.tokenVersion ?? 0,
    mustChange: member.mustChangePassword ?? false,
  };
}

/**
 * Remembers only a state that lets the account in: whatever keeps it out may end in another process, and must
 * then end here at once.
 */
function remember(id: string, state: AccountState): void {
  if (!state.active || state.mustChange) {
    remembered.delete(id);
    return;
  }
  if (remembered.size > MOST_REMEMBERED) remembered.clear();
  remembered.set(id, state);
}

/**
 * Bypasses the cache for a token newer than the cached version. So whatever lets somebody in works at once in
 * every process; only a revocation by another process can take a minute.
 */
export async function accountState(userId: string, tokenTv = 0): Promise<AccountState> {
  const known = remembered.get(userId);
  const isFresh = known !== undefined && Date.now() - known.at < REMEMBERED_MS;
  if (isFresh && tokenTv <= known.tv) return known;
  const forgottenBefore = forgotten;
  // Fails fast when the database is silent, so that the read itself may wait while the database is busy.
  await pingDatabase();
  const state = { ...(await readState(userId)), at: Date.now() };
  if (forgotten === forgottenBefore) remember(userId, state);
  return state;
}

/** Invalidates the cache. Call it after every password change, account removal and e-mail confirmation. */
export function forgetAccountState(userId: Types.ObjectId | string | null | undefined): void {
  const id = userId ? String(userId) : "";
  if (!id) return;
  forgotten += 1;
  remembered.delete(id);
  dropUser(id).catch((error: unknown) => log.error("realtime drop:", error));
}
