/** Guards of the routers that only our other processes on this machine may call. */
import type { Request, RequestHandler, Response } from "express";
import { requestLimiter } from "../../platform/limits/requestLimit.ts";
import { clientIp, isLoopback } from "../../platform/requests/clientAddress.ts";
import { refusedByCode } from "../../platform/requests/refused.ts";

export function forbid(res: Response, code: string): void {
  refusedByCode(403, code, { message: "Forbidden" }).send(res);
}

/** A request that the reverse proxy forwards has the outside client's address, and is refused. */
export function loopbackOnly(code: string): RequestHandler {
  return (req, res, next) => (isLoopback(clientIp(req)) ? next() : forbid(res, code));
}

/**
 * Counts requests in this process's memory: those of each caller, or those with the same `keyOf`. `max` is read on every
 * request.
 */
export function perMinuteLimit(
  code: string,
  max: () => number,
  keyOf?: (req: Request) => string,
): RequestHandler {
  return requestLimiter({
    windowMs: 60_000,
    max,
    keyOf,
    headers: false,
    refuse: (_req, res) => refusedByCode(429, code).send(res),
  });
}
