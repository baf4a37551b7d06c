/**
 * The API's rate limits. Each counts requests in a fixed window. A signed-in person counts alone, because an address
 * can be a whole office; what strangers may do counts by their address.
 */
import { textOf } from "@quorvex/rules/rti/fieldText";
import type { Request, RequestHandler } from "express";
import { clientIp, isLoopback } from "../../platform/requests/clientAddress.ts";
import {
  addressOf,
  isFirstRefusal,
  requestLimiter,
  type RequestLimit,
  windowEnd,
} from "../../platform/limits/requestLimit.ts";
import { logFor } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";
import { tokenAccount, tokenOwner } from "./authMiddleware.ts";
import { AddressHits } from "./addressHits.ts";
import { MongoRateStore } from "./mongoRateStore.ts";
import { callerId } from "./signedInRequest.ts";
import { SignIns } from "./signIns.ts";

const log = logFor("rateLimit");
const MINUTE_MS = 60_000;
const QUARTER_HOUR_MS = 15 * MINUTE_MS;
const DAY_MS = 24 * 60 * MINUTE_MS;
const TOO_MANY = "Çok fazla istek gönderdiniz, lütfen daha sonra tekrar deneyin.";
const TOO_MANY_ATTEMPTS =
  "Çok fazla deneme; 15 dakika sonra yeniden deneyin / Too many attempts; try again in 15 minutes";

export interface RateLimit extends Omit<RequestLimit, "max" | "headers" | "refuse"> {
  /** Requests allowed in a window. A function is called on every request. */
  max: number | (() => number);
  message?: string;
  /** Added to the 429 body with the time when it goes on, for routes whose refusals carry a code. */
  code?: string;
}

async function accountOrAddress(req: Request): Promise<string> {
  return (await tokenOwner(req)) ?? addressOf(req);
}

export function createAdvancedRateLimit(options: RateLimit): RequestHandler {
  const { max, message = TOO_MANY, code, ...limit } = options;
  const limitNow = typeof max === "number" ? () => max : max;
  return requestLimiter({
    ...limit,
    max: limitNow,
    refuse: (req, res) => {
      if (isFirstRefusal(req)) {
        const who = `${clientIp(req)} ${req.method} ${req.path} (${req.get("user-agent") ?? "-"})`;
        log.warn(`${who}: over ${limitNow()} in ${limit.windowMs} ms: ${message}`);
      }
      const retryAfter = Math.ceil(limit.windowMs / 1000);
      const resumesAt = code && windowEnd(req);
      res.status(429).json({ success: false, code, message, retryAfter, resumesAt });
    },
  });
}

/** The handlers of a route that stores something large: each person may do it `max` times in 24 hours. */
export function dailyLimit(
  store: MongoRateStore,
  limit: Pick<RateLimit, "max" | "message" | "code">,
): RequestHandler[] {
  /** What is refused has stored nothing. Somebody who hangs up may have, so only a whole answer is looked at. */
  const uncountRefused: RequestHandler = (req, res, next) => {
    res.once("finish", () => {
      if (res.statusCode >= 400) void store.decrement(callerId(req));
    });
    next();
  };
  return [
    createAdvancedRateLimit({ ...limit, windowMs: DAY_MS, store, keyOf: callerId }),
    uncountRefused,
  ];
}

/** A limit that a setting can raise, but only when NODE_ENV is "test". */
function raisable(
  variable: "GENERAL_RATE_MAX" | "AUTH_RATE_MAX" | "PAYROLL_RATE_MAX" | "API_RATE_MAX",
  usual: number,
): () => number {
  return () => {
    const raised = Number(settings()[variable]);
    return settings().NODE_ENV === "test" && raised > 0 ? raised : usual;
  };
}

/**
 * Behind a proxy that doesn't forward client addresses, all users would share one counter and ten
 * sign-ins would lock everybody out. The lockout per e-mail address still protects those sign-ins.
 */
function hasNoAddressOfItsOwn(req: Request): boolean {
  return isLoopback(clientIp(req));
}

/** A call from one of our own processes on this machine. The internal routers have their own limits. */
export function isInternalCall(req: Request): boolean {
  return req.path.startsWith("/internal/") && isLoopback(clientIp(req));
}

