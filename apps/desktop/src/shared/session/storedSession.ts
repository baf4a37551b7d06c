/** The sign-in as it is kept in local storage. */
import type { OwnProfile } from "@quorvex/contracts/api/auth";
import type { Json } from "@quorvex/contracts/api/route";
import { getItem, removeItem, setItem } from "../storage.ts";

/** `mustChangePassword` is only ever true for a team member. */
export type SignedInUser = Json<OwnProfile> & { mustChangePassword?: boolean };

export interface Session {
  user: SignedInUser;
  token: string;
}

/** Accepts a token that was stored as JSON text too. */
export function storedToken(): string | null {
  return getItem<string>("token")?.replace(/^"(.*)"$/u, "$1") ?? null;
}

/** Doesn't check whether the token has expired. */
export function storedSession(): Session | null {
  const user = getItem<SignedInUser>("user");
  const token = storedToken();
  return user && token ? { user, token } : null;
}

export function storeSession({ user, token }: Session): void {
  setItem("user", user);
  setItem("token", token);
}

/** Why the last session ended by itself, as the code of the server's refusal. Null after a sign-out. */
let endCode: string | null = null;

export const sessionEndCode = (): string | null => endCode;

export function forgetSession(code: string | null = null): void {
  removeItem("user");
  removeItem("token");
  endCode = code;
}

/** Null if the token can't be decoded or names no end. */
function expiryOf(token: string): number | null {
  try {
    const payload = (token.split(".")[1] ?? "").replaceAll("-", "+").replaceAll("_", "/");
    const { exp } = JSON.parse(atob(payload)) as { exp?: number };
    return exp ? exp * 1000 : null;
  } catch {
    return null;
  }
}

/** True if the token can be decoded and hasn't expired. Only the server can check its signature. */
export function isUnexpired(token: string): boolean {
  return (expiryOf(token) ?? 0) > Date.now();
}

/** A token that has just arrived can't be old, so this computer's clock is ahead. */
export function isClockAhead(newToken: string): boolean {
  return expiryOf(newToken) !== null && !isUnexpired(newToken);
}

/** The route guards' check. It removes a stored sign-in that is incomplete or has expired. */
export function loadUserFromStorage(): (Session & { isAuthenticated: true }) | null {
  const session = storedSession();
  if (session && isUnexpired(session.token)) return { ...session, isAuthenticated: true };
  forgetSession(session ? "TOKEN_EXPIRED" : endCode);
  return null;
}
