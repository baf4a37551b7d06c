/*
 * Lets super admins list, create, change and delete administrators and reset their passwords over
 * HTTP. A request first passes the guards of the router; its handler then validates the input,
 * leaves the work to `admins.ts`, and answers with a view that holds no secrets or with a short
 * message. Handlers that change something write an audit row in between, so a change that throws
 * leaves no row here.
 */
import { adminsApi as api } from "@quorvex/contracts/api/admin/admins";
import { ROLE_VALUES, USER_STATUS } from "@quorvex/contracts/api/admin/shared";
import type { Router } from "express";
import { z } from "zod";
import { audit } from "../audit/auditWriter.ts";
import { adminView, emailRule, passwordRule } from "../auth/account.ts";
import { callerOf, guardedRouter, superAdminOnly } from "../auth/guards.ts";
import { adminHandler, created, ok } from "../pipeline/apiResponse.ts";
import { idParam, recordId, validate } from "../pipeline/validate.ts";
import { createAdmin, listAdmins, removeAdmin, resetPassword, updateAdmin } from "./admins.ts";

/**
 * The sign-in routes write the same string, so one `entity` filter finds both sign-ins and account
 * changes.
 */
const entity = "AdminUser";

/**
 * Trims before it measures: a single letter between spaces counts as 1 character and is refused.
 */
const nameRule = (message?: string) =>
  z.string(message).trim().min(2, message).max(200, "Name: at most 200 characters");

const createRules = z.object({
  email: emailRule,
  name: nameRule("Name required"),
  password: passwordRule(),
  role: z.enum(ROLE_VALUES, "Invalid role"),
});
/**
 * Names no email or password, and `z.object` leaves unnamed keys out of its result, so neither can
 * be changed this way.
 */
const updateRules = z.object({
  id: recordId(),
  name: nameRule().optional(),
  role: z.enum(ROLE_VALUES).optional(),
  status: z.enum(USER_STATUS).optional(),
});
const resetPasswordRules = z.object({ id: recordId(), password: passwordRule() });

const list = adminHandler<typeof api.list>(async (_req, res) => {
  ok(res, (await listAdmins()).map(adminView));
});

const create = adminHandler<typeof api.create>(async (req, res) => {
  const admin = await createAdmin(validate(createRules, { ...req.body }));
  const after = { email: admin.email, role: admin.role };
  await audit(req, { action: "create", entity, entityId: admin._id, after });
  created(res, adminView(admin));
});

const update = adminHandler<typeof api.update>(async (req, res) => {
  // The path parameters are spread last, so an `id` in the body cannot replace the one in the
  // path.
  const { id, ...changes } = validate(updateRules, { ...req.body, ...req.params });
  const admin = await updateAdmin(id, changes, callerOf(req));
  const after = { role: admin.role, status: admin.status };
  await audit(req, { action: "update", entity, entityId: admin._id, after });
  ok(res, adminView(admin));
});

const reset = adminHandler<typeof api.resetPassword>(async (req, res) => {
  const { id, password } = validate(resetPasswordRules, { ...req.body, ...req.params });
  const { _id } = await resetPassword(id, password);
  // Records that a reset took place, never the password itself.
  await audit(req, { action: "update", entity, entityId: _id, after: { passwordReset: true } });
  ok(res, { message: "Password updated" });
});

const remove = adminHandler<typeof api.remove>(async (req, res) => {
  // The email goes into the row as `before`, since the account can no longer be looked up by its
  // id.
  const { _id, email } = await removeAdmin(validate(idParam, req.params).id, callerOf(req));
  await audit(req, { action: "delete", entity, entityId: _id, before: { email } });
  ok(res, { message: "Admin deleted" });
});

export function adminsRoutes(): Router {
  const router = guardedRouter("/admins", superAdminOnly);
  router.serve(api.list, list);
  router.serve(api.create, create);
  router.serve(api.update, update);
  router.serve(api.resetPassword, reset);
  router.serve(api.remove, remove);
  return router;
}
