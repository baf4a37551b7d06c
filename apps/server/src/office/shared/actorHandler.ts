import type { ResponseOf, Route } from "@quorvex/contracts/api/route";
import type { Response } from "express";
import type { Actor } from "../../core/audit/actor.ts";
import { actorHandlers } from "../../core/access/actorHandlers.ts";
import { Refused } from "../../platform/requests/refused.ts";
import type { RouteHandler, RouteRequest, Serialisable } from "../../platform/requests/routes.ts";
import { USER_NOT_FOUND } from "./refusals.ts";

interface Options {
  /** The status of a success; 200 by default. */
  status?: number;
  /** The refusal when the signed-in id belongs to nobody. */
  noActor?: Refused;
}

/** A handler that gets the signed-in person and returns the response body or a refusal. */
export function actorHandler<R extends Route>(
  name: string,
  respond: (actor: Actor, req: RouteRequest<R>) => Promise<Serialisable<ResponseOf<R>> | Refused>,
  { status = 200, noActor = USER_NOT_FOUND }: Options = {},
): RouteHandler<R> {
  return actorHandlers(noActor)<R>(name, async (req, res: Response, actor) => {
    const result = await respond(actor, req);
    if (result instanceof Refused) return result;
    return res.status(status).json(result);
  });
}

export function success<Data>(data: Data) {
  return { success: true, data } as const;
}
