/** `/internal/mobile-admin`: phone access for the admin panel. No answer carries payroll content. */
import { mobileAdminApi } from "@quorvex/contracts/api/mobileAdmin";
import type { Route } from "@quorvex/contracts/api/route";
import {
  adminOf,
  canRead,
  canWrite,
  internalAdminGuards,
} from "../../../core/access/adminCheck.ts";
import {
  featureRouter,
  type RouteData,
  type RouteRequest,
} from "../../../platform/requests/routes.ts";
import { dataHandler, failWith } from "../phoneHandler.ts";
import { approveOwner, getPendingOwner, listPendingOwners, rejectOwner } from "./pendingOwners.ts";
import { findAccount, setAccountStatus, signOutAll } from "./phoneAccounts.ts";

/**
 * Shared by the routes below, so an unforeseen error gives the same general answer on each.
 */
const unexpected = failWith([500, "MOBILE_ADMIN_SERVER_ERROR", "Server error"]);

export const mobileAdminRoutes = featureRouter("/internal/mobile-admin");
// Has to stand before the routes. Express runs handlers in the order they were added, so a route
// added above this line would skip the guards.
mobileAdminRoutes.use(internalAdminGuards("MOBILE_ADMIN_FORBIDDEN"));

/**
 * Registers a route with the role check that fits its method: GET needs canRead, and anything else
 * needs canWrite. A new route that changes data must therefore not be declared as GET in the
 * contract. The type parameter ties the answer to the route's contract.
 */
function serve<R extends Route>(
  route: R,
  respond: (req: RouteRequest<R>) => Promise<RouteData<R>>,
): void {
  const roleCheck = route.method === "GET" ? canRead : canWrite;
  mobileAdminRoutes.serve(
    route,
    roleCheck,
    dataHandler<R>("internal/mobile-admin", respond, unexpected),
  );
}

serve(mobileAdminApi.pendingOwners, ({ query }) => listPendingOwners(query));
serve(mobileAdminApi.pendingOwner, ({ params }) => getPendingOwner(params.linkId));
// The whole request is passed on along with the admin, because the audit log takes both.
serve(mobileAdminApi.approveOwner, (req) =>
  approveOwner(req.params.linkId, { actor: adminOf(req), req }),
);
serve(mobileAdminApi.rejectOwner, (req) =>
  rejectOwner(req.params.linkId, { actor: adminOf(req), req }),
);
serve(mobileAdminApi.findAccount, ({ query }) => findAccount(query.email));
serve(mobileAdminApi.signOutAll, ({ params }) => signOutAll(params.accountId));
// Suspending and unlocking are one function. The status is fixed here by the route and is not read
// from the request.
serve(mobileAdminApi.suspend, ({ params }) => setAccountStatus(params.accountId, "locked"));
serve(mobileAdminApi.unlock, ({ params }) => setAccountStatus(params.accountId, "active"));
