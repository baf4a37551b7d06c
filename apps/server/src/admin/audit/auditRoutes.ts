/*
 * Serves the admin audit log page by page, newest first, to admins and super admins. The query
 * parameters become optional filters, and the database blanks large snapshots while it selects the
 * fields, so they are never sent to this process.
 */
import { type AdminAuditAction, auditLogsApi } from "@quorvex/contracts/api/admin/auditLogs";
import type { Router } from "express";
import type { Types } from "mongoose";
import { isLarge } from "../../core/audit/logQueries.ts";
import { readPaging } from "../../platform/requests/paging.ts";
import { containing } from "../../platform/database/searchPattern.ts";
import { AdminAuditLogs, type AuditLog } from "../../records/admin/adminAuditLogs.ts";
import { adminOrAbove, guardedRouter } from "../auth/guards.ts";
import { adminHandler, ok, pageMeta } from "../pipeline/apiResponse.ts";
import { textIn } from "../../platform/requests/texts.ts";

const HAS_LARGE_DETAILS = isLarge({ before: "$before", after: "$after" });
/**
 * `before` and `after` replace the plain entries spread in above them. A row with large details
 * comes back with both null and `detailsOmitted: true`; a small one keeps them, and has no
 * `detailsOmitted` unless it was stored with it.
 */
const LISTED_FIELDS = {
  ...Object.fromEntries(Object.keys(AdminAuditLogs.schema.paths).map((path) => [path, 1])),
  before: { $cond: [HAS_LARGE_DETAILS, null, "$before"] },
  after: { $cond: [HAS_LARGE_DETAILS, null, "$after"] },
  detailsOmitted: { $cond: [{ $or: ["$detailsOmitted", HAS_LARGE_DETAILS] }, true, "$$REMOVE"] },
};

const list = adminHandler<typeof auditLogsApi.list>(async ({ query }, res) => {
  const paging = readPaging(query, 25, 100);
  const action = textIn(query.action);
  const entity = textIn(query.entity);
  const actorEmail = textIn(query.actorEmail);
  // A missing or empty parameter spreads nothing and so does not filter. `action` and `entity`
  // must match exactly, while part of an `actorEmail` is enough.
  const filter = {
    // An unknown action matches nothing.
    ...(action && { action: action as AdminAuditAction }),
    ...(entity && { entity }),
    ...(actorEmail && { actorEmail: containing(actorEmail) }),
  };
  // The count ignores the paging: with 60 matches and a limit of 25, the last page holds 10 rows
  // and the total is still 60.
  const [rows, total] = await Promise.all([
    AdminAuditLogs.find(filter)
      .select(LISTED_FIELDS)
      .sort({ createdAt: -1 })
      .skip(paging.skip)
      .limit(paging.limit)
      .lean<(AuditLog & { _id: Types.ObjectId })[]>(),
    AdminAuditLogs.countDocuments(filter),
  ]);
  ok(res, rows, 200, pageMeta(paging, total));
});

export function auditRoutes(): Router {
  const router = guardedRouter("/audit-logs", adminOrAbove);
  router.serve(auditLogsApi.list, list);
  return router;
}
