/** The only writer of the audit log. It never throws: a failed write is logged. */
import type { AuditAction } from "@quorvex/contracts/auditActions";
import type { AuditCategory, AuditEntity, Fields } from "@quorvex/contracts/auditLog";
import type { Request } from "express";
import type { Types } from "mongoose";
import { clientIp } from "../../platform/requests/clientAddress.ts";
import { logFor } from "../../platform/log.ts";
import { activityNew } from "../realtime/activityNew.ts";
import { Logs } from "../../records/core/logs.ts";
import { type AuditActor, resolveAuditActor } from "./actor.ts";
import { inferCategory } from "./auditActions.ts";
import {
  areTooLarge,
  buildChangedFieldsSnapshot,
  computeDiff,
  redact,
  shortened,
} from "./snapshots.ts";

export { ACTIONS } from "./auditActions.ts";

type Id = Types.ObjectId | string;

export interface AuditEntry {
  /** Supplies the signed-in caller, the IP address and the user agent. */
  req?: Request;
  action: AuditAction;
  /** Overrides the category derived from the action. */
  category?: AuditCategory;
  title?: string;
  /** The object acted on, with its current name. Its `companyId` is the default for the entry's. */
  entity?: AuditEntity<Id> & { companyId?: Id | null };
  /** Plain copies of the record. A creation has only `after`, a deletion only `before`. */
  before?: object | null;
  after?: object | null;
  meta?: Fields;
  /** What the actor typed as the reason. */
  reason?: string;
  companyId?: Id | null;
  /** The team member whom an owner's action was about. */
  teamId?: Id | null;
  /** The tenant, for entries without a signed-in user. */
  agentId?: Id | null;
  /**
   * The actor, when nobody is signed in or we act on someone's behalf. No row is written without an
   * actor.
   */
  actorIdOverride?: Id;
  expiresAt?: Date;
}

const ACTION_FORMAT = /^[a-z][a-z0-9]*(?:\.[a-z][a-z0-9-]*)+$/u;
const log = logFor("auditLog");

/** An id that is no desktop account (a job, a phone user) is kept and recorded as a "system" actor. */
async function actorOf({ req, actorIdOverride }: AuditEntry): Promise<AuditActor> {
  const id = actorIdOverride ?? req?.user?.userId;
  const known = id ? await resolveAuditActor(id) : null;
  return known ?? { actorId: actorIdOverride, actorType: "system", actorName: "System" };
}

function detailsOf({ before, after, meta: given = {} }: AuditEntry) {
  const meta = redact(given) as Fields;
  const snapshots = {
    ...buildChangedFieldsSnapshot(redact(before), redact(after)),
    diff: computeDiff(before, after),
  };
  if (!areTooLarge({ ...snapshots, meta })) return { ...snapshots, meta };
  return { meta: areTooLarge(meta) ? {} : meta, detailsOmitted: true };
}

function rowOf(entry: AuditEntry, actor: AuditActor) {
  const { req, action, entity } = entry;
  const { agentId: ownerId, ...who } = actor;
  return {
    ...who,
    agentId: entry.agentId || ownerId,
    teamId: entry.teamId || (actor.actorType === "team" ? actor.actorId : undefined),
    companyId: entry.companyId || entity?.companyId || undefined,
    category: entry.category ?? inferCategory(action),
    action,
    title: entry.title,
    entity: entity && {
      type: entity.type,
      id: entity.id,
      name: entity.name && shortened(entity.name),
    },
    ...detailsOf(entry),
    reason: entry.reason ? shortened(entry.reason) : undefined,
    ip: req && clientIp(req),
    userAgent: req?.get("user-agent"),
    expiresAt: entry.expiresAt ?? null,
  };
}

/** Writes one row. Resolves even when the write fails. */
export async function auditLog(entry: AuditEntry): Promise<void> {
  const { action } = entry;
  if (!action) {
    log.warn("action zorunlu — log atlandı");
    return;
  }
  if (!ACTION_FORMAT.test(action)) {
    log.warn(`${action} convention'a uymuyor (beklenen: lower.case.dot-namespace)`);
  }
  try {
    const row = await Logs.create(rowOf(entry, await actorOf(entry)));
    activityNew(row).catch((error: unknown) => log.error("activity:new", error));
  } catch (error) {
    log.error("yazılamadı:", error);
  }
}
