/**
 * Reads JSON bodies. Each is measured before it is parsed, because a small text can become a hundred times as much
 * in memory, and it is read when the process has memory for it. Of the reads and the requests without a body, each
 * person has a few at once.
 */
import { type BodyLimit, USUAL_BODY } from "@quorvex/contracts/api/route";
import express, { type Request, type RequestHandler, type Response } from "express";
import { addressOf } from "../../limits/requestLimit.ts";
import { settings } from "../../settings.ts";
import { BodyFault } from "./bodyFault.ts";
import { bodyLimits, type RouteTable } from "./bodyLimits.ts";
import { measureJson } from "./measureJson.ts";
import { type BodySize, RequestMemory } from "../requestMemory.ts";

const MB = 1024 * 1024;
/** Their largest form is the registration. */
const OF_STRANGERS: BodyLimit = { ...USUAL_BODY, maxMb: 0.1, maxValues: 200 };
/** A larger form may be allowed to somebody who is signed in. */
const TOO_LARGE = new Set<unknown>(["entity.too.large", "text.too.long", "list.too.long"]);

export interface BodyReader {
  /** Their declarations say what a body may hold. */
  routes: RouteTable;
  /** Whose genuine token the request carries; undefined for a stranger. */
  accountOf: (req: Request) => Promise<string | undefined>;
  /** The same for reads, if it differs: our own processes read for many people. */
  readerOf?: (req: Request) => Promise<string | undefined>;
  /**
   * The API's check of a token. Somebody whose session has ended must learn that, and not that the form is too large
   * for a stranger.
   */
  authenticate: RequestHandler;
  /** Also takes forms that a browser sends by itself. */
  takesForms?: boolean;
}

/** The most that a body can hold, as far as its headers tell. */
function mostOf({ headers }: Request, { maxMb, maxValues }: BodyLimit): BodySize {
  const isKnown = headers["content-length"] !== undefined && !headers["content-encoding"];
  const bytes = isKnown ? Number(headers["content-length"]) : maxMb * MB;
  if (bytes > maxMb * MB) throw new BodyFault("entity.too.large");
  return { bytes, values: Math.min(maxValues, bytes / 2) };
}

const isRead = ({ method }: Request): boolean => method === "GET" || method === "HEAD";

type Check = (body: Buffer, encoding: string | null) => void;

function parserOf(req: Request, maxBytes: number, check: Check): RequestHandler {
  if (req.is("urlencoded")) {
    return express.urlencoded({
      extended: true,
      limit: OF_STRANGERS.maxMb * MB,
      parameterLimit: OF_STRANGERS.maxValues,
    });
  }
  return express.json({
    limit: maxBytes,
    verify: (_req, _res, body, encoding) => check(body, encoding),
  });
}

/** An error of decompression has no `type`. */
function asFault(error: unknown): Error {
  return error instanceof Error && "type" in error ? error : new BodyFault("entity.unreadable");
}

/** Rejects with the parser's error, or when the body doesn't arrive in time. */
async function parse(parser: RequestHandler, req: Request, res: Response): Promise<void> {
  let timer: NodeJS.Timeout | undefined;
  try {
    await new Promise<void>((resolve, reject) => {
      timer = setTimeout(() => {
        // The rest of the body must not be taken for the next request.
        res.set("connection", "close").once("finish", () => req.destroy());
        reject(new BodyFault("request.too.slow"));
      }, settings().BODY_TIMEOUT_MS);
      void parser(req, res, (error?: unknown) => (error ? reject(asFault(error)) : resolve()));
    });
  } finally {
    clearTimeout(timer);
  }
}

export function readBodies(reader: BodyReader): RequestHandler {
  const { routes, accountOf, readerOf = accountOf, authenticate, takesForms = false } = reader;
  const limitOf = bodyLimits(routes);
  const memory = new RequestMemory();
  const types = ["application/json", ...(takesForms ? ["urlencoded"] : [])];

  /** False if the client has gone. */
  async function read(req: Request, res: Response, account: string | undefined): Promise<boolean> {
    const limit = account === undefined ? OF_STRANGERS : limitOf(req.method, req.path);
    const caller = { account, address: addressOf(req) };
    const reservation = await memory.reserve(res, caller, mostOf(req, limit));
    if (!reservation) return false;
    const check: Check = (body, encoding) => {
      // Other encodings can hide brackets.
      if (encoding !== "utf-8") throw new BodyFault("charset.unsupported");
      reservation.shrinkTo({ bytes: body.length, values: measureJson(body, limit) });
    };
    await parse(parserOf(req, limit.maxMb * MB, check), req, res);
    return true;
  }

  return async (req, res, next) => {
    // What a read carries isn't looked at.
    if (isRead(req) || !req.is(types)) {
      const person = await readerOf(req);
      if (person === undefined || (await memory.reserveRead(res, person))) {
        memory.serve(res, person ?? addressOf(req), next);
      }
      return;
    }
    const account = await accountOf(req);
    try {
      if (await read(req, res, account)) memory.serve(res, account ?? addressOf(req), next);
    } catch (error) {
      const isTooLarge = TOO_LARGE.has((error as { type?: unknown } | null)?.type);
      if (!isTooLarge || account !== undefined || !req.get("authorization")) throw error;
      await authenticate(req, res, () => next(error));
    }
  };
}
