/** Walks over a tenant's nested file folders. The limits bound the work on a damaged parent chain. */
import type { Types } from "mongoose";
import { FileFolders } from "../../records/documents/fileFolders.ts";
import { Files } from "../../records/documents/files.ts";

type Id = Types.ObjectId;

const MAX_BREADCRUMB = 50;
const MAX_EXPANSIONS = 5_000;

/** The folder and its nearest ancestors, outermost first. */
export async function buildBreadcrumb(
  agentId: Id,
  folderId: Id | null,
  room = MAX_BREADCRUMB,
): Promise<{ _id: Id; name: string }[]> {
  if (!folderId || room === 0) return [];
  const folder = await FileFolders.findOne({ _id: folderId, agentId }, "name parentId").lean();
  if (!folder) return [];
  const ancestors = await buildBreadcrumb(agentId, folder.parentId, room - 1);
  return [...ancestors, { _id: folder._id, name: folder.name }];
}

/** The number of direct sub-folders by folder id, from one query. */
export async function countSubfolders(folderIds: Id[]): Promise<Map<string, number>> {
  if (folderIds.length === 0) return new Map();
  const groups = await FileFolders.aggregate<{ _id: Id; count: number }>([
    { $match: { parentId: { $in: folderIds } } },
    { $group: { _id: "$parentId", count: { $sum: 1 } } },
  ]);
  return new Map(groups.map(({ _id, count }) => [String(_id), count]));
}

/** The given folders and their descendants, breadth first, with one query a level. */
async function collectFolderTree(agentId: Id, level: Id[], room = MAX_EXPANSIONS): Promise<Id[]> {
  const expanded = level.slice(0, room);
  if (expanded.length === 0) return level;
  const children = await FileFolders.distinct("_id", { agentId, parentId: { $in: expanded } });
  return [...level, ...(await collectFolderTree(agentId, children, room - expanded.length))];
}

/** Deletes a folder with everything beneath it. Its files stay, at the root of their pool and company. */
export async function deleteFolderTree(agentId: Id, folderId: Id) {
  const folderIds = await collectFolderTree(agentId, [folderId]);
  const freeFiles = async (): Promise<number> => {
    const filed = { agentId, folderId: { $in: folderIds } };
    return (await Files.updateMany(filed, { $unset: { folderId: 1 } })).modifiedCount;
  };
  const freedBefore = await freeFiles();
  await FileFolders.deleteMany({ agentId, _id: { $in: folderIds } });
  // Once more, for files that were moved in between the two writes.
  return { deletedFolderCount: folderIds.length, filesFreed: freedBefore + (await freeFiles()) };
}
