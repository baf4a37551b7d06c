/*
 * Wraps route handlers so that they run only with a resolved actor. A family of routes fixes its
 * refusal and error handler once, then gives each route a name and a function, which receives the
 * actor found from the caller's id as its third argument.
 */
import type { Route } from "@quorvex/contracts/api/route";
import type { Response } from "express";
import { callerId } from "./signedInRequest.ts";
import { type Actor, resolveActor } from "../audit/actor.ts";
import {
  type Responder,
  type RouteHandler,
  routeHandler,
  type RouteRequest,
  type RouteResponse,
} from "../../platform/requests/routes.ts";
import type { Refused } from "../../platform/requests/refused.ts";

type OnError = (res: Response, error: unknown, name: string) => unknown;

/** Makes handlers that are given the signed-in actor. Each family of routes has its own `noActor`. */
export function actorHandlers(noActor: Refused, onError?: OnError) {
  return <R extends Route>(
    name: string,
    respond: (req: RouteRequest<R>, res: RouteResponse<R>, actor: Actor) => unknown,
  ): RouteHandler<R> => {
    const withActor: Responder<R> = async (req, res) => {
      const actor = await resolveActor(callerId(req));
      // The refusal is returned, not thrown, so it doesn't pass through onError as a failure.
      return actor ? respond(req, res, actor) : noActor;
    };
    return routeHandler<R>(name, withActor, onError);
  };
}
