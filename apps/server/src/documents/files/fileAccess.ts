/** What the file routes share: who sees a file, their refusals and their audit records. */
import type { Request } from "express";
import type { Actor } from "../../core/audit/actor.ts";
import { type AuditEntry, auditLog } from "../../core/audit/auditLog.ts";
import { AVAILABLE, type FileRow, Files } from "../../records/documents/files.ts";
import { ServiceRequests } from "../../records/phone/serviceRequests.ts";
import { actorHandlers } from "../../core/access/actorHandlers.ts";
import { idOf } from "../input.ts";
import { isTeamMember } from "../ownership.ts";
import { refusedByCode } from "../../platform/requests/refused.ts";

export const FILE_NOT_FOUND = refusedByCode(404, "FILE_NOT_FOUND");
export const ALREADY_DELETED = refusedByCode(409, "ALREADY_DELETED");

export const fileHandler = actorHandlers(refusedByCode(401, "ACTOR_NOT_FOUND"));

/** An account owner sees every file of its tenant; a team member its uploads and what is shared with it. */
export function buildVisibilityFilter(actor: Actor) {
  const { agentId, ownerId } = actor;
  const ownOrShared = [{ ownerId }, { "sharedWith.targetId": ownerId }];
  return { agentId, ...(isTeamMember(actor) && { $or: ownOrShared }) };
}

export function visibleFile(actor: Actor, id: unknown) {
  return { _id: idOf(id), ...buildVisibilityFilter(actor) };
}

/**
 * A file attached to one of the account's service requests; only the account owner gets it. After a company
 * transfer the requests are the new agent's, while their files are still stored under the previous one.
 */
export async function requestAttachment(actor: Actor, id: unknown): Promise<FileRow | null> {
  if (isTeamMember(actor)) return null;
  const file = await Files.findOne({ _id: idOf(id), pool: "mobile", ...AVAILABLE }).lean();
  if (!file) return null;
  const request = await ServiceRequests.exists({
    agentId: actor.agentId,
    companyId: file.company,
    $or: [{ "attachments.fileId": file._id }, { "thread.attachments.fileId": file._id }],
  });
  return request && file;
}

export function auditFile(
  req: Request,
  file: Pick<FileRow, "_id" | "originalName" | "company">,
  entry: AuditEntry,
): Promise<void> {
  const entity = { type: "File", id: file._id, name: file.originalName };
  return auditLog({ req, entity, companyId: file.company, ...entry });
}

/** How the audit log describes an uploaded or deleted file. */
export function describeFile({ originalName, employeeName, pool, size, mime }: FileRow) {
  return { originalName, ...(employeeName && { employeeName }), pool, size, mime };
}
