/** The access token. It lives in memory only, so the first request after a start renews it. */
import { createListeners } from "../lib/listeners";

let accessToken: string | null = null;
let expiresAtMs: number | null = null;
let accountId: string | null = null;
let epoch = 0;
const listeners = createListeners();

export const subscribe = listeners.add;
export const getAccessToken = (): string | null => accessToken;
export const hasSession = (): boolean => accessToken !== null;
export const getAccountId = (): string | null => accountId;

/** Rises with every sign-out, so that work which began before one can tell. */
export const getEpoch = (): number => epoch;

/** Without `account` the remembered account id stays. */
export function setAccessToken(
  tokens: { accessToken: string; accessExpiresAt?: string | number | null },
  account?: string | null,
): void {
  const { accessExpiresAt = null } = tokens;
  accessToken = tokens.accessToken;
  expiresAtMs = accessExpiresAt === null ? null : new Date(accessExpiresAt).getTime();
  if (account !== undefined) accountId = account;
  listeners.emit();
}

export function clearAccessToken(): void {
  accessToken = null;
  expiresAtMs = null;
  listeners.emit();
}

export function clearAll(): void {
  epoch += 1;
  accountId = null;
  clearAccessToken();
}

export function isAccessExpired(): boolean {
  return accessToken === null || (expiresAtMs !== null && Date.now() >= expiresAtMs);
}
