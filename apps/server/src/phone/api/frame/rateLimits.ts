/** The mobile API's rate limits. The counters are in the database, so that all instances count together. */
import type { Request, RequestHandler } from "express";
import { ipKeyGenerator, rateLimit } from "express-rate-limit";
import { MongoRateStore } from "../../../core/access/mongoRateStore.ts";
import { clientIp } from "../../../platform/clientAddress.ts";
import { settings } from "../../../platform/settings.ts";
import { findSession } from "../access/session.ts";
import { fail } from "./errors.ts";
import { refusal } from "./refusals.ts";

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;

interface Limit {
  windowMs: number;
  max: number;
  keyBy?: "ip" | "account";
}

export function limitsAreOff(): boolean {
  return settings().NODE_ENV === "test" && settings().MOBILE_RATE_DISABLE === "1";
}

function keyOf(req: Request, keyBy: Limit["keyBy"]): string {
  const session = keyBy === "account" && findSession(req);
  return session ? `acc:${session.accountId}` : `ip:${ipKeyGenerator(clientIp(req))}`;
}

function make(name: string, { windowMs, max, keyBy }: Limit): RequestHandler {
  return rateLimit({
    windowMs,
    limit: max,
    store: new MongoRateStore(`mob:${name}`),
    standardHeaders: "draft-6",
    legacyHeaders: false,
    skip: limitsAreOff,
    keyGenerator: (req) => keyOf(req, keyBy),
    handler: (_req, res) =>
      fail(res, refusal("rateLimited", { retryAfter: Math.ceil(windowMs / 1000) })),
  });
}

const WRONG_PASSWORDS = 10;
const wrongPasswords = new MongoRateStore("mob:wrongpw");
wrongPasswords.init({ windowMs: 15 * MINUTE_MS });

/**
 * Checks a signed-in person's current password. Counted before the check, so that guesses at the same moment
 * count too. Signing in has its own limit.
 */
export async function limitGuesses(
  accountId: string,
  check: () => Promise<boolean>,
): Promise<boolean> {
  if (limitsAreOff()) return check();
  const { totalHits, resetTime } = await wrongPasswords.increment(accountId);
  if (totalHits > WRONG_PASSWORDS) {
    const waitMs = (resetTime?.getTime() ?? Date.now()) - Date.now();
    throw refusal("rateLimited", { retryAfter: Math.max(1, Math.ceil(waitMs / 1000)) });
  }
  const isRight = await check();
  if (isRight) await wrongPasswords.resetKey(accountId);
  return isRight;
}

/** Routes that use the same limiter share its count. */
export const limiters = {
  general: make("general", { windowMs: 5 * MINUTE_MS, max: 300 }),
  login: make("login", { windowMs: 15 * MINUTE_MS, max: 10 }),
  refresh: make("refresh", { windowMs: HOUR_MS, max: 60 }),
  passwordForgot: make("pwforgot", { windowMs: HOUR_MS, max: 5 }),
  requests: make("requests", { windowMs: HOUR_MS, max: 10, keyBy: "account" }),
  requestReplies: make("requestReplies", { windowMs: 10 * MINUTE_MS, max: 20, keyBy: "account" }),
  chat: make("chat", { windowMs: 10_000, max: 8, keyBy: "account" }),
  uploadPresign: make("presign", { windowMs: HOUR_MS, max: 30, keyBy: "account" }),
  download: make("download", { windowMs: HOUR_MS, max: 30, keyBy: "account" }),
  /** The main API grants all phones together 120 calls a minute for each group of these routes. */
  mainApi: make("mainapi", { windowMs: MINUTE_MS, max: 20, keyBy: "account" }),
  hours: make("hours", { windowMs: HOUR_MS, max: 60, keyBy: "account" }),
  stepUp: make("stepup", { windowMs: 15 * MINUTE_MS, max: 10, keyBy: "account" }),
};
