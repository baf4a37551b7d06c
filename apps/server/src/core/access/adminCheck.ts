/** Checks the calls that the admin API makes to the main API for one of its administrators. */
import type { RequestHandler } from "express";
import { isRecordId } from "../../platform/database/recordId.ts";
import { settings } from "../../platform/settings.ts";
import { type AdminRole, ROLE_VALUES } from "@quorvex/contracts/api/admin/shared";
import { AdminUsers } from "../../records/admin/adminUsers.ts";
import { forbid, loopbackOnly, perMinuteLimit } from "./internalGuards.ts";
import { sharedSecretAuth } from "./sharedSecret.ts";

export interface ActingAdmin {
  id: string;
  role: AdminRole;
}

const admins = new WeakMap<object, ActingAdmin>();

/** The administrator whom `internalAdminGuards` admitted. */
export function adminOf(req: object): ActingAdmin {
  const admin = admins.get(req);
  if (!admin) throw new Error("adminOf needs internalAdminGuards before the handler");
  return admin;
}

/** The headers must name an active administrator and their exact role, so a leaked secret alone isn't enough. */
function actingAdmin(forbiddenCode: string): RequestHandler {
  return async (req, res, next) => {
    const id = req.get("x-admin-id");
    const role = ROLE_VALUES.find((known) => known === req.get("x-admin-role"));
    if (
      !isRecordId(id) ||
      !role ||
      !(await AdminUsers.exists({ _id: id, role, status: "active" }))
    ) {
      return forbid(res, forbiddenCode);
    }
    admins.set(req, { id, role });
    next();
  };
}

/** For `router.use`. The limit comes first, so that a flood never reaches the comparison of the secret. */
export function internalAdminGuards(
  forbiddenCode: string,
  { anyAddress = false } = {},
): RequestHandler[] {
  return [
    perMinuteLimit("RATE_LIMITED", () => settings().ADMIN_INTERNAL_RATE_MAX),
    ...(anyAddress ? [] : [loopbackOnly(forbiddenCode)]),
    sharedSecretAuth("ADMIN_INTERNAL_SECRET", { label: "admin-panel" }),
    actingAdmin(forbiddenCode),
  ];
}

function forRoles(...roles: readonly AdminRole[]): RequestHandler {
  return (req, res, next) =>
    roles.includes(adminOf(req).role) ? next() : forbid(res, "FORBIDDEN_ROLE");
}

export const canRead = forRoles("viewer", "admin", "super_admin");
export const canWrite = forRoles("admin", "super_admin");
