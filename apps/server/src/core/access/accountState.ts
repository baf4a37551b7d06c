/** Whether an account may be used right now, remembered by this process for a minute. */
import type { Types } from "mongoose";
import { logFor } from "../../platform/log.ts";
import { isRecordId } from "../../platform/recordId.ts";
import { dropUser } from "../realtime/dropUser.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";

const log = logFor("auth");
const REMEMBERED_MS = 60_000;
const MOST_REMEMBERED = 5_000;

export interface AccountState {
  /** The id is an account. */
  found: boolean;
  active: boolean;
  /** The account's current token version. */
  tv: number;
  /** A team member with a temporary password that is still to be changed. */
  mustChange: boolean;
  /** When it was read, in milliseconds. */
  at: number;
}

type ReadState = Omit<AccountState, "at">;

const NO_ACCOUNT: ReadState = { found: false, active: true, tv: 0, mustChange: false };
const remembered = new Map<string, AccountState>();
/** Counts what was forgotten, so that a read that began before doesn't come back afterwards. */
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

function remember(id: string, state: AccountState): void {
  if (remembered.size > MOST_REMEMBERED) remembered.clear();
  remembered.set(id, state);
}

/**
 * A token newer than what is remembered, and a pending temporary password, are looked up again: so a new
 * token works at once on every process, and only a revocation made elsewhere can take its minute.
 */
export async function accountState(userId: string, tokenTv = 0): Promise<AccountState> {
  const known = remembered.get(userId);
  const isFresh = known !== undefined && Date.now() - known.at < REMEMBERED_MS;
  if (isFresh && !known.mustChange && tokenTv <= known.tv) return known;
  const forgottenBefore = forgotten;
  const state = { ...(await readState(userId)), at: Date.now() };
  if (forgotten === forgottenBefore) remember(userId, state);
  return state;
}

/** To be called after every new password, removal and confirmation: the next call is judged anew. */
export function forgetAccountState(userId: Types.ObjectId | string | null | undefined): void {
  const id = userId ? String(userId) : "";
  if (!id) return;
  forgotten += 1;
  remembered.delete(id);
  dropUser(id).catch((error: unknown) => log.error("realtime drop:", error));
}
