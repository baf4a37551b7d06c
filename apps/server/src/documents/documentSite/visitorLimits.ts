/** The rate limits of the document site's calls. Each process counts by itself and sends no headers. */
import type { Request, RequestHandler } from "express";
import { MemoryStore, type Options } from "express-rate-limit";
import { hasSharedSecret } from "../../core/access/sharedSecret.ts";
import {
  networkOf,
  requestLimiter,
  type RequestLimit,
} from "../../platform/limits/requestLimit.ts";
import { clientIp } from "../../platform/requests/clientAddress.ts";
import { serveFor } from "../../platform/requests/requestMemory.ts";
import { refusedByCode } from "../../platform/requests/refused.ts";
import { grantOpens } from "../publicLinks/grants.ts";

const WINDOW_MS = 15 * 60_000;

/** Trust it only behind the shared-secret check: anybody can send the header. */
export function visitorAddress(req: Request): string {
  return req.get("x-viewer-ip") || clientIp(req);
}

const visitorNetwork = (req: Request): string => networkOf(visitorAddress(req));

/** Slow work takes turns by visitor, and not by the site. */
export const serveVisitor: RequestHandler = (req, _res, next) =>
  serveFor(visitorNetwork(req), next);

export const TOO_MANY = refusedByCode(429, "RATE_LIMITED");

function limiter(limit: Pick<RequestLimit, "max" | "keyOf" | "skip" | "store">): RequestHandler {
  return requestLimiter({
    windowMs: WINDOW_MS,
    headers: false,
    refuse: (_req, res) => TOO_MANY.send(res),
    ...limit,
  });
}

/** Routes that are given the same limiter share its count. */
export function perVisitor(max: number): RequestHandler {
  return limiter({ max, keyOf: visitorNetwork });
}

const MAX_READS = 300;
const reads = new MemoryStore();
/** What a visitor's connection asks for: links that it hasn't opened yet, right answers and downloads. */
export const readLimit = limiter({ max: MAX_READS, keyOf: visitorNetwork, store: reads });

/** A connection can be a whole firm. Whoever reloads an opened link uses up nobody else's reads. */
const openedLimit = limiter({
  max: MAX_READS,
  keyOf: (req) => `${visitorNetwork(req)} ${(req.body as { token: string }).token}`,
});

export const viewLimit: RequestHandler = async (req, res, next) => {
  const { grant, token } = (req.body ?? {}) as { grant?: unknown; token?: unknown };
  const isOpened = await grantOpens(grant, token);
  return (isOpened ? openedLimit : readLimit)(req, res, next);
};

const MAX_WRONG_ANSWERS = 30;
/** To all links together. */
const wrongAnswers = new MemoryStore();
wrongAnswers.init({ windowMs: WINDOW_MS } as Options);

async function hasGuessed(visitor: string): Promise<boolean> {
  const { totalHits = 0 } = (await wrongAnswers.get(visitor)) ?? {};
  return totalHits >= MAX_WRONG_ANSWERS;
}

export const guessLimit: RequestHandler = async (req, res, next) => {
  if (await hasGuessed(visitorNetwork(req))) TOO_MANY.send(res);
  else next();
};

/**
 * Call it before the visitor learns whether an answer is right, and say nothing if it returns false: so guesses at the
 * same moment learn no more than others. A wrong answer doesn't count as a read.
 */
export async function countAnswer(req: Request, isRight: boolean): Promise<boolean> {
  const visitor = visitorNetwork(req);
  if (isRight) return !(await hasGuessed(visitor));
  const { totalHits } = await wrongAnswers.increment(visitor);
  await reads.decrement(visitor);
  return totalHits <= MAX_WRONG_ANSWERS;
}

/** Slows down guessing of the secret. The site's own calls all come from one address, and never count. */
export const withoutSecretLimit = limiter({
  max: 30,
  skip: (req) => hasSharedSecret(req, "PUBLIC_VIEWER_SECRET"),
});
