/** The library folders. Everybody in a tenant sees all of its folders and the documents in them. */
import type { libraryFoldersApi } from "@quorvex/contracts/api/documents";
import { DOCUMENT_LIMITS } from "@quorvex/contracts/document";
import type { Request } from "express";
import { type Actor, ownerFieldsOf } from "../../core/audit/actor.ts";
import { ACTIONS, type AuditEntry, auditLog } from "../../core/audit/auditLog.ts";
import {
  type DocumentFolderRow,
  DocumentFolders,
} from "../../records/documents/documentFolders.ts";
import { Documents } from "../../records/documents/documents.ts";
import { mayEditFromList } from "../../core/access/clientRevision.ts";
import { actorHandlers } from "../../core/access/actorHandlers.ts";
import { idOf } from "../input.ts";
import { buildMutationFilter } from "../ownership.ts";
import { LISTED_SHARES, ownShare } from "../shareList.ts";
import { countBy } from "../../platform/countBy.ts";
import { Refused, refusedInWords } from "../../platform/requests/refused.ts";
import { refuseLongText } from "../../platform/limits/textLimits.ts";
import { visibleFolders } from "./documentAccess.ts";
import {
  addRecipients,
  describeRemoval,
  type ListedShares,
  shareOf,
  sharerFor,
  unshareFilter,
  withShareCount,
} from "./userShares.ts";
import { trimmedIn } from "../../platform/requests/texts.ts";

/**
 * A longer colour is cut to this length, not refused.
 */
const MAX_COLOR_LENGTH = 50;
/**
 * The same answer for a missing folder and for one the actor may not change.
 */
const NO_ACCESS = refusedInWords(404, "Klasör bulunamadı veya yetkiniz yok");

const folderHandler = actorHandlers(refusedInWords(404, "Kullanıcı bulunamadı"));

/**
 * Built from the schema, so a new folder field is listed without a change here. LISTED_SHARES
 * comes last, so its entries win over a path of the same name.
 */
const LISTED_FIELDS = {
  ...Object.fromEntries(Object.keys(DocumentFolders.schema.paths).map((path) => [path, 1])),
  ...LISTED_SHARES,
};

type ListedFolder = DocumentFolderRow & ListedShares;

/**
 * The count is passed in, so a list can count for all its folders at once. `sharerFor` may give
 * nothing, in which case the spread adds no fields.
 */
const viewOf = (folder: ListedFolder, viewer: Actor, documentCount: number) => ({
  ...withShareCount(folder),
  documentCount,
  ...sharerFor(folder, viewer),
});

/**
 * Runs one count query per call, which suits a single folder. listFolders counts for the whole
 * list instead.
 */
async function serializeFolder(folder: ListedFolder, viewer: Actor) {
  return viewOf(folder, viewer, await Documents.countDocuments({ folderId: folder._id }));
}

/**
 * `entry` is spread first, so it can't replace the request or the entity. Its `meta` is merged
 * with the folder's name: { color } becomes { name, color }.
 */
function auditFolder(req: Request, { _id, name }: DocumentFolderRow, entry: AuditEntry) {
  const entity = { type: "DocumentFolder", id: _id, name };
  return auditLog({ ...entry, req, entity, meta: { name, ...entry.meta } });
}

/**
 * "own" means all folders of the tenant, not just those the actor created, unlike the same scope
 * for documents. An unknown or missing scope gives both the tenant's and the shared folders.
 */
function scopeFilter(scope: unknown, actor: Actor) {
  if (scope === "own") return { agentId: actor.agentId };
  return scope === "shared" ? { "sharedWith.userId": actor.ownerId } : visibleFolders(actor);
}

export const listFolders = folderHandler<typeof libraryFoldersApi.list>(
  "listFolders",
  async (req, res, actor) => {
    const filter = scopeFilter(req.query.scope, actor);
    // An empty projection returns whole folders to clients that may edit straight from the list.
    // Others get the listed fields and only the actor's own share entries.
    const folders = await DocumentFolders.find(filter)
      .select(mayEditFromList(req) ? {} : { ...LISTED_FIELDS, ownShares: ownShare(actor.ownerId) })
      .sort({ updatedAt: -1 })
      .lean<ListedFolder[]>();
    // One query counts the documents of all listed folders. Without folders the $in list is empty
    // and matches nothing.
    const folderId = { $in: folders.map(({ _id }) => _id) };
    const documentsIn = await countBy(Documents, { folderId }, "folderId");
    const data = folders.map((folder) => viewOf(folder, actor, documentsIn(folder._id)));
    return res.json({ success: true, data });
  },
);

export const getFolder = folderHandler<typeof libraryFoldersApi.get>(
  "getFolder",
  async (req, res, actor) => {
    // Also finds a folder that another tenant has shared with the actor. idOf throws on a
    // malformed id before the query runs.
    const filter = { _id: idOf(req.params.id), ...visibleFolders(actor) };
    const folder = await DocumentFolders.findOne(filter).lean();
    if (!folder) return refusedInWords(404, "Klasör bulunamadı");
    return res.json({ success: true, data: await serializeFolder(folder, actor) });
  },
);

