/** The two ends of the main API's pipeline: body parsing, and the responses for unknown paths and errors. */
import express, { type ErrorRequestHandler, type Request, type RequestHandler } from "express";
import { authMiddleware, hasGenuineToken } from "../core/access/authMiddleware.ts";
import { UnreadableBody } from "../core/access/inputGuards.ts";
import { isInternalCall } from "../core/access/rateLimits.ts";
import { INVALID_ID, refuse, sendServerError, VALIDATION_FAILED } from "../platform/answers.ts";
import { clientIp } from "../platform/clientAddress.ts";
import { pingDatabase } from "../platform/database.ts";
import { logFor } from "../platform/log.ts";

const log = logFor("api");

/** A decompression error comes from zlib without the parser's `type`; it is the caller's fault too. */
function jsonParser(limit: number | string): RequestHandler {
  const parse = express.json({ limit });
  return (req, res, next) => {
    parse(req, res, (error?: unknown) => {
      next(error && bodyFault(error) === undefined ? new UnreadableBody("not decodable") : error);
    });
  };
}

const SMALL_BYTES = 100 * 1024;
/** For callers who aren't signed in. Parsing a much larger body can block the process for seconds. */
const parseSmallBody = jsonParser(SMALL_BYTES);
/** Large enough for the payslip HTML of a whole pay run. */
const parseLargeBody = jsonParser("16mb");

function mayBeLarge({ headers }: Request): boolean {
  const isOfUnknownLength = headers["transfer-encoding"] ?? headers["content-encoding"];
  return isOfUnknownLength !== undefined || Number(headers["content-length"]) > SMALL_BYTES;
}

export const parseBody: RequestHandler = async (req, res, next) => {
  const isForm = /^\/auth(?:\/|$)/iu.test(req.path) || !mayBeLarge(req);
  if (!isForm && (isInternalCall(req) || (await hasGenuineToken(req)))) {
    parseLargeBody(req, res, next);
  } else if (!isForm && req.get("authorization")) {
    // A caller whose session has expired should get 401, not "body too large".
    await authMiddleware(req, res, next);
  } else {
    parseSmallBody(req, res, next);
  }
};

/** Guards the routes that can't work without the database. */
export const needsDatabase: RequestHandler = async (_req, _res, next) => {
  await pingDatabase();
  next();
};

export const answerUnknownPath: RequestHandler = (req, res) => {
  log.info(`404 ${req.method} ${req.path} from ${clientIp(req)}, ${req.get("user-agent") ?? "-"}`);
  res.status(404).json({
    success: false,
    message: "Endpoint bulunamadı",
    error: "Not Found",
    path: req.path,
  });
};

/** The body parser's error type, such as "entity.too.large" or "entity.parse.failed". */
function bodyFault(err: unknown): string | undefined {
  if (err instanceof UnreadableBody) return err.message;
  const { type } = (err ?? {}) as { type?: unknown };
  return typeof type === "string" ? type : undefined;
}

/** Handles errors passed to `next`. Express recognises an error handler by its four arguments. */
export const answerError: ErrorRequestHandler = (err: unknown, req, res, _next) => {
  const fault = bodyFault(err);
  if (res.headersSent || (fault === undefined && !(err instanceof URIError))) {
    sendServerError(res, err, `${req.method} ${req.path}`);
  } else if (fault === "entity.too.large") {
    refuse(res, 413, {
      code: "BODY_TOO_LARGE",
      tr: "Gönderilen veri çok büyük.",
      en: "The data sent is too large.",
    });
  } else if (fault === undefined) {
    refuse(res, 400, INVALID_ID);
  } else {
    refuse(res, 400, VALIDATION_FAILED, { fields: ["body"] });
  }
};
