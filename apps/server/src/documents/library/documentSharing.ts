/** Who else sees a document: direct shares, its library folder, and the phone app. */
import type { documentsApi } from "@quorvex/contracts/api/documents";
import type { Response } from "express";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { isCastError, sendServerError } from "../../platform/requests/answers.ts";
import { logFor } from "../../platform/log.ts";
import { DocumentFolders } from "../../records/documents/documentFolders.ts";
import { Documents } from "../../records/documents/documents.ts";
import { readMarks, saveMarks } from "../clientVisibility.ts";
import { actorHandlers } from "../../core/access/actorHandlers.ts";
import { optionalIdOf } from "../input.ts";
import { buildMutationFilter } from "../ownership.ts";
import { Refused, refusedByCode, refusedInWords } from "../../platform/requests/refused.ts";
import { auditDocument, documentHandler, NO_ACCESS } from "./documentAccess.ts";
import { expandDocument, serializeDocument } from "./documentView.ts";
import { addRecipients, describeRemoval, shareOf, unshareFilter } from "./userShares.ts";

/**
 * One answer for both cases, so it doesn't reveal whether the document exists.
 */
const CANNOT_SHARE = refusedInWords(
  404,
  "Doküman bulunamadı veya paylaşma yetkiniz yok / Document not found or you cannot share it",
);
const NO_TARGETS = refusedInWords(
  400,
  "Paylaşılacak kişi seçilmedi / No one was chosen to share with",
);
const SHARE_NOT_FOUND = refusedInWords(404, "Paylaşım kaydı yok / Share not found");
const FOLDER_NOT_FOUND = refusedInWords(
  404,
  "Klasör bulunamadı veya yetkiniz yok / Folder not found or you have no access",
);

export const shareDocument = documentHandler<typeof documentsApi.share>(
  "shareDocument",
  async (req, res, actor) => {
    const filter = buildMutationFilter(actor, req.params.id);
    const { targets } = req.body;
    if (!Array.isArray(targets) || targets.length === 0) return NO_TARGETS;
    // addRecipients gets a function that loads the document, not the document itself. Its result
    // is empty if the filter found nothing, a refusal, or the record with what was added.
    const shared = await addRecipients(() => Documents.findOne(filter).exec(), targets, actor);
    if (!shared) return CANNOT_SHARE;
    if (shared instanceof Refused) return shared;
    const { record, added } = shared;
    // `employee` comes after the spread, so the answer holds the record's own value and not the
    // expanded employee.
    const data = { ...(await expandDocument(record.toObject())), employee: record.employee };
    // If nobody new was added, the request still succeeds, but no audit record is written.
    if (!added)
      return res.json({ success: true, data, message: "Yeni paylaşım yok / No new shares" });
    const meta = { title: record.title, ...added, type: record.type };
    await auditDocument(req, record, { action: ACTIONS.DOCUMENT_SHARED, meta });
    return res.json({ success: true, data });
  },
);

export const unshareDocument = documentHandler<typeof documentsApi.unshare>(
  "unshareDocument",
  async (req, res, actor) => {
    const { id, userId } = req.params;
    // Read before the removal, because the audit record describes an entry that $pull is about to
    // delete. The HTML isn't needed and can be large.
    const before = await Documents.findOne(unshareFilter(actor, id, userId), "-html").lean();
    if (!before) return NO_ACCESS;
    const entry = shareOf(before, userId);
    if (!entry) return SHARE_NOT_FOUND;
    // $pull changes only this user's entries on the server, so a share added to the document in
    // the meantime survives.
    const pull = { $pull: { sharedWith: { userId } } };
    const row = await Documents.findByIdAndUpdate(id, pull, { returnDocument: "after" }).lean();
    // The document can be deleted between the two queries.
    if (!row) return NO_ACCESS;
    const meta = { title: row.title, ...describeRemoval(entry, actor) };
    await auditDocument(req, row, { action: ACTIONS.DOCUMENT_UNSHARED, meta });
    return res.json({ success: true, data: serializeDocument(row) });
  },
);

export const moveDocumentToFolder = documentHandler<typeof documentsApi.moveToFolder>(
  "moveDocumentToFolder",
  async (req, res, actor) => {
    const record = await Documents.findOne(buildMutationFilter(actor, req.params.id));
    if (!record) return NO_ACCESS;
    // A missing or empty `folderId` takes the document out of its folder.
    const folderId = optionalIdOf(req.body.folderId);
    const { agentId } = actor;
    // Only folders of the actor's own tenant qualify. A folder that another tenant has shared with
    // the actor is visible to it but is answered FOLDER_NOT_FOUND here.
    const folder = folderId && (await DocumentFolders.findOne({ _id: folderId, agentId }).lean());
    if (folderId && !folder) return FOLDER_NOT_FOUND;
    // Must be read before the field is set, or the audit record would show the new folder as the
    // previous one.
    const previousFolderId = record.folderId ?? null;
    // undefined removes the field, where null would be stored as a value.
    await record.set("folderId", folderId ?? undefined).save();
    await auditDocument(req, record, {
      action: ACTIONS.DOCUMENT_FOLDER_MOVED,
      meta: {
        title: record.title,
        previousFolderId,
        newFolderId: folderId,
        newFolderName: folder?.name ?? null,
      },
    });
    return res.json({ success: true, data: serializeDocument(record.toObject()) });
  },
);

/**
 * Cast errors, such as the one idOf throws for a malformed id, go to the shared error answer.
 * Anything else is logged under the handler's name and answered with a fixed code, without details
 * of the error.
 */
function visibilityFailed(res: Response, error: unknown, name: string): unknown {
  if (isCastError(error)) return sendServerError(res, error, name);
  logFor(name).error("failed:", error);
  return refusedByCode(500, "CLIENT_VISIBILITY_FAILED").send(res);
}

/**
 * These refusals carry codes, unlike the bilingual sentences of the other handlers here.
 */
const visibilityHandler = actorHandlers(refusedByCode(401, "ACTOR_NOT_FOUND"), visibilityFailed);

export const setClientVisibility = visibilityHandler<typeof documentsApi.setClientVisibility>(
  "setClientVisibility",
  async (req, res, actor) => {
    // The body is checked before the database is read, so invalid marks are refused even when the
    // document doesn't exist.
    const marks = readMarks(req.body);
    if (marks instanceof Refused) return marks;
    const record = await Documents.findOne(buildMutationFilter(actor, req.params.id));
    if (!record) return refusedByCode(404, "DOCUMENT_NOT_FOUND");
    // Marks left from a time outside the phone app are dropped, so the document enters it with
    // just the marks of this request. serializeDocument hides such leftovers too.
    if (!record.inPhoneApp) record.set({ clientVisibility: undefined, inPhoneApp: true });
    // Nothing is saved in this handler itself: the record goes to saveMarks with the changes from
    // the line above. The answer and the audit record use the marks it returns.
    const clientVisibility = await saveMarks(record, marks, actor);
    if (clientVisibility instanceof Refused) return clientVisibility;
    const meta = { documentId: String(record._id), ...clientVisibility };
    await auditDocument(req, record, { action: ACTIONS.DOCUMENT_CLIENT_VISIBILITY, meta });
    return res.json({ success: true, document: { _id: record._id, clientVisibility } });
  },
);
