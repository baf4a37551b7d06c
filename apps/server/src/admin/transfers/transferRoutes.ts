/** Company transfers. This process never touches their collections: the main API does. */
import {
  adminTransfersApi as api,
  type TransferAction,
} from "@quorvex/contracts/api/admin/transfers";
import { transferCaseworkApi as engine } from "@quorvex/contracts/api/transferCasework";
import type { Router } from "express";
import type { z } from "zod";
import { audit } from "../audit/auditWriter.ts";
import { adminOrAbove, callerOf, guardedRouter, superAdminOnly } from "../auth/guards.ts";
import { mainApiBridge } from "../bridge/mainApiBridge.ts";
import { adminHandler, ok } from "../pipeline/apiResponse.ts";
import { idParam, validate } from "../pipeline/validate.ts";
import {
  assignRules,
  banRules,
  decideRules,
  disputeRules,
  extendRules,
  forceRules,
  reasonRules,
} from "./transferRules.ts";

const call = mainApiBridge({
  code: "TRANSFERS_NOT_CONFIGURED",
  message: "Main API is not configured for transfers",
});

const stats = adminHandler<typeof api.stats>(async (req, res) => {
  ok(res, await call(callerOf(req), engine.stats));
});

const list = adminHandler<typeof api.list>(async (req, res) => {
  const { status, flow, adminQueue, stuck, q, page } = req.query;
  const query = { status, flow, adminQueue, stuck, q, page };
  ok(res, await call(callerOf(req), engine.list, { query }));
});

const get = adminHandler<typeof api.get>(async (req, res) => {
  ok(res, await call(callerOf(req), engine.get, { params: validate(idParam, req.params) }));
});

const ban = adminHandler<typeof api.ban>(async (req, res) => {
  const { agentId, ...body } = validate(banRules, { ...req.body, ...req.params });
  const result = await call(callerOf(req), engine.banAgent, { params: { agentId }, body });
  const after = { action: "claim-ban", ...body };
  await audit(req, { action: "transfer", entity: "Agent", entityId: agentId, after });
  ok(res, result);
});

/** Passes on only the fields that `rules` names. The audit row names the action as its path does. */
function act(name: TransferAction, rules: z.ZodType<{ id: string }>) {
  return adminHandler<(typeof api)[TransferAction]>(async (req, res) => {
    const { id, ...body } = validate(rules, { ...req.body, ...req.params });
    const transfer = await call(callerOf(req), engine[name], { params: { id }, body });
    const after = { action: api[name].path.split("/").at(-1), ...body, status: transfer.status };
    await audit(req, { action: "transfer", entity: "CompanyTransfer", entityId: id, after });
    ok(res, transfer);
  });
}

const ACTIONS = [
  ["cancel", adminOrAbove, reasonRules],
  ["extend", adminOrAbove, extendRules],
  ["assignMatch", adminOrAbove, assignRules],
  ["decide", adminOrAbove, decideRules],
  ["resolveDispute", adminOrAbove, disputeRules],
  ["retry", adminOrAbove, reasonRules],
  ["forceComplete", superAdminOnly, forceRules],
  ["revert", superAdminOnly, reasonRules],
] as const;

export function transferRoutes(): Router {
  const router = guardedRouter("/transfers");
  router.serve(api.stats, stats);
  router.serve(api.list, list);
  router.serve(api.ban, superAdminOnly, ban);
  router.serve(api.get, get);
  for (const [name, guard, rules] of ACTIONS) router.serve(api[name], guard, act(name, rules));
  return router;
}