export const generalLimiter = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: raisable("GENERAL_RATE_MAX", 1_500),
  message: "Genel rate limit aşıldı - 15 dakikada 1500 istek",
  keyOf: accountOrAddress,
  skip: isInternalCall,
});

const PASSWORD_MAIL_PATHS = /^\/password\/(?:forgot|reset)(?:\/|$)/u;
const SIGN_IN = /^\/login\/?$/iu;
/** Sends a mail to an address that may be anybody's. */
const REGISTRATION = /^\/register\/?$/iu;
const EMAIL_PATHS = new Set(["/email/verify", "/email/verify/check", "/email/resend"]);

/** Requests under /auth that other limiters count. */
function isCountedElsewhere(req: Request): boolean {
  const { method, path } = req;
  const isOther = PASSWORD_MAIL_PATHS.test(path) || EMAIL_PATHS.has(path) || SIGN_IN.test(path);
  return method === "POST" && isOther;
}

const AUTH = {
  windowMs: QUARTER_HOUR_MS,
  max: raisable("AUTH_RATE_MAX", 20),
  message: "Auth rate limit aşıldı - 15 dakikada 20 istek",
};
const LOGIN = {
  windowMs: QUARTER_HOUR_MS,
  max: 10,
  message: "Login rate limit aşıldı - 15 dakikada 10 istek",
};

const othersHits = new MongoRateStore("auth");

export const authLimiter = createAdvancedRateLimit({
  ...AUTH,
  store: othersHits,
  keyOf: (req) => (REGISTRATION.test(req.path) ? addressOf(req) : accountOrAddress(req)),
  skip: (req) => hasNoAddressOfItsOwn(req) || isCountedElsewhere(req),
});

/** A registration that a busy server turns away is taken back: it has to be sent again. */
export const forgetTurnedAway: RequestHandler = (req, res, next) => {
  res.once("finish", () => {
    if (res.statusCode === 503) void othersHits.decrement(addressOf(req));
  });
  next();
};

const accountHits = new MongoRateStore("login");
const [authHits, loginHits] = [new AddressHits("auth"), new AddressHits("login")];

export const signIns = new SignIns({
  name: "signed-in",
  emailOf: ({ body }) => textOf((body as { email?: unknown }).email),
  strangersAtOnce: 1,
  skip: hasNoAddressOfItsOwn,
  hitsOfAccounts: accountHits,
  hitsOfAddresses: [authHits, loginHits],
});

const OF_STRANGERS = { keyOf: signIns.strangerKeyOf, skip: signIns.isKnown };

/** They need the body, to know whose sign-in it is. */
export const signInLimiters: readonly RequestHandler[] = [
  createAdvancedRateLimit({
    ...LOGIN,
    store: accountHits,
    keyOf: signIns.keyOf,
    skip: hasNoAddressOfItsOwn,
  }),
  signIns.inTurn,
  createAdvancedRateLimit({ ...AUTH, ...OF_STRANGERS, store: authHits }),
  createAdvancedRateLimit({ ...LOGIN, ...OF_STRANGERS, store: loginHits }),
];

export const passwordForgotLimiter = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: 10,
  message:
    "Çok fazla şifre sıfırlama isteği; 15 dakika sonra yeniden deneyin / Too many password reset requests; try again in 15 minutes",
});

export const passwordResetLimiter = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: 20,
  message: TOO_MANY_ATTEMPTS,
});

export const emailVerifyLimiter = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: 20,
  message: TOO_MANY_ATTEMPTS,
  store: new MongoRateStore("email-verify"),
  skip: hasNoAddressOfItsOwn,
});

/**
 * What signed-in people read counts towards the general limit alone. A pay run reads five times as often as it writes, so
 * an ordinary payday would use up the limits of what can change something.
 */
async function isReading(req: Request): Promise<boolean> {
  return req.method === "GET" && (await tokenAccount(req)) !== undefined;
}

export const payrollLimiter = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: raisable("PAYROLL_RATE_MAX", 200),
  message: "Payroll rate limit aşıldı - 15 dakikada 200 istek",
  keyOf: accountOrAddress,
  skip: isReading,
});

export const apiLimiter = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: raisable("API_RATE_MAX", 1_000),
  message: "API rate limit aşıldı - 15 dakikada 1000 istek",
  keyOf: accountOrAddress,
  skip: isReading,
});
