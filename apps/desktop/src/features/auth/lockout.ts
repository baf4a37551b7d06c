import type { Failure } from "../../shared/api/failure.ts";

export const LOCKOUT_MS = 15 * 60_000;

const RATE_LIMIT_MARKS = [
  "429",
  "Too Many Requests",
  "rate limit",
  "Çok fazla",
  "rate limiting",
  "deneme",
  "RATE_LIMITED",
  "Rate limit exceeded",
];

export function isRateLimit(error: Failure | string): boolean {
  // `fallback` is the client's own text, which must never start a lockout.
  const text = typeof error === "string" ? error : JSON.stringify({ ...error, fallback: null });
  return RATE_LIMIT_MARKS.some((mark) => text.includes(mark));
}

/** An end that is further away than a whole lockout comes from a clock that was set back: it is ignored. */
export function secondsLeft(untilMs: number, nowMs: number): number {
  const leftMs = untilMs - nowMs;
  return leftMs > 0 && leftMs <= LOCKOUT_MS ? Math.ceil(leftMs / 1000) : 0;
}

export function countdownText(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
}
