/*
 * Connects the admin endpoints for news to the news module: list, create, update and archive.
 * Input is validated before the module is called, and the module reports whether an update or
 * archive changed anything. Only a real change is audited, while the reply carries the current
 * item either way. Reading the list needs no more than the router's own guard, whereas the three
 * writing routes also pass `adminOrAbove`.
 */
import { adminNewsApi as api } from "@quorvex/contracts/api/admin/news";
import type { Router } from "express";
import type { NewsItem } from "../../../records/office/dashboardNews.ts";
import { audit } from "../../audit/auditWriter.ts";
import { adminOrAbove, callerOf, guardedRouter } from "../../auth/guards.ts";
import { adminHandler, created, ok } from "../../pipeline/apiResponse.ts";
import { idParam, validate } from "../../pipeline/validate.ts";
import { listLimit } from "../contentRules.ts";
import * as news from "./news.ts";
import { createRules, updateRules } from "./newsRules.ts";

const entity = "DashboardNews";

/**
 * The texts and the cover image are left out, so an edit of only these gets a row with equal
 * values before and after.
 */
function auditedValues({ title, category, publishedAt, expiresAt, active, link }: NewsItem) {
  return { title, category, publishedAt, expiresAt, active, link };
}

const list = adminHandler<typeof api.list>(async (req, res) => {
  ok(res, await news.list(listLimit(req.query)));
});

const create = adminHandler<typeof api.create>(async (req, res) => {
  const item = await news.create(validate(createRules, { ...req.body }), callerOf(req)._id);
  await audit(req, { action: "create", entity, entityId: item._id, after: auditedValues(item) });
  created(res, item);
});

const update = adminHandler<typeof api.update>(async (req, res) => {
  // The route parameters are spread last, so the id in the path wins over one in the body. The
  // digest is taken out of the draft because it serves only the comparison and isn't stored.
  const { id, loadedDigest, ...draft } = validate(updateRules, { ...req.body, ...req.params });
  const { before, after, changed } = await news.update(id, draft, loadedDigest);
  if (changed) {
    const values = { before: auditedValues(before), after: auditedValues(after) };
    await audit(req, { action: "update", entity, entityId: after._id, ...values });
  }
  ok(res, after);
});

const archive = adminHandler<typeof api.archive>(async (req, res) => {
  const { after, changed } = await news.archive(validate(idParam, req.params).id);
  if (changed) {
    // These values are fixed because a change is reported only if the item was active until then.
    const values = { before: { active: true }, after: { active: false } };
    await audit(req, { action: "cancel", entity, entityId: after._id, ...values });
  }
  ok(res, after);
});

export function newsRoutes(): Router {
  const router = guardedRouter("/news");
  router.serve(api.list, list);
  router.serve(api.create, adminOrAbove, create);
  router.serve(api.update, adminOrAbove, update);
  router.serve(api.archive, adminOrAbove, archive);
  return router;
}
