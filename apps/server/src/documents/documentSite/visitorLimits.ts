/** The rate limits of the document site's calls. Each process counts by itself and sends no headers. */
import type { Request, RequestHandler } from "express";
import { ipKeyGenerator, type Options, rateLimit } from "express-rate-limit";
import { hasSharedSecret } from "../../core/access/sharedSecret.ts";
import { clientIp } from "../../platform/requests/clientAddress.ts";
import { withCode } from "../../platform/requests/refused.ts";

const WINDOW_MS = 15 * 60_000;

/** Trust it only behind the shared-secret check: anybody can send the header. */
export function visitorAddress(req: Request): string {
  return req.get("x-viewer-ip") || clientIp(req);
}

function limiter(options: Partial<Options>): RequestHandler {
  return rateLimit({
    windowMs: WINDOW_MS,
    standardHeaders: false,
    legacyHeaders: false,
    handler: (_req, res) => withCode(429, "RATE_LIMITED").send(res),
    ...options,
  });
}

/** Routes that are given the same limiter share its count. */
export function perVisitor(limit: number): RequestHandler {
  return limiter({ limit, keyGenerator: visitorAddress });
}

/** Slows down guessing of the secret. The site's own calls all come from one address, and never count. */
export const withoutSecretLimit = limiter({
  limit: 30,
  keyGenerator: (req) => ipKeyGenerator(clientIp(req)),
  skip: (req) => hasSharedSecret(req, "PUBLIC_VIEWER_SECRET"),
});
