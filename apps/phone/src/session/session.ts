/** The access token. It lives in memory only, so the first request after a start renews it. */
import { createListeners } from "../lib/listeners";

let accessToken: string | null = null;
let expiresAtMs: number | null = null;
let epoch = 0;
const listeners = createListeners();

export const subscribe = listeners.add;
export const getAccessToken = (): string | null => accessToken;

/** Rises with every sign-out, so that work which began before one can tell. */
export const getEpoch = (): number => epoch;

export function setAccessToken(tokens: {
  accessToken: string;
  accessExpiresAt?: string | number | null;
}): void {
  const { accessExpiresAt = null } = tokens;
  accessToken = tokens.accessToken;
  expiresAtMs = accessExpiresAt === null ? null : new Date(accessExpiresAt).getTime();
  listeners.emit();
}

export function clearAccessToken(): void {
  accessToken = null;
  expiresAtMs = null;
  listeners.emit();
}

export function clearAll(): void {
  epoch += 1;
  clearAccessToken();
}

export function isAccessExpired(): boolean {
  return accessToken === null || (expiresAtMs !== null && Date.now() >= expiresAtMs);
}
