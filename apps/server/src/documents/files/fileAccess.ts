/** What the file routes share: who sees a file, their refusals and their audit records. */
import type { Request } from "express";
import type { Actor } from "../../core/audit/actor.ts";
import { type AuditEntry, auditLog } from "../../core/audit/auditLog.ts";
import { AVAILABLE, type FileRow, Files } from "../../records/documents/files.ts";
import { ServiceRequests } from "../../records/phone/serviceRequests.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { actorHandlers } from "../../core/access/actorHandlers.ts";
import { idOf } from "../input.ts";
import { isTeamMember } from "../ownership.ts";
import { refusedByCode } from "../../platform/requests/refused.ts";
import { phoneUploads } from "./fileQuery.ts";

export const FILE_NOT_FOUND = refusedByCode(404, "FILE_NOT_FOUND");
export const ALREADY_DELETED = refusedByCode(409, "ALREADY_DELETED");

export const fileHandler = actorHandlers(refusedByCode(401, "ACTOR_NOT_FOUND"));

const ownOrShared = ({ ownerId }: Actor) => [{ ownerId }, { "sharedWith.targetId": ownerId }];

/**
 * An account owner sees every file of its tenant; a team member its uploads, what is shared with it, and what the
 * companies that are assigned to it send from the phone app. No share is stored for the last: it would outlive the
 * assignment.
 */
export async function buildVisibilityFilter(actor: Actor) {
  const { agentId, ownerId } = actor;
  if (!isTeamMember(actor)) return { agentId };
  const companyIds = await Companies.distinct("_id", { agentId, teamID: ownerId });
  return { agentId, $or: [...ownOrShared(actor), phoneUploads(companyIds)] };
}

export async function findVisibleFile(
  actor: Actor,
  id: unknown,
  only: Partial<typeof AVAILABLE> = {},
): Promise<FileRow | null> {
  const _id = idOf(id);
  const visible = await buildVisibilityFilter(actor);
  return Files.findOne({ ...visible, ...only, _id }).lean();
}

/** A team member doesn't decide who in the company sees what the company itself has sent. */
export function buildMarkingFilter(actor: Actor, id: unknown) {
  const { agentId } = actor;
  return { _id: idOf(id), agentId, ...(isTeamMember(actor) && { $or: ownOrShared(actor) }) };
}

/**
 * A file attached to one of the account's service requests, for the account owner and for the team member who has the
 * company. It can be opened there, but it is in no list. Requests that moved to a new agent under an earlier release
 * left their files with the previous one.
 */
export async function requestAttachment(actor: Actor, id: unknown): Promise<FileRow | null> {
  const { agentId, ownerId } = actor;
  const file = await Files.findOne({ _id: idOf(id), pool: "mobile", ...AVAILABLE }).lean();
  if (!file) return null;
  const { _id, company } = file;
  if (isTeamMember(actor) && !(await Companies.exists({ _id: company, agentId, teamID: ownerId })))
    return null;
  const request = await ServiceRequests.exists({
    agentId,
    companyId: company,
    $or: [{ "attachments.fileId": _id }, { "thread.attachments.fileId": _id }],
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
