/** Listing, creating, changing and deleting the folders of the file store. */
import type { fileFoldersApi } from "@quorvex/contracts/api/files";
import { FOLDER_POOLS, VALID_COLORS } from "@quorvex/contracts/file";
import type { Request } from "express";
import type { Types } from "mongoose";
import { verifyCompanyAndEmployeeScope } from "../../core/access/companyAccess.ts";
import { type Actor, ownerFieldsOf } from "../../core/audit/actor.ts";
import { ACTIONS, type AuditEntry, auditLog } from "../../core/audit/auditLog.ts";
import { FileFolders, type FileFolderRow } from "../../records/documents/fileFolders.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { actorHandlers } from "../../core/access/actorHandlers.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { optionalIdOf } from "../input.ts";
import { COMPANY_MOVED, hasMovedAway } from "../movedCompany.ts";
import { buildMutationFilter, isTeamMember } from "../ownership.ts";
import { refusedInWords } from "../../platform/requests/refused.ts";
import { buildBreadcrumb, countSubfolders, deleteFolderTree } from "./folderTree.ts";
import { trimmedIn } from "../../platform/requests/texts.ts";

const FOLDER_NOT_FOUND = refusedInWords(404, "Folder not found");
const EMPTY_LEVEL = { folders: [], breadcrumb: [], count: 0 };

const folderHandler = actorHandlers(refusedInWords(401, "Unauthorized"));

/**
 * The entry is spread first, so the request, entity and company set here win over the same keys in
 * it. Inside meta it is the other way round: the entry's keys win over folderId and name.
 */
function auditFolder(req: Request, folder: FileFolderRow, entry: AuditEntry): Promise<void> {
  const { _id: folderId, name, company } = folder;
  return auditLog({
    ...entry,
    req,
    entity: { type: "FileFolder", id: folderId, name },
    companyId: company,
    meta: { folderId, name, ...entry.meta },
  });
}

/**
 * Decides only about the company. Folders without a company pass for everybody in the tenant, and
 * an account owner passes without a query because the caller filters by agentId anyway. A team
 * member needs to be assigned to the company through teamID.
 */
async function maySeeFoldersOf(actor: Actor, company: Types.ObjectId | null): Promise<boolean> {
  if (!company || !isTeamMember(actor)) return true;
  return (await Companies.exists({ _id: company, teamID: actor.ownerId })) !== null;
}

export const list = folderHandler<typeof fileFoldersApi.list>(
  "[fileFolderController.list]",
  async ({ query }, res, actor) => {
    const { agentId } = actor;
    // A missing or empty pool means "pool". An unknown one makes this falsy, and the level below
    // is then empty rather than an error.
    const pool = oneOf(FOLDER_POOLS, query.pool || "pool");
    const [company, parentId] = [optionalIdOf(query.company), optionalIdOf(query.parentId)];
    // A company the team member isn't assigned to is answered like a level without folders, not
    // with a refusal.
    if (!(await maySeeFoldersOf(actor, company))) {
      return res.json({ success: true, data: EMPTY_LEVEL });
    }
    // Null is a value to match here, not a filter left out: without parentId only top-level
    // folders are found, and without company only those that belong to none.
    const level = pool
      ? await FileFolders.find({ agentId, pool, company, parentId }).sort({ name: 1 }).lean()
      : [];
    const [counts, breadcrumb] = await Promise.all([
      countSubfolders(level.map(({ _id }) => _id)),
      buildBreadcrumb(agentId, parentId),
    ]);
    // A folder without children has no group in the aggregation and so no entry in the map, hence
    // the 0.
    const folders = level.map((folder) => ({
      ...folder,
      subfolderCount: counts.get(String(folder._id)) ?? 0,
    }));
    return res.json({ success: true, data: { folders, breadcrumb, count: folders.length } });
  },
);

