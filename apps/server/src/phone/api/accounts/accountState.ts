/** What every request needs to know of its account. Cached, so another process's change shows within 30 s. */
import type { PhoneAccountStatus } from "@quorvex/contracts/phoneAccess";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { MobileAccounts } from "../../../records/phone/mobileAccounts.ts";

const CACHE_MS = 30_000;
const MAX_CACHED = 5_000;

export interface AccountState {
  /** "deleted" also when there is no record. */
  status: PhoneAccountStatus;
  tokenVersion: number;
  totpEnabled: boolean;
  at: number;
}

const cache = new Map<string, AccountState>();

export async function accountState(accountId: string): Promise<AccountState> {
  const cached = cache.get(accountId);
  if (cached && Date.now() - cached.at < CACHE_MS) return cached;
  const account = await MobileAccounts.findById(accountId)
    .select("status tokenVersion totp.enabledAt")
    .lean();
  const state = {
    status: account?.status ?? "deleted",
    tokenVersion: account?.tokenVersion ?? 0,
    totpEnabled: Boolean(account?.totp?.enabledAt),
    at: Date.now(),
  };
  if (cache.size > MAX_CACHED) cache.clear();
  cache.set(accountId, state);
  return state;
}

export function forgetAccount(accountId: AnyId): void {
  cache.delete(String(accountId));
}
