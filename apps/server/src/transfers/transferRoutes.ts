/** The desktop's routes for company transfers. The rules are in the operations that they call. */
import { companyTransfersApi as api } from "@quorvex/contracts/api/companyTransfers";
import type { Route } from "@quorvex/contracts/api/route";
import { featureRouter, type RouteData, type RouteRequest } from "../platform/requests/routes.ts";
import { carriedReview, setTodo } from "./afterMove.ts";
import { agentCodeOf, lookupAgent } from "./agentCodes.ts";
import { requestRevert } from "./completion/requestRevert.ts";
import { preflight } from "./openWork/preflight.ts";
import { accept, approve, retryComplete } from "./requests/answers.ts";
import { claim } from "./requests/claim.ts";
import { cancel, reject } from "./requests/closing.ts";
import { create, submit } from "./requests/create.ts";
import { dispute } from "./requests/dispute.ts";
import { createCode, revokeCode } from "./requests/transferCodes.ts";
import type { Actor } from "./shared/actors.ts";
import {
  actorHandler,
  type ErrorFrame,
  SERVER_ERROR_TEXT,
  unauthorized,
} from "./shared/handlers.ts";
import { refusalOf } from "./shared/transferError.ts";
import { get, list, summary } from "./views.ts";

/**
 * Binds each route of the contract to one operation and gives them a common way to fail. serve
 * wraps the operation in actorHandler with FRAME, so the operation receives an actor along with
 * the request and either returns the route's data or throws. The registrations only pick arguments
 * out of the request and shape the result, often by wrapping it in a transfer field. A rule added
 * here would not hold for other callers of the same operation.
 */
const FRAME: ErrorFrame = {
  tag: "companyTransfer",
  // A refusal of the transfer service is tried first; any other error goes to unauthorized, with
  // TRANSFER_FORBIDDEN as the code to use.
  refusalOf: (error) => refusalOf(error) ?? unauthorized(error, "TRANSFER_FORBIDDEN"),
  serverError: { code: "TRANSFER_SERVER_ERROR", publicText: SERVER_ERROR_TEXT },
};

export const transferRoutes = featureRouter("/company-transfers");

/**
 * R ties the operation to its route: its result must fit the data type that the contract declares,
 * so a changed view or contract fails to compile here.
 */
function serve<R extends Route>(
  route: R,
  operation: (actor: Actor, req: RouteRequest<R>) => Promise<RouteData<R>>,
  status?: number,
): void {
  transferRoutes.serve(route, actorHandler<R>(FRAME, operation, status));
}

serve(api.list, (actor, req) => list(actor, req.query));
// Passed without a wrapper because summary needs the actor alone and ignores the request.
serve(api.summary, summary);
serve(api.preflight, (actor, req) => preflight(actor, req.query.companyId));
serve(api.lookupAgent, async (actor, req) => ({ agent: await lookupAgent(actor, req.query.code) }));
serve(api.myAgentCode, async (actor) => ({ agentCode: await agentCodeOf(actor) }));
serve(api.create, async (actor, req) => ({ transfer: await create(actor, req.body, req) }), 201);
// Answers 202, not 201: the claim has been taken in, and the claimant isn't told at this point
// whether a company matched.
serve(api.claim, (actor, req) => claim(actor, req.body, req), 202);
// Codes belong to a company, not to a transfer, so this route and the next take a companyId.
serve(api.createCode, (actor, req) => createCode(actor, req.params.companyId, req), 201);
serve(api.revokeCode, (actor, req) => revokeCode(actor, req.params.companyId));
serve(api.carriedReview, (actor, req) => carriedReview(actor, req.params.batchId));

// From here on each route takes the transfer's id from the path.
serve(api.get, async (actor, req) => ({ transfer: await get(actor, req.params.id) }));
serve(api.submit, async (actor, req) => ({
  transfer: await submit(actor, req.params.id, req.body, req),
}));
serve(api.accept, async (actor, req) => ({
  transfer: await accept(actor, req.params.id, req.body, req),
}));
serve(api.approve, async (actor, req) => ({
  transfer: await approve(actor, req.params.id, req.body, req),
}));
// The request's body isn't handed on, since a retry carries no new answers.
serve(api.complete, async (actor, req) => ({
  transfer: await retryComplete(actor, req.params.id, req),
}));
serve(api.reject, async (actor, req) => ({
  transfer: await reject(actor, req.params.id, req.body, req),
}));
serve(api.cancel, async (actor, req) => ({
  transfer: await cancel(actor, req.params.id, req.body, req),
}));
serve(api.setTodo, (actor, req) => setTodo(actor, req.params.id, req.body));
serve(api.revert, (actor, req) => requestRevert(actor, req.params.id, req.body, req));
serve(api.dispute, async (actor, req) => ({
  transfer: await dispute(actor, req.params.id, req.body, req),
}));
