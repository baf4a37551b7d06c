/**
 * Links that work once. The token travels in the address's fragment, which no server, log or referrer ever
 * sees, and only its digest is stored.
 */
import { createHash, randomBytes } from "node:crypto";
import { getBaseUrl } from "../platform/documentSite.ts";

const TOKEN_BYTES = 32;
const SHORTEST = 20;
const LONGEST = 200;

/** Of the rows that are neither used nor ended. */
export const OPEN = { usedAt: null, invalidatedAt: null } as const;

export function newToken(): string {
  return randomBytes(TOKEN_BYTES).toString("base64url");
}

export function hashToken(token: string): string {
  return createHash("sha256").update(token).digest("hex");
}

/** Whether it is worth a look into the database. */
export function plausibleToken(token: unknown): token is string {
  return typeof token === "string" && token.length >= SHORTEST && token.length <= LONGEST;
}

/** The row of a token while its link still works. */
export function usableRow(token: string) {
  return { tokenHash: hashToken(token), ...OPEN, expiresAt: { $gt: new Date() } };
}

export function linkTo(page: "reset-password" | "verify-email", token: string): string {
  return `${getBaseUrl()}/${page}#t=${token}`;
}
