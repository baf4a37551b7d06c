/** Counts requests in a fixed window, for every API. Each API refuses in its own form. */
import type { NextFunction, Request, RequestHandler, Response } from "express";
import { type AugmentedRequest, ipKeyGenerator, rateLimit, type Store } from "express-rate-limit";
import { clientIp } from "../requests/clientAddress.ts";

export interface RequestLimit {
  windowMs: number;
  /** Requests allowed in a window. A function is called on every request. */
  max: number | ((req: Request) => number | Promise<number>);
  /** The key that a request is counted under. Defaults to the client's address. */
  keyOf?: (req: Request) => string | Promise<string>;
  /** Requests that don't count, and are never refused. */
  skip?: (req: Request) => boolean | Promise<boolean>;
  /** Where the counters are kept. Defaults to this process's memory. */
  store?: Store;
  /** Whether the answers say how many requests are left. */
  headers?: boolean;
  refuse: (req: Request, res: Response, next: NextFunction) => void;
}

/** An address of IPv6 stands for its network: one connection has billions of them. */
export const networkOf = (ip: string): string => ipKeyGenerator(ip);
export const addressOf = (req: Request): string => networkOf(clientIp(req));

/** When the window of a refused request ends. */
export function windowEnd(req: Request): Date | undefined {
  return (req as Partial<AugmentedRequest>).rateLimit?.resetTime;
}

/** Of the requests that a limit refuses in a window, only the first needs a line in the log: a flood would fill the disk. */
export function isFirstRefusal(req: Request): boolean {
  const { used = 0, limit = 0 } = (req as Partial<AugmentedRequest>).rateLimit ?? {};
  return used === limit + 1;
}

export function requestLimiter(limit: RequestLimit): RequestHandler {
  const { windowMs, max, keyOf = addressOf, skip, store, headers = true } = limit;
  return rateLimit({
    windowMs,
    limit: max,
    keyGenerator: keyOf,
    ...(skip && { skip }),
    ...(store && { store }),
    standardHeaders: headers && "draft-6",
    legacyHeaders: false,
    handler: limit.refuse,
  });
}
