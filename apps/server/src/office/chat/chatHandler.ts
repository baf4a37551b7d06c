/** The frame of every chat route of the desktop: who the caller is, and the form of the response. */
import type { Route } from "@quorvex/contracts/api/route";
import type { Response } from "express";
import { callerId } from "../../core/access/signedInRequest.ts";
import { Refused } from "../../platform/requests/refused.ts";
import { isCastError, sendServerError } from "../../platform/requests/answers.ts";
import {
  type RouteData,
  type RouteHandler,
  routeHandler,
  type RouteRequest,
} from "../../platform/requests/routes.ts";
import { type ChatIdentity, chatIdentity } from "./chatPeople.ts";
import { chatRefusal } from "./chatRefusals.ts";

/** Returns the response's `data`, or a refusal. `res` is only for a status other than 200. */
type ChatResponder<R extends Route> = (
  me: ChatIdentity,
  req: RouteRequest<R>,
  res: Pick<Response, "status">,
) => Promise<RouteData<R> | Refused>;

function answerError(res: Response, error: unknown, name: string): void {
  if (isCastError(error) && !res.headersSent) chatRefusal("CHAT_NOT_FOUND").send(res);
  else sendServerError(res, error, name);
}

/** A handler for anybody who is signed in, also for those who may not chat. */
export function identityHandler<R extends Route>(respond: ChatResponder<R>): RouteHandler<R> {
  return routeHandler<R>(
    "chatController",
    async (req, typedRes) => {
      const res: Response = typedRes;
      const me = await chatIdentity(callerId(req));
      const data = me ? await respond(me, req, res) : chatRefusal("USER_NOT_FOUND");
      return data instanceof Refused ? data : res.json({ success: true, data });
    },
    answerError,
  );
}

/** A handler for people who may chat. */
export function chatHandler<R extends Route>(respond: ChatResponder<R>): RouteHandler<R> {
  return identityHandler<R>(async (me, req, res) =>
    me.canChat ? respond(me, req, res) : chatRefusal("CHAT_NOT_AVAILABLE"),
  );
}
