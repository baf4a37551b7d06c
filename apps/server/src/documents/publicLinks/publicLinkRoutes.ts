/** `/public-links`: the share screens ask for protection options, and create and revoke links. */
import {
  MANAGED_LINK_KINDS,
  type ManagedLinkKind,
  publicLinksApi,
} from "@quorvex/contracts/api/publicLinks";
import type { Route } from "@quorvex/contracts/api/route";
import { LINK_CHANNELS, LINK_KINDS, type PublicLinkKind } from "@quorvex/contracts/publicLink";
import type { Request } from "express";
import { callerId } from "../../core/access/signedInRequest.ts";
import { fullName } from "../../core/audit/actor.ts";
import { type AuditEntry, auditLog } from "../../core/audit/auditLog.ts";
import { featureRouter, type Responder, routeHandler } from "../../platform/requests/routes.ts";
import { P45Documents } from "../../records/documents/p45Documents.ts";
import { P60Documents } from "../../records/documents/p60Documents.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { Refused, refusedByCode } from "../../platform/requests/refused.ts";
import { answerLinkFailure } from "./linkFailure.ts";
import { ENTITY_TYPES } from "./linkResources.ts";
import { revokeForResource } from "./publicLinkService.ts";
import {
  createLinkFor,
  loadShareTarget,
  protectionOptions,
  type ShareTarget,
} from "./shareTargets.ts";

function linkHandler<R extends Route>(name: string, respond: Responder<R>) {
  return routeHandler<R>(`public-links/${name}`, respond, answerLinkFailure);
}

/** `kind` is undefined if the request named one that the route doesn't take. */
async function targetOf<Kind extends PublicLinkKind>(
  req: Request,
  kind: Kind | undefined,
  resourceId: unknown,
): Promise<ShareTarget<Kind> | Refused> {
  if (!kind) return refusedByCode(400, "BAD_KIND");
  return loadShareTarget({ kind, resourceId, userId: callerId(req) });
}

function auditResource(
  req: Request,
  { kind, resource, company }: ShareTarget<ManagedLinkKind>,
  verb: "generated" | "revoked",
  meta: AuditEntry["meta"],
): Promise<void> {
  const name = kind === "file" ? resource.originalName : resource.title;
  const entity = { type: ENTITY_TYPES[kind], id: resource._id, name };
  const action = `${kind}.public-link.${verb}` as const;
  return auditLog({ req, action, entity, companyId: company?._id, meta });
}

/** Revokes the links of every snapshot that the employee has in the company: a P60 has one a tax year. */
async function revokeTaxForm(req: Request, kind: "p45" | "p60", employeeId: string) {
  const target = await targetOf(req, kind, employeeId);
  if (target instanceof Refused) return target;
  const { employee, company, agentId } = target;
  const ofEmployee = { employee: employee._id, company: company._id };
  const snapshotIds = await (kind === "p45"
    ? P45Documents.distinct("_id", ofEmployee)
    : P60Documents.distinct("_id", ofEmployee));
  const counts = await Promise.all(
    snapshotIds.map((resourceId) => revokeForResource({ kind, resourceId, agentId })),
  );
  const revoked = counts.reduce((sum, count) => sum + count, 0);
  const id = (kind === "p45" && snapshotIds[0]) || employee._id;
  await auditLog({
    req,
    action: `${kind}.public-link.revoked`,
    entity: { type: ENTITY_TYPES[kind], id, name: fullName(employee) },
    companyId: company._id,
    meta: { revoked },
  });
  return revoked;
}

const options = linkHandler<typeof publicLinksApi.options>("options", async (req, res) => {
  const target = await targetOf(req, oneOf(LINK_KINDS, req.query.kind), req.query.resourceId);
  if (target instanceof Refused) return target;
  return res.json({ success: true, ...protectionOptions(target) });
});

const create = linkHandler<typeof publicLinksApi.create>("create", async (req, res) => {
  const { kind, resourceId, protection } = req.body;
  const target = await targetOf(req, oneOf(MANAGED_LINK_KINDS, kind), resourceId);
  if (target instanceof Refused) return target;
  const channel = oneOf(LINK_CHANNELS, req.body.channel) ?? null;
  const choices = { channel, protection, createdBy: callerId(req) };
  const { url, link } = await createLinkFor(target, choices);
  const factor = link.factor.type;
  await auditResource(req, target, "generated", { linkId: String(link._id), channel, factor });
  return res.json({ success: true, url, factor });
});

const revokeP45 = linkHandler<typeof publicLinksApi.revokeP45>("revoke-p45", async (req, res) => {
  const revoked = await revokeTaxForm(req, "p45", req.params.employeeId);
  return revoked instanceof Refused ? revoked : res.json({ success: true, revoked });
});

const revokeP60 = linkHandler<typeof publicLinksApi.revokeP60>("revoke-p60", async (req, res) => {
  const revoked = await revokeTaxForm(req, "p60", req.params.employeeId);
  return revoked instanceof Refused ? revoked : res.json({ success: true, revoked });
});

const revoke = linkHandler<typeof publicLinksApi.revoke>("revoke", async (req, res) => {
  const { params } = req;
  const target = await targetOf(req, oneOf(MANAGED_LINK_KINDS, params.kind), params.resourceId);
  if (target instanceof Refused) return target;
  const revoked = await revokeForResource({ ...target, resourceId: target.resource._id });
  await auditResource(req, target, "revoked", { revoked });
  return res.json({ success: true, revoked });
});

export const publicLinkRoutes = featureRouter("/public-links");
publicLinkRoutes.serve(publicLinksApi.options, options);
publicLinkRoutes.serve(publicLinksApi.create, create);
// Before the general route, whose `:kind` would match them.
publicLinkRoutes.serve(publicLinksApi.revokeP45, revokeP45);
publicLinkRoutes.serve(publicLinksApi.revokeP60, revokeP60);
publicLinkRoutes.serve(publicLinksApi.revoke, revoke);
