/*
 * Turns error codes into a small fixed set of slugs. A code without an entry, such as
 * "SERVER_ERROR", becomes "server-error", so the lookup always gives a slug. `isErrorSlug` narrows
 * an arbitrary string to the same set.
 */
import type { ApiErrorCode } from "../types/document.ts";

export const ERROR_SLUGS = [
  "expired",
  "not-found",
  "type-mismatch",
  "revoked",
  "rate-limited",
  "server-error",
] as const;
export type ErrorSlug = (typeof ERROR_SLUGS)[number];

const SLUGS: ReadonlyMap<string, ErrorSlug> = new Map<ApiErrorCode, ErrorSlug>([
  ["NOT_FOUND", "not-found"],
  ["EXPIRED", "expired"],
  ["REVOKED", "revoked"],
  ["TYPE_MISMATCH", "type-mismatch"],
  ["RATE_LIMITED", "rate-limited"],
]);

export function isErrorSlug(value: string): value is ErrorSlug {
  return ERROR_SLUGS.some((slug) => slug === value);
}

export function errorCodeToSlug(code: string): ErrorSlug {
  return SLUGS.get(code) ?? "server-error";
}
