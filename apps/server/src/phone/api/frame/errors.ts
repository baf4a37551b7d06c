/** How refusals and unexpected errors become responses. An unexpected error's text never reaches the phone. */
import type { ErrorRequestHandler, Request, RequestHandler, Response } from "express";
import { wasTurnedAway } from "../../../platform/limits/accountTaskLimit.ts";
import { bothLanguages } from "../../../platform/requests/refused.ts";
import { BODY_REFUSALS } from "../../../platform/requests/bodies/bodyFault.ts";
import { PhoneError, sendPhoneError } from "../../services/phoneError.ts";
import { refusal, type RefusalName } from "./refusals.ts";
import { loggedPath } from "./requestLog.ts";

/** A full line of hashes takes about a minute. */
const BUSY_SECONDS = 60;

export function fail(res: Response, error: PhoneError): void {
  if (!res.headersSent) sendPhoneError(res, error);
}

function logError(prefix: string, req: Request, detail: string | undefined): void {
  console.error(`${prefix} ${req.method} ${loggedPath(req)} ${detail}`);
}

/** Sends a refusal as it is. Any other error is logged after `logPrefix`, and sent as `unexpected`. */
export function answerErrors(
  logPrefix: string,
  unexpected: RefusalName = "serverError",
): ErrorRequestHandler {
  return (error: unknown, req, res, _next) => {
    if (error instanceof PhoneError) {
      if (error.status >= 500) logError(logPrefix, req, error.code);
      return fail(res, error);
    }
    // The router could not decode a path parameter. Its message quotes the parameter, which may be a token.
    if (error instanceof URIError && "status" in error) return fail(res, refusal("notFound"));
    if (wasTurnedAway(error))
      return fail(res, refusal("rateLimited", { retryAfter: BUSY_SECONDS }));
    logError(logPrefix, req, error instanceof Error ? error.stack : String(error));
    fail(res, refusal(unexpected));
  };
}

export const notFound: RequestHandler = (_req, res) => fail(res, refusal("notFound"));

/** Logs only the kind of fault: the JSON parser's message quotes the body, which may hold a password. */
export const unreadableBody: ErrorRequestHandler = (
  error: { status?: number; type?: string },
  req,
  res,
  next,
) => {
  const { status = 500, type } = error;
  if (type === undefined) return next(error);
  logError("[mobile server-error]", req, type);
  const { code, message } = refusal(status < 500 ? "unreadableBody" : "serverError");
  // A text or a list that is too long. The user can shorten it.
  const known = status === 400 ? BODY_REFUSALS[type]?.refusal : undefined;
  fail(res, new PhoneError([status, code, known ? bothLanguages(known) : message]));
};

export const errorHandler = answerErrors("[mobile server-error]");
