/** One JSON line for each request. It never holds a body, a query, a token or a record id of the path. */
import { MOBILE_API } from "@quorvex/contracts/api/mobileApi";
import type { Route } from "@quorvex/contracts/api/route";
import type { Request, RequestHandler } from "express";
import { pino } from "pino";
import { jsonLines } from "../../../platform/log.ts";
import { findSession } from "../access/session.ts";
import { sha256 } from "../access/tokens.ts";

export const logger = pino({ base: null }, jsonLines);

const ROUTE_WORDS = new Set(
  Object.values(MOBILE_API)
    .flatMap((family: Record<string, Route>) => Object.values(family))
    .flatMap(({ path }) => path.split("/")),
);

const routePaths = new WeakMap<Request, string>();
let counter = 0;

/** Names the route in the request's log lines. */
export function noteRoute({ path }: Route): RequestHandler {
  return (req, _res, next) => {
    routePaths.set(req, path);
    next();
  };
}

/** An allow-list, because a token or an id can stand anywhere in a path that no route matches. */
function maskPath(url: string): string {
  const [path = ""] = url.split("?");
  return path
    .split("/", 10)
    .map((segment) => (ROUTE_WORDS.has(segment) ? segment : "*"))
    .join("/");
}

export function loggedPath(req: Request): string {
  return routePaths.get(req) ?? maskPath(req.originalUrl);
}

export const requestLog: RequestHandler = (req, res, next) => {
  counter = (counter + 1) % 1_000_000;
  const reqId = `${Date.now().toString(36)}-${counter.toString(36)}`;
  const startedAt = performance.now();
  res.once("finish", () => {
    const session = findSession(req);
    logger.info({
      reqId,
      method: req.method,
      path: loggedPath(req),
      status: res.statusCode,
      durMs: Math.round(performance.now() - startedAt),
      appVersion: req.get("x-app-version") ?? null,
      acc: session ? sha256(session.accountId).slice(0, 10) : null,
      did: session?.deviceId ?? null,
    });
  });
  next();
};
