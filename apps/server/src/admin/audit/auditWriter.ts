/** The only writer of the admin audit log. */
import type { IncomingMessage } from "node:http";
import type { AdminAuditAction } from "@quorvex/contracts/api/admin/auditLogs";
import { areTooLarge } from "../../core/audit/snapshots.ts";
import { messageOf } from "../../platform/log.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { AdminAuditLogs } from "../../records/admin/adminAuditLogs.ts";
import { callerIfAny } from "../auth/guards.ts";
import { logger } from "../pipeline/logger.ts";

type AnyRequest = IncomingMessage & { ip?: string | undefined };

export interface ClientMeta {
  ip: string | null;
  userAgent: string | null;
}

export interface AuditedChange {
  action: AdminAuditAction;
  entity: string;
  entityId?: AnyId | number | null;
  before?: unknown;
  after?: unknown;
  /** Stands for the actor at sign-in, where nobody is signed in yet. */
  postedEmail?: string;
}

export function clientMeta({ ip, headers }: AnyRequest): ClientMeta {
  return {
    ip: ip || headers["x-forwarded-for"]?.toString() || null,
    userAgent: headers["user-agent"] ?? null,
  };
}

/** Call it after the change has succeeded. It never throws: a lost row must not fail the request. */
export async function audit(req: AnyRequest, change: AuditedChange): Promise<void> {
  const { action, entity, entityId, before = null, after = null, postedEmail = null } = change;
  const actor = callerIfAny(req);
  try {
    await AdminAuditLogs.create({
      actorId: actor?._id ?? null,
      actorEmail: actor?.email ?? postedEmail,
      action,
      entity,
      entityId: entityId?.toString() ?? null,
      ...(areTooLarge({ before, after }) ? { detailsOmitted: true } : { before, after }),
      ...clientMeta(req),
    });
  } catch (error) {
    logger.error(`[audit] failed to write log: ${messageOf(error)}`);
  }
}
