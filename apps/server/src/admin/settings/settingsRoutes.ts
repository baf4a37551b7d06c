/*
 * Lists the stored admin settings, and creates or changes one under its key. A write is validated,
 * upserted and then audited before the response goes out. Reading takes an admin or above, writing
 * a super admin.
 */
import { adminSettingsApi as api } from "@quorvex/contracts/api/admin/settings";
import type { Router } from "express";
import { z } from "zod";
import { retryDuplicate } from "../../platform/database/connection.ts";
import { AdminSettings } from "../../records/admin/adminSettings.ts";
import { audit } from "../audit/auditWriter.ts";
import { adminOrAbove, callerOf, guardedRouter, superAdminOnly } from "../auth/guards.ts";
import { adminHandler, ok } from "../pipeline/apiResponse.ts";
import { validate } from "../pipeline/validate.ts";

const upsertRules = z.object({
  key: z.string().trim().min(1, "Setting key required").max(200),
  // Null, false, 0 and "" are all values.
  value: z.custom<unknown>((value) => value !== undefined, "value required"),
  description: z.string().max(2_000, "Description: at most 2,000 characters").optional(),
});

const list = adminHandler<typeof api.list>(async (_req, res) => {
  ok(res, await AdminSettings.find({}, { __v: 0 }).sort({ key: 1 }).lean());
});

const upsert = adminHandler<typeof api.upsert>(async (req, res) => {
  // `params` is spread last, so the key in the path wins over one in the body. A description that
  // wasn't sent is missing from `changes`, and `$set` then leaves the stored one alone.
  const { key, ...changes } = validate(upsertRules, { ...req.body, ...req.params });
  // Two first saves of one key can both try to insert it. The loser's second run finds the
  // document and updates it.
  const setting = await retryDuplicate(() =>
    AdminSettings.findOneAndUpdate(
      { key },
      { $set: { ...changes, updatedBy: callerOf(req)._id } },
      { upsert: true, returnDocument: "after", projection: { __v: 0 } },
    )
      .lean()
      .orFail(),
  );
  const after = { value: changes.value };
  await audit(req, { action: "update", entity: "Setting", entityId: key, after });
  ok(res, setting);
});

export function settingsRoutes(): Router {
  const router = guardedRouter("/settings");
  router.serve(api.list, adminOrAbove, list);
  router.serve(api.upsert, superAdminOnly, upsert);
  return router;
}
