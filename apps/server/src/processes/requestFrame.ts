/** Both ends of the main API's pipeline: reading the body, and the answers when no router gave one. */
import express, { type ErrorRequestHandler, type RequestHandler } from "express";
import { UnreadableBody } from "../access/inputGuards.ts";
import { INVALID_ID, refuse, sendServerError, VALIDATION_FAILED } from "../platform/answers.ts";
import { clientIp } from "../platform/clientAddress.ts";
import { logFor } from "../platform/log.ts";

const log = logFor("api");

/** Forms of people who aren't signed in yet. */
const parseSmallBody = express.json({ limit: "100kb" });
/** Admits the pages of a whole pay run's payslips. */
const parseLargeBody = express.json({ limit: "16mb" });

export const parseBody: RequestHandler = (req, res, next) => {
  const parse = /^\/auth(?:\/|$)/iu.test(req.path) ? parseSmallBody : parseLargeBody;
  parse(req, res, next);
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
