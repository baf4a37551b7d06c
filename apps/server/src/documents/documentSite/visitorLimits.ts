/** The rate limits of the document site's calls. Each process counts by itself and sends no headers. */
import type { Request, RequestHandler } from "express";
import { hasSharedSecret } from "../../core/access/sharedSecret.ts";
import {
  networkOf,
  requestLimiter,
  type RequestLimit,
} from "../../platform/limits/requestLimit.ts";
import { clientIp } from "../../platform/requests/clientAddress.ts";
import { serveFor } from "../../platform/requests/requestMemory.ts";
import { refusedByCode } from "../../platform/requests/refused.ts";

const WINDOW_MS = 15 * 60_000;

/** Trust it only behind the shared-secret check: anybody can send the header. */
export function visitorAddress(req: Request): string {
  return req.get("x-viewer-ip") || clientIp(req);
}

const visitorNetwork = (req: Request): string => networkOf(visitorAddress(req));

/** Slow work takes turns by visitor, and not by the site. */
export const serveVisitor: RequestHandler = (req, _res, next) =>
  serveFor(visitorNetwork(req), next);

function limiter(limit: Pick<RequestLimit, "max" | "keyOf" | "skip">): RequestHandler {
  return requestLimiter({
    windowMs: WINDOW_MS,
    headers: false,
    refuse: (_req, res) => refusedByCode(429, "RATE_LIMITED").send(res),
    ...limit,
  });
}

/** Routes that are given the same limiter share its count. */
export function perVisitor(max: number): RequestHandler {
  return limiter({ max, keyOf: visitorNetwork });
}

/** Slows down guessing of the secret. The site's own calls all come from one address, and never count. */
export const withoutSecretLimit = limiter({
  max: 30,
  skip: (req) => hasSharedSecret(req, "PUBLIC_VIEWER_SECRET"),
});
