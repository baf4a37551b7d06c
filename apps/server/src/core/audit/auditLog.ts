/** The one writer of the audit log. It never fails its caller: what it can't write, it reports. */
import type { AuditCategory, AuditEntity, Fields } from "@quorvex/contracts/auditLog";
import type { Request } from "express";
import type { Types } from "mongoose";
import { clientIp } from "../../platform/clientAddress.ts";
import { logFor } from "../../platform/log.ts";
import { activityNew } from "../realtime/activityNew.ts";
import { Logs } from "../../records/core/logs.ts";
import { type Actor, resolveActor } from "./actor.ts";
import { inferCategory } from "./auditActions.ts";
import { buildChangedFieldsSnapshot, computeDiff, redact } from "./snapshots.ts";

export { ACTIONS } from "./auditActions.ts";

type Id = Types.ObjectId | string;

export interface AuditEntry {
  /** Gives the signed-in caller, the client's address and its program. */
  req?: Request;
  /** Normally one of `ACTIONS`. */
  action: string;
  /** Only where the action's own category would not do. */
  category?: AuditCategory;
  title?: string;
  /** The object acted on, with the name that it has now. `companyId` stands in for the entry's own. */
  entity?: AuditEntity<Id> & { companyId?: Id | null };
  /** Plain copies from before and after the action; a creation has only the second, a deletion only the first. */
  before?: object | null;
  after?: object | null;
  meta?: Fields;
  /** What the actor typed as the reason. */
  reason?: string;
  companyId?: Id | null;
  /** The team member whom an owner's action was about. */
  teamId?: Id | null;
  /** The account owner, where nobody is signed in. */
  agentId?: Id | null;
  /** Who acted, where nobody is signed in or on somebody's behalf. Without either no row is written. */
  actorIdOverride?: Id;
  expiresAt?: Date;
}

const ACTION_FORMAT = /^[a-z]+(?:\.[a-z][a-z0-9-]*)+$/u;
const log = logFor("auditLog");

/** Who acted; a job or a person of the phone app is no account here and goes by the id that it states. */
async function actorOf({ req, actorIdOverride }: AuditEntry): Promise<Actor> {
  const id = actorIdOverride ?? req?.user?.userId;
  const known = id ? await resolveActor(id) : null;
  return known ?? { actorId: actorIdOverride, actorType: "system", actorName: "System" };
}

function rowOf(entry: AuditEntry, actor: Actor) {
  const { req, action, entity, before, after } = entry;
  const { agentId: ownerId, ...who } = actor;
  return {
    ...who,
    agentId: entry.agentId || ownerId,
    teamId: entry.teamId || (actor.actorType === "team" ? actor.actorId : undefined),
    companyId: entry.companyId || entity?.companyId || undefined,
    category: entry.category ?? inferCategory(action),
    action,
    title: entry.title,
    entity: entity && { type: entity.type, id: entity.id, name: entity.name },
    ...buildChangedFieldsSnapshot(redact(before), redact(after)),
    diff: computeDiff(before, after),
    meta: redact(entry.meta ?? {}) as Fields,
    reason: entry.reason || undefined,
    ip: req && clientIp(req),
    userAgent: req?.get("user-agent"),
    expiresAt: entry.expiresAt ?? null,
  };
}

/** Writes one row and resolves when that is done, or when it could not be. */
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
