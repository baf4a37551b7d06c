/** The envelope of every answer, and handlers that are checked against their route's declaration. */
import type { AdminErrorBody, PageMeta } from "@quorvex/contracts/api/admin/shared";
import type { Route } from "@quorvex/contracts/api/route";
import type { Response } from "express";
import type { Paging } from "../../platform/requests/paging.ts";
import type { Responder, RouteHandler } from "../../platform/requests/routes.ts";

interface Envelope {
  data: unknown;
  meta?: unknown;
}

/** `adminHandler<typeof adminsApi.list>(...)`. Whatever it throws reaches the error handler. */
export function adminHandler<R extends Route>(respond: Responder<R>): RouteHandler<R> {
  return respond as unknown as RouteHandler<R>;
}

export function ok<Body extends Envelope>(
  res: Response<Body>,
  data: NoInfer<Body>["data"],
  status = 200,
  meta?: NoInfer<Body>["meta"],
): void {
  (res as Response).status(status).json({ success: true, data: data ?? null, meta });
}

export function created<Body extends Envelope>(
  res: Response<Body>,
  data: NoInfer<Body>["data"],
): void {
  ok(res, data, 201);
}

/** For the error handler only: everything else throws an `ApiError`. */
export function fail(
  res: Response<AdminErrorBody>,
  status: number,
  message: string,
  code?: string,
  details?: unknown,
): void {
  res.status(status).json({ success: false, error: { message, code, details } });
}

export function pageMeta({ page, limit }: Pick<Paging, "page" | "limit">, total: number): PageMeta {
  return { page, limit, total, pages: Math.max(1, Math.ceil(total / limit)) };
}
