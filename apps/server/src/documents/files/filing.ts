/** Which folder a file may go into, and the folders' file counts. */
import type { Types } from "mongoose";
import type { Actor } from "../../core/audit/actor.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import { FileFolders, type FileFolderRow } from "../../records/documents/fileFolders.ts";
import { type FileRow, Files } from "../../records/documents/files.ts";
import { idOf } from "../input.ts";
import { isTeamMember } from "../ownership.ts";
import { type Refused, refusedInWords } from "../../platform/requests/refused.ts";

const refuseTarget = (code: string) => refusedInWords(404, "Target folder not found", { code });
export const TARGET_NOT_FOUND = refuseTarget("FOLDER_GONE");
/** A team member sees the others' folders, but can't put files into them. */
const FOLDER_NOT_YOURS = refuseTarget("FOLDER_NOT_YOURS");

/** Null for the root. In another company's folder a file would vanish from its own company's view. */
export async function findTargetFolder(
  actor: Actor,
  folderId: unknown,
  companyId: Types.ObjectId | null,
): Promise<FileFolderRow | Refused | null> {
  if (!folderId) return null;
  const { agentId, ownerId } = actor;
  const filter = { _id: idOf(folderId), agentId, company: { $in: [null, companyId] } };
  const folder = await FileFolders.findOne(filter).lean();
  if (!folder) return TARGET_NOT_FOUND;
  return isTeamMember(actor) && !isSameId(folder.ownerId, ownerId) ? FOLDER_NOT_YOURS : folder;
}

type Filed = Pick<FileRow, "_id" | "folderId">;

/** Counts a file that has entered its folder. If that was deleted meanwhile, the file goes to the root. */
export async function countInFolder({ _id, folderId }: Filed): Promise<boolean> {
  if (!folderId) return true;
  const counted = await FileFolders.updateOne({ _id: folderId }, { $inc: { fileCount: 1 } });
  if (counted.matchedCount > 0) return true;
  await Files.updateOne({ _id, folderId }, { $set: { folderId: null } });
  return false;
}

/** Returns the folder that the file has left; null for the root. */
export async function uncountInFolder({ folderId }: Filed): Promise<FileFolderRow | null> {
  if (!folderId) return null;
  return FileFolders.findByIdAndUpdate(folderId, { $inc: { fileCount: -1 } }).lean();
}
