/** The response envelope of the transfer routers. */
import type { Route } from "@quorvex/contracts/api/route";
import type { Response } from "express";
import { logFor } from "../../platform/log.ts";
import {
  type RouteData,
  type RouteHandler,
  routeHandler,
  type RouteRequest,
} from "../../platform/requests/routes.ts";
import { refusedByCode } from "../../platform/requests/refused.ts";
import { type Actor, actorOf } from "./actors.ts";

export const SERVER_ERROR_TEXT = "Sunucu hatası / Server error";

export interface PublicRefusal {
  status: number;
  code: string;
  publicText: string;
  extra?: object;
}

/** How one router reports failures. */
export interface ErrorFrame {
  /** The log tag. */
  tag: string;
  /** Null for an unexpected error. */
  refusalOf: (error: unknown) => PublicRefusal | null;
  serverError: Omit<PublicRefusal, "status">;
}

function answerFailure(
  res: Response,
  error: unknown,
  { tag, refusalOf, serverError }: ErrorFrame,
): void {
  const known = refusalOf(error);
  if (!known) logFor(tag).error(error instanceof Error ? String(error.stack) : String(error));
  const { status, code, publicText, extra } = known ?? { status: 500, ...serverError };
  refusedByCode(status, code, { message: publicText, ...extra }).send(res);
}

/** A handler that responds with what `operation` returns, or with the refusal that it throws. */
export function dataHandler<R extends Route>(
  frame: ErrorFrame,
  operation: (req: RouteRequest<R>) => Promise<RouteData<R>>,
  status = 200,
): RouteHandler<R> {
  return routeHandler<R>(
    frame.tag,
    async (req, res: Response) => {
      const data = await operation(req);
      res.status(status).json({ success: true, data });
    },
    (res, error) => answerFailure(res, error, frame),
  );
}

/** Thrown when the signed-in id is no live account. */
class NoActorError extends Error {}

/** A `dataHandler` for somebody who is signed in to the desktop. */
export function actorHandler<R extends Route>(
  frame: ErrorFrame,
  operation: (actor: Actor, req: RouteRequest<R>) => Promise<RouteData<R>>,
  status?: number,
): RouteHandler<R> {
  const asActor = async (req: RouteRequest<R>) => {
    const actor = await actorOf(req.user?.userId);
    if (!actor) throw new NoActorError();
    req.transferTenantId = actor.agentId?.toHexString();
    return operation(actor, req);
  };
  return dataHandler<R>(frame, asActor, status);
}

export function unauthorized(error: unknown, code: string): PublicRefusal | null {
  return error instanceof NoActorError ? { status: 401, code, publicText: "Unauthorized" } : null;
}
