/** The queue of owners who wait for verification, and phone accounts. The main API holds both. */
import { adminMobileAccessApi as api } from "@quorvex/contracts/api/admin/mobileAccess";
import { mobileAdminApi as engine } from "@quorvex/contracts/api/mobileAdmin";
import type { Router } from "express";
import { z } from "zod";
import { audit } from "../audit/auditWriter.ts";
import { adminOrAbove, callerOf, guardedRouter } from "../auth/guards.ts";
import { mainApiBridge } from "../bridge/mainApiBridge.ts";
import { adminHandler, ok } from "../pipeline/apiResponse.ts";
import { recordId, trimmedText, validate } from "../pipeline/validate.ts";

const call = mainApiBridge({
  code: "MOBILE_ADMIN_NOT_CONFIGURED",
  message: "Main API is not configured for mobile access",
});

/**
 * The ids become path parameters of the request to the main API, so they are checked before the
 * bridge is called.
 */
const linkIdRule = z.object({ linkId: recordId("Invalid link id") });
const accountIdRule = z.object({ accountId: recordId("Invalid account id") });
/**
 * Accepts 3 to 254 characters. A missing address fails as "Invalid value", one that is too short
 * as "Email required".
 */
const emailRule = z.object({ email: trimmedText(undefined, "Email required", 254, 3) });

/**
 * Only `q` and `page` are passed on; any other query parameter stops here.
 */
const listPending = adminHandler<typeof api.listPending>(async (req, res) => {
  const { q, page } = req.query;
  ok(res, await call(callerOf(req), engine.pendingOwners, { query: { q, page } }));
});

const getPending = adminHandler<typeof api.getPending>(async (req, res) => {
  const params = validate(linkIdRule, req.params);
  ok(res, await call(callerOf(req), engine.pendingOwner, { params }));
});

/**
 * The action is fixed when the route is registered and never read from the request. The main API
 * decides first: if it refuses, for instance because the owner is no longer pending, `call`
 * throws, and neither the audit row nor the answer follows. The row holds the status that the main
 * API returned, not one assumed from the action.
 */
function decide(action: "approve" | "reject") {
  const route = action === "approve" ? engine.approveOwner : engine.rejectOwner;
  return adminHandler<typeof api.approve | typeof api.reject>(async (req, res) => {
    const params = validate(linkIdRule, req.params);
    const owner = await call(callerOf(req), route, { params });
    await audit(req, {
      action: "mobile_access",
      entity: "MobileLink",
      entityId: params.linkId,
      after: { action, company: owner.companyName, status: owner.status },
    });
    ok(res, owner);
  });
}

const findAccount = adminHandler<typeof api.findAccount>(async (req, res) => {
  const query = validate(emailRule, req.query);
  ok(res, await call(callerOf(req), engine.findAccount, { query }));
});

/**
 * Shared by the three account actions, so their rows have the same action and entity and differ
 * only in `after`. The request type is taken from `audit` itself and follows any change there.
 */
function auditAccount(req: Parameters<typeof audit>[0], entityId: string, after: object) {
  return audit(req, { action: "mobile_access", entity: "MobileAccount", entityId, after });
}

const signOutAll = adminHandler<typeof api.signOutAll>(async (req, res) => {
  const params = validate(accountIdRule, req.params);
  const result = await call(callerOf(req), engine.signOutAll, { params });
  await auditAccount(req, params.accountId, { action: "sign_out_all", revoked: result.revoked });
  ok(res, result);
});

/**
 * Suspending also ends sessions, so the row records how many were revoked beside the new status.
 * An account that was signed out just before gives 0.
 */
const suspend = adminHandler<typeof api.suspend>(async (req, res) => {
  const params = validate(accountIdRule, req.params);
  const result = await call(callerOf(req), engine.suspend, { params });
  const { status, revoked } = result;
  await auditAccount(req, params.accountId, { action: "suspend", status, revoked });
  ok(res, result);
});

/**
 * Unlocking reports no revoked sessions, so the status alone is recorded.
 */
const unlock = adminHandler<typeof api.unlock>(async (req, res) => {
  const params = validate(accountIdRule, req.params);
  const result = await call(callerOf(req), engine.unlock, { params });
  await auditAccount(req, params.accountId, { action: "unlock", status: result.status });
  ok(res, result);
});

/**
 * The two lists and the single owner are open to whoever guardedRouter admits, viewers included,
 * whereas every change also needs adminOrAbove. That guard stands before the handler, so a viewer
 * is refused before the ids are checked or the main API is called.
 */
export function mobileAccessRoutes(): Router {
  const router = guardedRouter("/mobile-access");
  router.serve(api.listPending, listPending);
  router.serve(api.getPending, getPending);
  // `as const` keeps the two names as literal types, which `decide` and the lookup in `api` both
  // require.
  for (const action of ["approve", "reject"] as const) {
    router.serve(api[action], adminOrAbove, decide(action));
  }
  router.serve(api.findAccount, findAccount);
  router.serve(api.signOutAll, adminOrAbove, signOutAll);
  router.serve(api.suspend, adminOrAbove, suspend);
  router.serve(api.unlock, adminOrAbove, unlock);
  return router;
}
