/** The cookie in which a browser keeps the grant of one unlocked link. */
import { createHash } from "node:crypto";

const MIN_LIFETIME_SEC = 60;
const MAX_LIFETIME_SEC = 3600;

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
