/** How many requests an address may make in a fixed window, and where each limit counts. */
import type { Request, RequestHandler } from "express";
import { ipKeyGenerator, rateLimit, type Store } from "express-rate-limit";
import { clientIp, isLoopback } from "../../platform/clientAddress.ts";
import { logFor } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";
import { MongoRateStore } from "./mongoRateStore.ts";

const log = logFor("rateLimit");
const MINUTE_MS = 60_000;
const QUARTER_HOUR_MS = 15 * MINUTE_MS;
const TOO_MANY = "Çok fazla istek gönderdiniz, lütfen daha sonra tekrar deneyin.";
const TOO_MANY_ATTEMPTS =
  "Çok fazla deneme; 15 dakika sonra yeniden deneyin / Too many attempts; try again in 15 minutes";

export interface RateLimit {
  windowMs: number;
  /** Requests of one address in a window; a function is asked at each request. */
  max: number | (() => number);
  message?: string;
  /** Where the counts are kept; without one, in this process. */
  store?: Store;
  /** Requests that don't count. */
  skip?: (req: Request) => boolean;
  /** Whom a request counts for; without it, the client's address. */
  keyOf?: (req: Request) => string;
}

export function createAdvancedRateLimit(options: RateLimit): RequestHandler {
  const { windowMs, max, message = TOO_MANY, store, skip } = options;
  const keyOf = options.keyOf ?? ((req: Request) => ipKeyGenerator(clientIp(req)));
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
      res.status(429).json({ success: false, message, retryAfter: Math.ceil(windowMs / 1000) });
    },
  });
}

/** The limit of test runs may be raised, and of nothing else. */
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
 * Behind a proxy that hides its clients all of them would share one count, and ten sign-ins together would
 * lock everybody out. The lock of each sign-in address still guards those.
 */
function hasNoAddressOfItsOwn(req: Request): boolean {
  return isLoopback(clientIp(req));
}

/** Our own processes on this machine; their routers bring limits of their own. */
export function isInternalCall(req: Request): boolean {
  return req.path.startsWith("/internal/") && isLoopback(clientIp(req));
}

export const generalLimiter = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: raisable("GENERAL_RATE_MAX", 1_500),
  message: "Genel rate limit aşıldı - 15 dakikada 1500 istek",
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
  max: 20,
  message: "Auth rate limit aşıldı - 15 dakikada 20 istek",
  store: new MongoRateStore("auth"),
  skip: (req) => hasNoAddressOfItsOwn(req) || isCountedElsewhere(req),
});

export const loginLimiter = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: 10,
  message: "Login rate limit aşıldı - 15 dakikada 10 istek",
  store: new MongoRateStore("login"),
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
});

export const apiLimiter = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: raisable("API_RATE_MAX", 1_000),
  message: "API rate limit aşıldı - 15 dakikada 1000 istek",
});

export const uploadLimiter = createAdvancedRateLimit({
  windowMs: 60 * MINUTE_MS,
  max: 10,
  message: "Upload rate limit aşıldı - 1 saatte 10 istek",
});

export const botLimiter = createAdvancedRateLimit({
  windowMs: MINUTE_MS,
  max: 5,
  message: "Bot rate limit aşıldı - 1 dakikada 5 istek",
});
