/** What the document routes share: who may read a document, their refusals and their audit records. */
import type { DocumentScope } from "@quorvex/contracts/api/documents";
import type { Request } from "express";
import type { QueryFilter } from "mongoose";
import type { Actor } from "../../core/audit/actor.ts";
import { type AuditEntry, auditLog } from "../../core/audit/auditLog.ts";
import { DocumentFolders } from "../../records/documents/documentFolders.ts";
import { type DocumentRow, Documents } from "../../records/documents/documents.ts";
import { actorHandlers } from "../../core/access/actorHandlers.ts";
import { idOf } from "../input.ts";
import { isTeamMember } from "../ownership.ts";
import { refusedInWords } from "../../platform/requests/refused.ts";

export const DOCUMENT_NOT_FOUND = refusedInWords(404, "Doküman bulunamadı / Document not found");
export const NO_ACCESS = refusedInWords(
  404,
  "Doküman bulunamadı veya yetkiniz yok / Document not found or you have no access",
);

export const documentHandler = actorHandlers(
  refusedInWords(404, "Kullanıcı bulunamadı / User not found"),
);

/** The library folders that the actor sees: its tenant's, and those that are shared with it. */
export function visibleFolders({ agentId, ownerId }: Actor) {
  return { $or: [{ agentId }, { "sharedWith.userId": ownerId }] };
}

export async function buildVisibilityFilter(
  actor: Actor,
  scope: Exclude<DocumentScope, "tenant-all"> = "all",
): Promise<QueryFilter<DocumentRow>> {
  const own = { ownerId: actor.ownerId };
  const sharedDirectly = { "sharedWith.userId": actor.ownerId };
  if (scope === "own") return own;
  if (scope === "personal") return { $or: [own, sharedDirectly] };
  if (!isTeamMember(actor)) return { agentId: actor.agentId };
  const folderIds = await DocumentFolders.distinct("_id", visibleFolders(actor));
  const shared = [sharedDirectly, { folderId: { $in: folderIds } }];
  return { $or: scope === "shared" ? shared : [own, ...shared] };
}

export async function findVisibleDocument(actor: Actor, id: unknown): Promise<DocumentRow | null> {
  return Documents.findOne({ _id: idOf(id), ...(await buildVisibilityFilter(actor)) }).lean();
}

/** Without the content: it can be too large for a log row, and people who read the log may not see it. */
export function auditSnapshot({ html: _html, preview: _preview, ...rest }: DocumentRow): object {
  return rest;
}

export function auditDocument(
  req: Request,
  { _id, title, company }: Pick<DocumentRow, "_id" | "title" | "company">,
  entry: AuditEntry,
): Promise<void> {
  const entity = { type: "Document", id: _id, name: title || String(_id) };
  return auditLog({ req, entity, companyId: company, ...entry });
}
