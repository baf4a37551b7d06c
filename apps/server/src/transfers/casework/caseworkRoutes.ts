/** The internal router through which the admin API oversees company transfers. */
import type { AdminRole } from "@quorvex/contracts/api/admin/shared";
import type { Route } from "@quorvex/contracts/api/route";
import { transferCaseworkApi as api } from "@quorvex/contracts/api/transferCasework";
import type { Request } from "express";
import { Types } from "mongoose";
import { adminOf, internalAdminGuards } from "../../core/access/adminCheck.ts";
import {
  featureRouter,
  type RouteData,
  type RouteRequest,
} from "../../platform/requests/routes.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { dataHandler, type ErrorFrame } from "../shared/handlers.ts";
import { reasonOf } from "../shared/input.ts";
import { findTransfer } from "../shared/state.ts";
import { refusal, refusalOf } from "../shared/transferError.ts";
import type { Decision } from "./adminCase.ts";
import { adminDetail, adminList, adminStats } from "./adminViews.ts";
import {
  adminBanAgent,
  adminCancel,
  adminExtend,
  adminForceComplete,
  adminRetry,
  adminRevert,
} from "./interventions.ts";
import { adminAssignMatch, adminDecide, adminResolveDispute } from "./queueDecisions.ts";

const FRAME: ErrorFrame = {
  tag: "internal/company-transfers",
  refusalOf,
  serverError: { code: "TRANSFER_SERVER_ERROR", publicText: "Server error" },
};

/**
 * Roles are compared by plain membership, without a ranking, so `super_admin` has to be listed
 * here as well or it would lose these routes.
 */
const WRITE: readonly AdminRole[] = ["admin", "super_admin"];
const SUPER: readonly AdminRole[] = ["super_admin"];

export const caseworkRoutes = featureRouter("/internal/company-transfers");
// Registered before the routes below, because Express runs handlers in the order of registration.
// The list, stats and detail routes check no role of their own, so these guards are all that
// stands in front of them here.
caseworkRoutes.use(internalAdminGuards("TRANSFER_FORBIDDEN", { anyAddress: true }));

/**
 * `R` ties the two arguments together: the operation must accept the request and return the data
 * that the contract declares for that same route.
 */
function serve<R extends Route>(
  route: R,
  operation: (req: RouteRequest<R>) => Promise<RouteData<R>>,
): void {
  caseworkRoutes.serve(route, dataHandler<R>(FRAME, operation));
}

function decisionOf(
  req: Pick<RouteRequest<typeof api.cancel>, "body">,
  roles: readonly AdminRole[],
): Decision {
  // The role is checked before the reason is read, so an administrator without the right role is
  // refused as forbidden, whatever the body holds.
  const { id, role } = adminOf(req);
  if (!roles.includes(role)) throw refusal.forbidden();
  return { actor: { type: "admin", id: new Types.ObjectId(id) }, note: reasonOf(req.body.reason) };
}

/**
 * Turns an unknown id into a not-found refusal, so the operations can rely on getting a transfer.
 */
async function loadAdmin(id: string): Promise<CompanyTransfer> {
  const t = await findTransfer(id);
  if (!t) throw refusal.notFound();
  return t;
}

/** An operation on the transfer of `:id`, which responds with its detail view. */
function step<Body>(
  roles: readonly AdminRole[],
  operation: (t: CompanyTransfer, decision: Decision, body: Body) => Promise<CompanyTransfer>,
) {
  return async (
    req: Pick<Request<{ id: string }, unknown, Body & { reason?: unknown }>, "params" | "body">,
  ) => {
    // Comes before the load, so a caller without the role gets the same refusal whether or not the
    // transfer exists.
    const decision = decisionOf(req, roles);
    return adminDetail(await operation(await loadAdmin(req.params.id), decision, req.body));
  };
}

serve(api.list, (req) => adminList(req.query));
serve(api.stats, adminStats);
// Doesn't go through `step`, because it acts on an agent: there is no transfer to load and no
// detail view to return.
serve(api.banAgent, (req) => adminBanAgent(req.params.agentId, decisionOf(req, SUPER), req.body));
serve(api.get, async (req) => adminDetail(await loadAdmin(req.params.id)));
serve(api.cancel, step(WRITE, adminCancel));
serve(api.extend, step(WRITE, adminExtend));
serve(api.assignMatch, step(WRITE, adminAssignMatch));
serve(api.decide, step(WRITE, adminDecide));
serve(api.resolveDispute, step(WRITE, adminResolveDispute));
serve(api.retry, step(WRITE, adminRetry));
// Forcing and reverting a move need `super_admin`; with plain `admin`, `decisionOf` refuses before
// anything is loaded.
serve(api.forceComplete, step(SUPER, adminForceComplete));
serve(api.revert, step(SUPER, adminRevert));