export const create = folderHandler<typeof fileFoldersApi.create>(
  "[fileFolderController.create]",
  async (req, res, actor) => {
    const { body } = req;
    const name = trimmedIn(body.name);
    if (!name) return refusedInWords(400, "Folder name required");
    // Only a missing color becomes "blue". An empty or unknown one is refused, whereas update
    // ignores it.
    const color = oneOf(VALID_COLORS, body.color ?? "blue");
    if (!color) return refusedInWords(400, `Invalid color (allowed: ${VALID_COLORS.join(", ")})`);
    const parentId = optionalIdOf(body.parentId);
    // Searched within the tenant, so another tenant's folder id gets the same 404 as one that
    // doesn't exist.
    const parent =
      parentId && (await FileFolders.findOne({ _id: parentId, agentId: actor.agentId }));
    if (parentId && !parent) return refusedInWords(404, "Parent folder not found");
    // The parent decides the company, even when it has none, and body.company is then ignored.
    // This keeps a new sub-folder in its parent's company.
    const company = parent ? parent.company : optionalIdOf(body.company);
    const caller = { userId: actor.ownerId, userType: actor.ownerType };
    // Checks the company that will really be stored, so it has to follow the choice above and
    // precede the save.
    const scope = await verifyCompanyAndEmployeeScope({ companyId: company, ...caller });
    if (!scope.ok) return refusedInWords(scope.status, scope.message);

    // Used twice: stored on the folder and recorded as the meta of its audit entry.
    const fields = { color, pool: body.pool ?? "pool", company, parentId };
    const ownerName = isTeamMember(actor) ? actor.ownerEmail : actor.ownerName;
    // ownerName comes after the spread, so it replaces any ownerName from ownerFieldsOf.
    const owner = { ...ownerFieldsOf(actor), ownerName };
    const folder = await new FileFolders().set({ ...owner, name, ...fields }).save();
    await auditFolder(req, folder, { action: ACTIONS.FILE_FOLDER_CREATED, meta: fields });
    return res.status(201).json({ success: true, data: folder });
  },
);

export const update = folderHandler<typeof fileFoldersApi.update>(
  "[fileFolderController.update]",
  async (req, res, actor) => {
    // The right to change the folder is part of the query, so a folder the actor may not change
    // looks the same as a missing one: 404.
    const folder = await FileFolders.findOne(buildMutationFilter(actor, req.params.id));
    if (!folder) return FOLDER_NOT_FOUND;
    if (await hasMovedAway(folder)) return COMPANY_MOVED;
    // A blank name or an unknown color keeps the old value, so a request with nothing valid in it
    // still succeeds and changes nothing.
    folder.name = trimmedIn(req.body.name) || folder.name;
    folder.color = oneOf(VALID_COLORS, req.body.color) ?? folder.color;
    // Has to be read before the save, which resets Mongoose's record of modified paths. Setting an
    // equal value doesn't count: name "Folder" sent again with color "rose" gives ["color"], and
    // an empty list skips both the save and the audit entry.
    const changedFields = ["name", "color"].filter((field) => folder.isModified(field));
    if (changedFields.length > 0) {
      await folder.save();
      const meta = { changedFields };
      await auditFolder(req, folder, { action: ACTIONS.FILE_FOLDER_UPDATED, meta });
    }
    return res.json({ success: true, data: folder });
  },
);

export const remove = folderHandler<typeof fileFoldersApi.remove>(
  "[fileFolderController.remove]",
  async (req, res, actor) => {
    // Read in full before the deletion, because the audit entry below describes a folder that is
    // gone by then.
    const folder = await FileFolders.findOne(buildMutationFilter(actor, req.params.id)).lean();
    if (!folder) return FOLDER_NOT_FOUND;
    const outcome = await deleteFolderTree(actor.agentId, folder._id);
    const { name, color, pool, fileCount } = folder;
    await auditFolder(req, folder, {
      action: ACTIONS.FILE_FOLDER_DELETED,
      reason: trimmedIn(req.body.reason),
      before: { name, color, pool, fileCount },
      meta: outcome,
    });
    return res.json({ success: true, data: { deletedId: folder._id, ...outcome } });
  },
);
