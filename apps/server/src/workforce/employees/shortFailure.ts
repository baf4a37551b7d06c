/** For routes whose clients expect a short body, not the standard one, after an unexpected error. */
import type { Route } from "@quorvex/contracts/api/route";
import {
  isCastError,
  isValidationError,
  sendServerError,
} from "../../platform/requests/answers.ts";
import { type Responder, routeHandler, type RouteHandler } from "../../platform/requests/routes.ts";

const SERVER_ERROR_TEXT = "Sunucu hatası / Server error";

/** Errors caused by the request, such as a malformed id, still get the standard 400. */
export function withShortFailure<R extends Route>(
  name: string,
  respond: Responder<R>,
  failure: Readonly<Record<string, unknown>> = { success: false, message: SERVER_ERROR_TEXT },
): RouteHandler<R> {
  return routeHandler<R>(name, respond, (res, error) => {
    if (isCastError(error) || isValidationError(error)) {
      sendServerError(res, error, name);
      return;
    }
    console.error(`[${name}]`, error instanceof Error ? error.stack : error);
    if (!res.headersSent) res.status(500).json(failure);
  });
}
