/** Guards of the routers that only our other processes on this machine may call. */
import type { RequestHandler, Response } from "express";
import { ipKeyGenerator, rateLimit } from "express-rate-limit";
import { clientIp, isLoopback } from "../../platform/requests/clientAddress.ts";

export function forbid(res: Response, code: string): void {
  res.status(403).json({ success: false, code, message: "Forbidden" });
}

/** A request that the reverse proxy forwards has the outside client's address, and is refused. */
export function loopbackOnly(code: string): RequestHandler {
  return (req, res, next) => (isLoopback(clientIp(req)) ? next() : forbid(res, code));
}

/** Counts each caller's requests in this process's memory. `max` is read on every request. */
export function perMinuteLimit(code: string, max: () => number): RequestHandler {
  return rateLimit({
    windowMs: 60_000,
    limit: max,
    standardHeaders: false,
    legacyHeaders: false,
    keyGenerator: (req) => ipKeyGenerator(clientIp(req)),
    handler: (_req, res) => res.status(429).json({ success: false, code }),
  });
}
