/*
 * Connects the tax year endpoints to the stored documents, the preview and the audit log. A
 * handler validates its input, calls the matching function and answers with the result; those that
 * change something also await an audit entry between the change and the answer. All routes sit
 * behind the guarded router, and everything beyond listing, reading and previewing a stored
 * document must pass adminOrAbove too. The caller's id goes along with each change.
 */
import {
  type ConfigStatus,
  taxYearsApi as api,
  type TaxYearView,
} from "@quorvex/contracts/api/admin/taxYears";
import type { Router } from "express";
import type { Serialisable } from "../../platform/requests/routes.ts";
import type { TaxYearDocument } from "../../records/admin/taxYearConfigs.ts";
import { audit } from "../audit/auditWriter.ts";
import { adminOrAbove, callerOf, guardedRouter } from "../auth/guards.ts";
import { adminHandler, created, ok } from "../pipeline/apiResponse.ts";
import { idParam, validate } from "../pipeline/validate.ts";
import { buildPreview, previewChanges } from "./preview/buildPreview.ts";
import { cloneRules, createRules, updateRules } from "./taxYearRules.ts";
import * as taxYears from "./taxYears.ts";
import { textIn } from "../../platform/requests/texts.ts";

const entity = "TaxYearConfig";

/**
 * The document keeps its _id and gains the same value as text under id.
 */
const viewOf = (document: TaxYearDocument): Serialisable<TaxYearView> => ({
  ...document,
  id: String(document._id),
});

const list = adminHandler<typeof api.list>(async ({ query }, res) => {
  // An empty text adds no condition, so without parameters the list is unfiltered.
  const [status, taxYear] = [textIn(query.status), textIn(query.taxYear)];
  // An unknown status matches nothing.
  const filter = { ...(status && { status: status as ConfigStatus }), ...(taxYear && { taxYear }) };
  ok(res, (await taxYears.list(filter)).map(viewOf));
});

const get = adminHandler<typeof api.get>(async (req, res) => {
  ok(res, viewOf(await taxYears.getById(validate(idParam, req.params).id)));
});

const preview = adminHandler<typeof api.preview>(async (req, res) => {
  ok(res, await buildPreview(validate(idParam, req.params).id));
});

const previewOfChanges = adminHandler<typeof api.previewChanges>(async (req, res) => {
  // The params are spread last, so the id in the URL wins over one in the body. The id is then
  // split off, which keeps it out of the changes merged into the document.
  const { id, ...changes } = validate(updateRules, { ...req.body, ...req.params });
  ok(res, await previewChanges(id, changes));
});

const create = adminHandler<typeof api.create>(async (req, res) => {
  // The spread turns a missing body into an empty object, so the schema gets an object to judge in
  // any case.
  const draft = await taxYears.create(validate(createRules, { ...req.body }), callerOf(req)._id);
  await audit(req, { action: "create", entity, entityId: draft._id, after: draft });
  created(res, viewOf(draft));
});

const update = adminHandler<typeof api.update>(async (req, res) => {
  // As in the preview of changes, the URL decides which document is meant, whatever id the body
  // holds.
  const { id, ...changes } = validate(updateRules, { ...req.body, ...req.params });
  const { before, after } = await taxYears.update(id, changes, callerOf(req)._id);
  // Runs after the update because it needs both states, so a refused update leaves no entry here.
  await audit(req, { action: "update", entity, entityId: after._id, before, after });
  ok(res, viewOf(after));
});

const publish = adminHandler<typeof api.publish>(async (req, res) => {
  const active = await taxYears.publish(validate(idParam, req.params).id, callerOf(req)._id);
  // The entry holds just these three fields, not the full set of rates.
  const after = { taxYear: active.taxYear, status: active.status, version: active.version };
  await audit(req, { action: "publish", entity, entityId: active._id, after });
  ok(res, viewOf(active));
});

const clone = adminHandler<typeof api.clone>(async (req, res) => {
  const { sourceYear: from, newYear: to } = validate(cloneRules, { ...req.body });
  const draft = await taxYears.cloneFrom(from, to, callerOf(req)._id);
  // Records which year was copied to which, while entityId points to the new draft.
  await audit(req, { action: "clone", entity, entityId: draft._id, after: { from, to } });
  created(res, viewOf(draft));
});

const archive = adminHandler<typeof api.archive>(async (req, res) => {
  const archived = await taxYears.archive(validate(idParam, req.params).id, callerOf(req)._id);
  // Archiving is logged under the action "delete", so that is the word to look for in the audit
  // log.
  await audit(req, { action: "delete", entity, entityId: archived._id });
  ok(res, viewOf(archived));
});

export function taxYearRoutes(): Router {
  const router = guardedRouter("/tax-years");
  router.serve(api.list, list);
  router.serve(api.get, get);
  router.serve(api.preview, preview);
  // Takes the stricter guard although it saves nothing, unlike the preview of a stored document
  // above.
  router.serve(api.previewChanges, adminOrAbove, previewOfChanges);
  router.serve(api.create, adminOrAbove, create);
  router.serve(api.update, adminOrAbove, update);
  router.serve(api.publish, adminOrAbove, publish);
  router.serve(api.clone, adminOrAbove, clone);
  router.serve(api.archive, adminOrAbove, archive);
  return router;
}
