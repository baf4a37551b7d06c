/** The two ends of the main API's pipeline: the reader of bodies, and the responses for unknown paths and errors. */
import { MAIN_API } from "@quorvex/contracts/api/mainApi";
import type { ErrorRequestHandler, Request, RequestHandler } from "express";
import { authMiddleware, tokenAccount } from "../core/access/authMiddleware.ts";
import { UnreadableBody } from "../core/access/inputGuards.ts";
import { isInternalCall } from "../core/access/rateLimits.ts";
import { INVALID_ID, sendServerError, VALIDATION_FAILED } from "../platform/requests/answers.ts";
import { refused, refusedInWords } from "../platform/requests/refused.ts";
import { clientIp } from "../platform/requests/clientAddress.ts";
import { pingDatabase } from "../platform/database/connection.ts";
import { logFor } from "../platform/log.ts";
import { BODY_REFUSALS } from "../platform/requests/bodies/bodyFault.ts";
import { readBodies } from "../platform/requests/bodies/readBodies.ts";

const log = logFor("api");

/** The internal routes are called by our other processes, which have no account. */
async function accountOf(req: Request): Promise<string | undefined> {
  return isInternalCall(req) ? "internal" : tokenAccount(req);
}

export const readBody = (): RequestHandler =>
  readBodies({
    routes: MAIN_API,
    accountOf,
    readerOf: tokenAccount,
    authenticate: authMiddleware,
  });

/** Guards the routes that can't work without the database. */
export const needsDatabase: RequestHandler = async (_req, _res, next) => {
  await pingDatabase();
  next();
};

export const answerUnknownPath: RequestHandler = (req, res) => {
  log.info(`404 ${req.method} ${req.path} from ${clientIp(req)}, ${req.get("user-agent") ?? "-"}`);
  refusedInWords(404, "Endpoint bulunamadı", { error: "Not Found", path: req.path }).send(res);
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
  const known = BODY_REFUSALS[fault ?? ""];
  if (res.headersSent || (fault === undefined && !(err instanceof URIError))) {
    sendServerError(res, err, `${req.method} ${req.path}`);
  } else if (known) {
    refused(known.status, known.refusal, { field: (err as { field?: string }).field }).send(res);
  } else if (fault === undefined) {
    refused(400, INVALID_ID).send(res);
  } else {
    refused(400, VALIDATION_FAILED, { fields: ["body"] }).send(res);
  }
};
