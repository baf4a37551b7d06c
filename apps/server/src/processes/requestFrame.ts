/** Both ends of the main API's pipeline: reading the body, and the answers when no router gave one. */
import express, { type ErrorRequestHandler, type Request, type RequestHandler } from "express";
import { authMiddleware, hasGenuineToken } from "../core/access/authMiddleware.ts";
import { UnreadableBody } from "../core/access/inputGuards.ts";
import { isInternalCall } from "../core/access/rateLimits.ts";
import { INVALID_ID, refuse, sendServerError, VALIDATION_FAILED } from "../platform/answers.ts";
import { clientIp } from "../platform/clientAddress.ts";
import { hearDatabase } from "../platform/database.ts";
import { logFor } from "../platform/log.ts";

const log = logFor("api");

const SMALL_BYTES = 100 * 1024;
/** Forms of people who aren't signed in. Reading much more than that can keep the process busy for seconds. */
const parseSmallBody = express.json({ limit: SMALL_BYTES });
/** Admits the pages of a whole pay run's payslips. */
const parseLargeBody = express.json({ limit: "16mb" });

function mayBeLarge({ headers }: Request): boolean {
  const isOfUnknownLength = headers["transfer-encoding"] ?? headers["content-encoding"];
  return isOfUnknownLength !== undefined || Number(headers["content-length"]) > SMALL_BYTES;
}

export const parseBody: RequestHandler = async (req, res, next) => {
  const isForm = /^\/auth(?:\/|$)/iu.test(req.path) || !mayBeLarge(req);
  if (!isForm && (isInternalCall(req) || (await hasGenuineToken(req)))) {
    parseLargeBody(req, res, next);
  } else if (!isForm && req.get("authorization")) {
    // Whose session has ended is to learn that, and not that the pay run is too large.
    await authMiddleware(req, res, next);
  } else {
    parseSmallBody(req, res, next);
  }
};

/** What is behind it can do nothing without the database. */
export const needsDatabase: RequestHandler = async (_req, _res, next) => {
  await hearDatabase();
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

/** The body reader names its kinds of error: "entity.too.large", "entity.parse.failed" and so on. */
function bodyFault(err: unknown): string | undefined {
  if (err instanceof UnreadableBody) return err.message;
  const { type } = (err ?? {}) as { type?: unknown };
  return typeof type === "string" ? type : undefined;
}

/** What a guard or handler passes on instead of answering. Express knows it by its four arguments. */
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
