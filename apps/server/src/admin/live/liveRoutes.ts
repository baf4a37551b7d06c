/*
 * Puts the live dashboard's data behind guarded, read-only routes. Two kinds of failure handling
 * meet here: the summary and the system state carry a failure inside their answer, while the
 * tenant and history reads reject, and their errors are turned into a 503.
 */
import { adminLiveApi as api } from "@quorvex/contracts/api/admin/live";
import type { Router } from "express";
import { messageOf } from "../../platform/log.ts";
import { guardedRouter } from "../auth/guards.ts";
import { ApiError } from "../pipeline/ApiError.ts";
import { adminHandler, ok } from "../pipeline/apiResponse.ts";
import { history } from "./history.ts";
import { summary } from "./summary.ts";
import { system } from "./system.ts";
import { tenantPeople, tenants } from "./tenants.ts";

/** A failure of Redis or of the database is an outage, not a fault of this API. */
function unavailable(error: unknown): never {
  // Deliberate refusals keep their own status and code, such as 400 REDIS_NOT_CONFIGURED.
  if (error instanceof ApiError) throw error;
  throw new ApiError(503, `Live data unavailable: ${messageOf(error)}`, "LIVE_UNAVAILABLE");
}

const getSummary = adminHandler<typeof api.summary>(async (_req, res) => {
  // Needs no `catch`, because `summary` turns its failures into `ok: false`.
  ok(res, await summary());
});

const getTenants = adminHandler<typeof api.tenants>(async (_req, res) => {
  ok(res, await tenants().catch(unavailable));
});

const getTenant = adminHandler<typeof api.tenant>(async (req, res) => {
  ok(res, await tenantPeople(req.params.id).catch(unavailable));
});

const getHistory = adminHandler<typeof api.history>(async (req, res) => {
  // A missing or unknown range, such as "30d", becomes "24h" instead of an error.
  ok(res, await history(req.query.range === "7d" ? "7d" : "24h").catch(unavailable));
});

const getSystem = adminHandler<typeof api.system>(async (_req, res) => {
  ok(res, await system());
});

export function liveRoutes(): Router {
  const router = guardedRouter("/live");
  router.serve(api.summary, getSummary);
  router.serve(api.tenants, getTenants);
  router.serve(api.tenant, getTenant);
  router.serve(api.history, getHistory);
  router.serve(api.system, getSystem);
  return router;
}
