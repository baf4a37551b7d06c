/** Request limits for each client address, counted in this process's memory. */
import type { RequestHandler } from "express";
import { requestLimiter, type RequestLimit } from "../../platform/limits/requestLimit.ts";
import { oncePerRequest } from "../../platform/requests/oncePerRequest.ts";
import { settings } from "../../platform/settings.ts";
import { bearerToken, verifyAccessToken } from "../auth/jwt.ts";
import { ApiError } from "./ApiError.ts";

const MINUTE_MS = 60_000;
const TOO_MANY_REQUESTS = "Too many requests, please try again later";

function limiter(message: string, limit: Omit<RequestLimit, "refuse">): RequestHandler {
  return requestLimiter({
    ...limit,
    refuse: (_req, _res, next) => next(ApiError.tooManyRequests(message, "RATE_LIMITED")),
  });
}

/** Whose valid token the request has. Checks the token alone, so that signed-in traffic costs no database read. */
export const tokenAccount = oncePerRequest(async (req) => {
  const token = bearerToken(req);
  return token === null ? undefined : (await verifyAccessToken(token).catch(() => null))?.sub;
});

/** Limits anonymous traffic only. The silent refresh has a budget of its own. */
export function apiLimiter(): RequestHandler {
  return limiter(TOO_MANY_REQUESTS, {
    windowMs: settings().RATE_LIMIT_WINDOW_MS,
    max: settings().RATE_LIMIT_MAX,
    skip: async (req) => req.path === "/auth/refresh" || (await tokenAccount(req)) !== undefined,
  });
}

export const authLimiter = limiter("Too many attempts, please try again later", {
  windowMs: 15 * MINUTE_MS,
  max: 20,
});

export const refreshLimiter = limiter(TOO_MANY_REQUESTS, { windowMs: 15 * MINUTE_MS, max: 120 });

/** One budget for FPS and EPS validations and schema uploads together. */
export const fpsLimiter = limiter("Too many validation requests, please slow down", {
  windowMs: 5 * MINUTE_MS,
  max: 40,
});
