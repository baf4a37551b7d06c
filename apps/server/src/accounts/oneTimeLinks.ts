/**
 * One-time links. The token is in the URL fragment, which never reaches a server, log or referrer. Only its
 * digest is stored.
 */
import { createHash, randomBytes } from "node:crypto";
import { getBaseUrl } from "../platform/documentSite.ts";

const TOKEN_BYTES = 32;
const SHORTEST = 20;
const LONGEST = 200;

/** Matches rows that are neither used nor invalidated. */
export const OPEN = { usedAt: null, invalidatedAt: null } as const;

export function newToken(): string {
  return randomBytes(TOKEN_BYTES).toString("base64url");
}

export function hashToken(token: string): string {
  return createHash("sha256").update(token).digest("hex");
}

/** A cheap check of type and length before querying the database. */
export function plausibleToken(token: unknown): token is string {
  return typeof token === "string" && token.length >= SHORTEST && token.length <= LONGEST;
}

/** A filter for the token's row while its link is valid. */
export function usableRow(token: string) {
  return { tokenHash: hashToken(token), ...OPEN, expiresAt: { $gt: new Date() } };
}

export function linkTo(page: "reset-password" | "verify-email", token: string): string {
  return `${getBaseUrl()}/${page}#t=${token}`;
}
