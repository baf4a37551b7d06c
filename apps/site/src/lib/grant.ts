/** The cookies in which a browser keeps the grants of unlocked links, one each. */
import { createHash } from "node:crypto";

const MIN_LIFETIME_SEC = 60;
const MAX_LIFETIME_SEC = 3600;
/** With twice as many, as on a shared computer, the browser's requests are too large to be answered. */
const MOST_KEPT = 40;
const GRANT_COOKIE = /^qv_[0-9a-f]{20}$/u;

export function grantCookieName(token: string): string {
  return `qv_${createHash("sha256").update(token).digest("hex").slice(0, 20)}`;
}

export function grantCookieOptions(maxAgeSec?: number) {
  const lifetimeSec = maxAgeSec || MAX_LIFETIME_SEC;
  return {
    httpOnly: true,
    secure: process.env.NODE_ENV === "production",
    sameSite: "lax",
    path: "/",
    maxAge: Math.min(MAX_LIFETIME_SEC, Math.max(MIN_LIFETIME_SEC, lifetimeSec)),
  } as const;
}

/** The cookies to delete when `newest` is set. `sent` is in the browser's order: the oldest first. */
export function outdatedGrants(sent: readonly string[], newest: string): string[] {
  const others = sent.filter((name) => GRANT_COOKIE.test(name) && name !== newest);
  return others.slice(0, -(MOST_KEPT - 1));
}
