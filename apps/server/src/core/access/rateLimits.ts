/**
 * The API's rate limits. Each counts requests in a fixed window. A signed-in person counts alone, because an address
 * can be a whole office; what strangers may do counts by their address.
 */
import type { Request, RequestHandler } from "express";
import { ipKeyGenerator, rateLimit, type Store } from "express-rate-limit";
import { clientIp, isLoopback } from "../../platform/requests/clientAddress.ts";
import { logFor } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";
import { tokenAccount } from "./authMiddleware.ts";
import { MongoRateStore } from "./mongoRateStore.ts";

const log = logFor("rateLimit");
const MINUTE_MS = 60_000;
const QUARTER_HOUR_MS = 15 * MINUTE_MS;
const TOO_MANY = "Çok fazla istek gönderdiniz, lütfen daha sonra tekrar deneyin.";
const TOO_MANY_ATTEMPTS =
  "Çok fazla deneme; 15 dakika sonra yeniden deneyin / Too many attempts; try again in 15 minutes";

export interface RateLimit {
  windowMs: number;
  /** Requests allowed in a window. A function is called on every request. */
  max: number | (() => number);
  message?: string;
  /** Added to the 429 body, for routes whose refusals carry a code. */
  code?: string;
  /** Where the counters are kept. Defaults to this process's memory. */
  store?: Store;
  /** Requests that don't count. */
  skip?: (req: Request) => boolean;
  /** The key that a request is counted under. Defaults to the client's IP address. */
  keyOf?: (req: Request) => string | Promise<string>;
}

const addressOf = (req: Request): string => ipKeyGenerator(clientIp(req));

async function accountOrAddress(req: Request): Promise<string> {
  return (await tokenAccount(req)) ?? addressOf(req);
}

export function createAdvancedRateLimit(options: RateLimit): RequestHandler {
  const { windowMs, max, message = TOO_MANY, code, store, skip, keyOf = addressOf } = options;
  const limit = typeof max === "number" ? () => max : max;
  return rateLimit({
    windowMs,
    limit,
    ...(store && { store }),
    ...(skip && { skip }),
    standardHeaders: "draft-6",
    legacyHeaders: false,
    keyGenerator: keyOf,
    handler: (req, res) => {
      const who = `${clientIp(req)} ${req.method} ${req.path} (${req.get("user-agent") ?? "-"})`;
      log.warn(`${who}: over ${limit()} in ${windowMs} ms: ${message}`);
      res
        .status(429)
        .json({ success: false, code, message, retryAfter: Math.ceil(windowMs / 1000) });
    },
  });
}

/** A limit that a setting can raise, but only when NODE_ENV is "test". */
function raisable(
  variable: "GENERAL_RATE_MAX" | "PAYROLL_RATE_MAX" | "API_RATE_MAX",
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
const EMAIL_PATHS = new Set(["/email/verify", "/email/verify/check", "/email/resend"]);

/** Paths under /auth that have a limiter of their own. */
function isCountedElsewhere(req: Request): boolean {
  return req.method === "POST" && (PASSWORD_MAIL_PATHS.test(req.path) || EMAIL_PATHS.has(req.path));
}

export const authLimiter = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: 400,
  message: "Auth rate limit aşıldı - 15 dakikada 400 istek",
  store: new MongoRateStore("auth"),
  keyOf: accountOrAddress,
  skip: (req) => hasNoAddressOfItsOwn(req) || isCountedElsewhere(req),
});

/** Enough for an office that starts work. Wrong passwords also lock their e-mail address, after far fewer. */
export const loginLimiter = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: 200,
  message: "Login rate limit aşıldı - 15 dakikada 200 istek",
  store: new MongoRateStore("login"),
  skip: hasNoAddressOfItsOwn,
});

/** Each registration sends a mail to an address that may be anybody's. */
export const registrationLimiter = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: 20,
  message: TOO_MANY_ATTEMPTS,
  store: new MongoRateStore("register"),
  skip: hasNoAddressOfItsOwn,
});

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

export const payrollLimiter = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: raisable("PAYROLL_RATE_MAX", 200),
  message: "Payroll rate limit aşıldı - 15 dakikada 200 istek",
  keyOf: accountOrAddress,
});

export const apiLimiter = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: raisable("API_RATE_MAX", 1_000),
  message: "API rate limit aşıldı - 15 dakikada 1000 istek",
  keyOf: accountOrAddress,
});
