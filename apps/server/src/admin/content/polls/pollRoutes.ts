/*
 * Connects the admin poll endpoints to the operations that read and store polls. A handler first
 * narrows its input, with a list limit or a validation rule, then awaits the operation and answers
 * with its result. Creating and closing write an audit row between the stored change and the
 * answer, so the row describes what was really stored.
 */
import { adminPollsApi as api } from "@quorvex/contracts/api/admin/polls";
import type { Router } from "express";
import { audit } from "../../audit/auditWriter.ts";
import { adminOrAbove, callerOf, guardedRouter } from "../../auth/guards.ts";
import { adminHandler, created, ok } from "../../pipeline/apiResponse.ts";
import { idParam, validate } from "../../pipeline/validate.ts";
import { listLimit } from "../contentRules.ts";
import { createRules } from "./pollRules.ts";
import * as polls from "./polls.ts";

const entity = "DashboardPoll";

const list = adminHandler<typeof api.list>(async (req, res) => {
  ok(res, await polls.list(listLimit(req.query)));
});

const create = adminHandler<typeof api.create>(async (req, res) => {
  const draft = validate(createRules, { ...req.body });
  const { poll, closedOthers } = await polls.create(draft, callerOf(req)._id);
  const { question, multi, expiresAt } = poll;
  // The audit row names options by key and drops their labels, for example ["a", "b"].
  const options = poll.options.map(({ key }) => key);
  const after = { question, options, multi, expiresAt, closedOthers };
  await audit(req, { action: "create", entity, entityId: poll._id, after });
  created(res, { ...poll, closedOthers });
});

const close = adminHandler<typeof api.close>(async (req, res) => {
  const { after, changed } = await polls.close(validate(idParam, req.params).id);
  // Closing a poll that is already closed gives `changed` as false: the answer is the same poll,
  // with no second audit row.
  if (changed) {
    const values = { before: { active: true }, after: { active: false } };
    await audit(req, { action: "cancel", entity, entityId: after._id, ...values });
  }
  ok(res, after);
});

export function pollRoutes(): Router {
  const router = guardedRouter("/polls");
  router.serve(api.list, list);
  router.serve(api.create, adminOrAbove, create);
  router.serve(api.close, adminOrAbove, close);
  return router;
}
