/*
 * Turns admin requests to list, create and cancel announcements into calls on the announcements
 * module. Input passes through the shared rules first, the module does the database work, and the
 * reply goes out last. A handler that has written something awaits the audit call before it
 * replies, and takes the audited values from the record that the module returned, not from the
 * request.
 */
import { adminAnnouncementsApi as api } from "@quorvex/contracts/api/admin/announcements";
import type { Router } from "express";
import { audit } from "../../audit/auditWriter.ts";
import { adminOrAbove, callerOf, guardedRouter } from "../../auth/guards.ts";
import { adminHandler, created, ok } from "../../pipeline/apiResponse.ts";
import { idParam, validate } from "../../pipeline/validate.ts";
import { listLimit } from "../contentRules.ts";
import { createRules } from "./announcementRules.ts";
import * as announcements from "./announcements.ts";

const entity = "Announcement";

const list = adminHandler<typeof api.list>(async (req, res) => {
  ok(res, await announcements.list(listLimit(req.query)));
});

const create = adminHandler<typeof api.create>(async (req, res) => {
  // The spread turns a missing body into an empty object, so the refusal names the missing fields.
  const draft = validate(createRules, { ...req.body });
  const sent = await announcements.create(draft, callerOf(req)._id);
  const { _id: entityId, title, level, target, expiresAt, live } = sent;
  const after = { title, level, target, expiresAt, live };
  await audit(req, { action: "create", entity, entityId, after });
  created(res, sent);
});

const cancel = adminHandler<typeof api.cancel>(async (req, res) => {
  const { after, changed } = await announcements.cancel(validate(idParam, req.params).id);
  // A repeated cancel gets the same record but no second audit row. The earlier null below is
  // certain, because the update matches only a record that isn't cancelled yet.
  if (changed) {
    await audit(req, {
      action: "cancel",
      entity,
      entityId: after._id,
      before: { cancelledAt: null },
      after: { cancelledAt: after.cancelledAt },
    });
  }
  ok(res, after);
});

export function announcementRoutes(): Router {
  const router = guardedRouter("/announcements");
  router.serve(api.list, list);
  router.serve(api.create, adminOrAbove, create);
  router.serve(api.cancel, adminOrAbove, cancel);
  return router;
}
