/** Who is calling, and whether their role allows it. */
import type { IncomingMessage } from "node:http";
import { type AdminRole, ROLES } from "@quorvex/contracts/api/admin/shared";
import type { RequestHandler } from "express";
import { type FeatureRouter, featureRouter } from "../../platform/requests/routes.ts";
import { type AdminUser, AdminUsers } from "../../records/admin/adminUsers.ts";
import { ApiError } from "../pipeline/ApiError.ts";
import { assertEnabled, assertExists, assertNotLocked } from "./account.ts";
import { bearerToken, verifyAccessToken } from "./jwt.ts";

const callers = new WeakMap<IncomingMessage, AdminUser>();

/** Reads the account on every request, so disabling, locking or deleting it takes effect at once. */
export const authenticate: RequestHandler = async (req, _res, next) => {
  const token = bearerToken(req);
  if (token === null) throw ApiError.unauthorized("Missing access token", "NO_TOKEN");
  const { sub } = await verifyAccessToken(token);
  const admin = await AdminUsers.findById(sub).lean();
  assertExists(admin);
  assertEnabled(admin);
  assertNotLocked(admin);
  callers.set(req, admin);
  next();
};

export function callerIfAny(req: IncomingMessage): AdminUser | undefined {
  return callers.get(req);
}

/** The signed-in administrator of a request that passed `authenticate`. */
export function callerOf(req: IncomingMessage): AdminUser {
  const admin = callers.get(req);
  if (!admin) throw ApiError.unauthorized();
  return admin;
}

export function requireRole(...roles: AdminRole[]): RequestHandler {
  return (req, _res, next) => {
    if (!roles.includes(callerOf(req).role)) {
      throw ApiError.forbidden("Insufficient permissions", "FORBIDDEN_ROLE");
    }
    next();
  };
}

export const adminOrAbove = requireRole(ROLES.ADMIN, ROLES.SUPER_ADMIN);
export const superAdminOnly = requireRole(ROLES.SUPER_ADMIN);

/** A router whose every route needs a signed-in administrator, and then passes `guards`. */
export function guardedRouter(basePath: string, ...guards: RequestHandler[]): FeatureRouter {
  const router = featureRouter(basePath);
  router.use(authenticate, ...guards);
  return router;
}
