import type { ResponseOf, Route } from "@quorvex/contracts/api/route";
import type { Response } from "express";
import { callerId } from "../../core/access/signedInRequest.ts";
import { type Actor, resolveActor } from "../../core/audit/actor.ts";
import {
  type RouteHandler,
  routeHandler,
  type RouteRequest,
  type Serialisable,
} from "../../platform/routes.ts";
import { Refused, USER_NOT_FOUND } from "./refused.ts";

interface Options {
  /** The status of a success; 200 by default. */
  status?: number;
  /** The refusal when the signed-in id belongs to nobody. */
  noActor?: Refused;
}

/** A handler that gets the signed-in person and returns the response body or a refusal. Reads are never cached. */
export function actorHandler<R extends Route>(
  name: string,
  respond: (actor: Actor, req: RouteRequest<R>) => Promise<Serialisable<ResponseOf<R>> | Refused>,
  { status = 200, noActor = USER_NOT_FOUND }: Options = {},
): RouteHandler<R> {
  return routeHandler<R>(name, async (req, typedRes) => {
    const res: Response = typedRes;
    const actor = await resolveActor(callerId(req));
    const result = actor ? await respond(actor, req) : noActor;
    if (result instanceof Refused) return result.send(res);
    if (req.method === "GET") res.set("Cache-Control", "no-store");
    return res.status(status).json(result);
  });
}

export function success<Data>(data: Data) {
  return { success: true, data } as const;
}