export const createFolder = folderHandler<typeof libraryFoldersApi.create>(
  "createFolder",
  async (req, res, actor) => {
    const name = trimmedIn(req.body.name);
    if (!name) return refusedInWords(400, "Klasör adı boş olamaz");
    const tooLong = refuseLongText(DOCUMENT_LIMITS, { name });
    if (tooLong) return tooLong;
    // A missing or blank colour becomes "blue".
    const color = (trimmedIn(req.body.color) || "blue").slice(0, MAX_COLOR_LENGTH);
    const record = await DocumentFolders.create({ ...ownerFieldsOf(actor), name, color });
    await auditFolder(req, record, { action: ACTIONS.FOLDER_CREATED, meta: { color } });
    const data = await serializeFolder(record.toObject(), actor);
    return res.status(201).json({ success: true, data });
  },
);

export const updateFolder = folderHandler<typeof libraryFoldersApi.update>(
  "updateFolder",
  async (req, res, actor) => {
    const record = await DocumentFolders.findOne(buildMutationFilter(actor, req.params.id));
    if (!record) return NO_ACCESS;
    const before = record.toObject();
    // A missing or blank name keeps the old one, whereas createFolder refuses it. The colour below
    // follows the same rule.
    const name = trimmedIn(req.body.name) || before.name;
    const tooLong = refuseLongText(DOCUMENT_LIMITS, { name }, before);
    if (tooLong) return tooLong;
    record.name = name;
    record.color = (trimmedIn(req.body.color) || before.color).slice(0, MAX_COLOR_LENGTH);
    // `before` and `after` are separate plain copies, so the audit record can show both states.
    const after = (await record.save()).toObject();
    const meta = { previousName: before.name, color: after.color };
    await auditFolder(req, after, { action: ACTIONS.FOLDER_UPDATED, before, after, meta });
    return res.json({ success: true, data: await serializeFolder(after, actor) });
  },
);

/**
 * Deletes the folder but keeps its documents, whoever owns them. Team members who saw a document
 * only through this folder stop seeing it.
 */
export const deleteFolder = folderHandler<typeof libraryFoldersApi.remove>(
  "deleteFolder",
  async (req, res, actor) => {
    const folder = await DocumentFolders.findOne(buildMutationFilter(actor, req.params.id)).lean();
    if (!folder) return NO_ACCESS;
    // Documents are detached before the folder is deleted. If the second step fails, an empty
    // folder remains and the deletion can be repeated. The other order could leave documents that
    // point to a folder that is gone.
    const { modifiedCount: detachedDocuments } = await Documents.updateMany(
      { folderId: folder._id },
      { $unset: { folderId: 1 } },
    );
    await DocumentFolders.deleteOne({ _id: folder._id });
    await auditFolder(req, folder, {
      action: ACTIONS.FOLDER_DELETED,
      before: folder,
      reason: trimmedIn(req.body.reason),
      meta: { detachedDocumentCount: detachedDocuments },
    });
    return res.json({ success: true, message: "Klasör silindi", detachedDocuments });
  },
);

export const shareFolder = folderHandler<typeof libraryFoldersApi.share>(
  "shareFolder",
  async (req, res, actor) => {
    const filter = buildMutationFilter(actor, req.params.id);
    const { targets } = req.body;
    if (!Array.isArray(targets) || targets.length === 0) {
      // Without targets the folder is still looked up, so that an actor without access gets the
      // 404 and not a hint that only the targets were missing.
      const isThere = await DocumentFolders.exists(filter);
      return isThere ? refusedInWords(400, "Paylaşılacak kişi seçilmedi") : NO_ACCESS;
    }
    const shared = await addRecipients(
      () => DocumentFolders.findOne(filter).exec(),
      targets,
      actor,
    );
    if (!shared) return NO_ACCESS;
    if (shared instanceof Refused) return shared;
    const { record, added } = shared;
    const data = await serializeFolder(record.toObject(), actor);
    // Sharing again with the same people succeeds but writes no audit record.
    if (!added) return res.json({ success: true, data, message: "Yeni paylaşım yok" });
    await auditFolder(req, record, { action: ACTIONS.FOLDER_SHARED, meta: added });
    return res.json({ success: true, data });
  },
);

export const unshareFolder = folderHandler<typeof libraryFoldersApi.unshare>(
  "unshareFolder",
  async (req, res, actor) => {
    const { id, userId } = req.params;
    // Loaded first for two reasons: unshareFilter decides whether the actor may remove this share,
    // and the entry must be known before $pull deletes it.
    const before = await DocumentFolders.findOne(unshareFilter(actor, id, userId)).lean();
    if (!before) return NO_ACCESS;
    const entry = shareOf(before, userId);
    if (!entry) return refusedInWords(404, "Paylaşım kaydı yok");
    // Returns the folder after the removal, so the share count in the answer is the new one. The
    // result is null if the folder was deleted since the first query.
    const folder = await DocumentFolders.findByIdAndUpdate(
      id,
      { $pull: { sharedWith: { userId } } },
      { returnDocument: "after" },
    ).lean();
    if (!folder) return NO_ACCESS;
    const meta = describeRemoval(entry, actor);
    await auditFolder(req, folder, { action: ACTIONS.FOLDER_UNSHARED, meta });
    return res.json({ success: true, data: await serializeFolder(folder, actor) });
  },
);
