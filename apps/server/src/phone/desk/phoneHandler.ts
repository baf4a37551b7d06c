/** The frame of this folder's handlers: a `PhoneError` is answered as it is, any other error by the router's own rule. */
import type { Route } from "@quorvex/contracts/api/route";
import type { Response } from "express";
import { sendServerError } from "../../platform/requests/answers.ts";
import { logFor } from "../../platform/log.ts";
import {
  type Responder,
  type RouteData,
  type RouteHandler,
  routeHandler,
  type RouteRequest,
} from "../../platform/requests/routes.ts";
import { PhoneError, type PhoneRefusal, sendPhoneError } from "../services/phoneError.ts";

export type OnUnexpected = (res: Response, error: unknown, name: string) => unknown;

export const BAD_REQUEST: PhoneRefusal = [400, "MOBILE_BAD_REQUEST"];
export const SERVER_ERROR: PhoneRefusal = [500, "MOBILE_SERVER_ERROR"];

const stackOf = (error: unknown) => (error instanceof Error ? error.stack : error);

/** Logs `describe(error)` with the handler's name as the tag, and answers a fixed refusal. */
export function failWith(
  refusal: PhoneRefusal,
  describe: (error: unknown) => unknown = stackOf,
): OnUnexpected {
  return (res, error, name) => {
    logFor(name).error("failed:", describe(error));
    if (res.headersSent) res.end();
    else sendPhoneError(res, new PhoneError(refusal));
  };
}

/** For a handler that writes its own response. */
export function phoneHandler<R extends Route>(
  name: string,
  respond: Responder<R>,
  onUnexpected: OnUnexpected = sendServerError,
): RouteHandler<R> {
  return routeHandler<R>(name, respond, (res, error) =>
    error instanceof PhoneError ? sendPhoneError(res, error) : onUnexpected(res, error, name),
  );
}

/** For a handler that returns the `data` of the usual envelope. */
export function dataHandler<R extends Route>(
  name: string,
  respond: (req: RouteRequest<R>) => Promise<RouteData<R>>,
  onUnexpected?: OnUnexpected,
): RouteHandler<R> {
  const send: Responder<R> = async (req, typedRes) => {
    const res: Response = typedRes;
    const data = await respond(req);
    res.json({ success: true, data });
  };
  return phoneHandler<R>(name, send, onUnexpected);
}
