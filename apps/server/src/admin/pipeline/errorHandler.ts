/** The only place that answers a failed request. */
import type { ErrorRequestHandler, RequestHandler } from "express";
import { errors } from "jose";
import mongoose from "mongoose";
import { requestFault, SEARCH_TOO_LONG } from "../../platform/requests/answers.ts";
import { isDuplicateKey } from "../../platform/database/connection.ts";
import { messageOf } from "../../platform/log.ts";
import { BODY_REFUSALS } from "../../platform/requests/bodies/bodyFault.ts";
import { SearchTooLong } from "../../platform/database/searchPattern.ts";
import { ApiError } from "./ApiError.ts";
import { fail } from "./apiResponse.ts";
import { isProd, logger } from "./logger.ts";
import { validationFailed } from "./validate.ts";

/**
 * Has to be mounted after the routers, since it refuses whatever reaches it. Express passes the
 * throw on to errorHandler. `originalUrl` still has the mount prefix and the query, so the message
 * shows the full path that was called.
 */
export const notFound: RequestHandler = (req) => {
  throw ApiError.notFound(`Route not found: ${req.method} ${req.originalUrl}`, "NOT_FOUND");
};

/** A body that isn't JSON keeps its 500, by which callers may know it. */
function unreadableBody(error: unknown): ApiError | null {
  // Anything can be thrown, even null, and the fallback keeps the destructuring from failing.
  const { type, status } = (error ?? {}) as { type?: unknown; status?: unknown };
  const known = requestFault(error) ?? BODY_REFUSALS[String(type)];
  if (known) return new ApiError(known.status, known.refusal.en, known.refusal.code);
  if (typeof type !== "string" || type === "entity.parse.failed") return null;
  // Only client errors keep their own status: a 415 for an unknown encoding stays 415, while 500
  // and above goes on to be logged as a failure.
  if (typeof status !== "number" || status >= 500) return null;
  return new ApiError(status, "The request body could not be read", "BODY_UNREADABLE");
}

/**
 * Null means an unexpected failure, which errorHandler logs and answers with 500. Refusals are
 * answered without a log entry.
 */
function asRefusal(error: unknown): ApiError | null {
  if (error instanceof ApiError) return error;
  if (error instanceof mongoose.Error.ValidationError) {
    return validationFailed(
      Object.values(error.errors).map(({ path, message }) => ({ field: path, message })),
    );
  }
  if (isDuplicateKey(error)) {
    // A `keyValue` of { email: "x" } names "email". With a compound index only the first key is
    // named, and without any key the word "field" stands in.
    const [field = "field"] = Object.keys((error as { keyValue?: object }).keyValue ?? {});
    return ApiError.conflict(`Duplicate value for ${field}`, "DUPLICATE");
  }
  if (error instanceof errors.JOSEError) {
    return ApiError.unauthorized("Invalid or expired token", "TOKEN_INVALID");
  }
  if (error instanceof SearchTooLong) {
    return ApiError.badRequest(SEARCH_TOO_LONG.en, SEARCH_TOO_LONG.code);
  }
  return unreadableBody(error);
}

function logFailure(error: unknown): void {
  // The parser's message quotes the body, which may hold a password.
  if ((error as { type?: unknown } | null)?.type === "entity.parse.failed") {
    logger.error("[admin-api] a request body could not be parsed");
    return;
  }
  logger.error(messageOf(error), error instanceof Error ? error.stack : undefined);
}

/**
 * Express recognises an error handler by its four parameters, so `_next` must stay although
 * nothing calls it.
 */
export const errorHandler: ErrorRequestHandler = (error: unknown, _req, res, _next) => {
  const refusal = asRefusal(error);
  if (refusal) {
    fail(res, refusal.statusCode, refusal.message, refusal.code, refusal.details);
    return;
  }
  logFailure(error);
  // In production the caller gets a fixed text, and the real message is found only in the log.
  fail(res, 500, isProd() ? "Internal server error" : messageOf(error), "INTERNAL");
};
