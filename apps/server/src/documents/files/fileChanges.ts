/** Renaming, moving and deleting a file, and marking it for the phone app. */
import type { filesApi } from "@quorvex/contracts/api/files";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { logFor } from "../../platform/log.ts";
import { moveToTrash } from "../../platform/objectStore/r2Service.ts";
import { AVAILABLE, type FileRow, Files } from "../../records/documents/files.ts";
import { readMarks, saveMarks } from "../clientVisibility.ts";
import { actorHandlers } from "../../core/access/actorHandlers.ts";
import { COMPANY_MOVED, hasMovedAway } from "../movedCompany.ts";
import { buildMutationFilter } from "../ownership.ts";
import { Refused, refusedInWords } from "../../platform/requests/refused.ts";
import {
  ALREADY_DELETED,
  auditFile,
  buildMarkingFilter,
  describeFile,
  FILE_NOT_FOUND,
  fileHandler,
  findVisibleFile,
} from "./fileAccess.ts";
import { keepExtension, readFileName } from "./fileNames.ts";
import { countInFolder, findTargetFolder, TARGET_NOT_FOUND, uncountInFolder } from "./filing.ts";
import { changesFor, incStats } from "./storage.ts";
import { trimmedIn } from "../../platform/requests/texts.ts";

/**
 * Answers both checks in moveFile: the caller can't see the file, or it was deleted or left the
 * tenant between the read and the write.
 */
const NOTHING_TO_MOVE = refusedInWords(404, "File not found");

/**
 * Trims and checks the typed name before any query, restores the stored extension, then saves and
 * audits. A refused name costs no database read.
 */
export const rename = fileHandler<typeof filesApi.rename>(
  "[files/rename]",
  async (req, res, actor) => {
    const typed = readFileName(req.body.originalName);
    if (typed instanceof Refused) return typed;
    const file = await Files.findOne(buildMutationFilter(actor, req.params.id));
    if (!file) return FILE_NOT_FOUND;
    // The filter doesn't exclude deleted records, so this check tells an old file from an unknown
    // one.
    if (file.deletedAt) return ALREADY_DELETED;
    // A record without marks gives two undefined values, and hasMovedAway is then not asked: an
    // office may still rename its internal files after the company has left.
    const { employer, employee } = file.clientVisibility ?? {};
    // The phone app shows the name to the company.
    if ((employer || employee) && (await hasMovedAway(file))) return COMPANY_MOVED;
    // Both names are taken before set() overwrites the stored one. "report.pdf" with
    // "summary.docx" typed becomes "summary.pdf".
    const [before, after] = [file.originalName, keepExtension(file.originalName, typed)];
    // Compared after the extension is restored, so "report" typed for "report.pdf" changes nothing
    // and leaves no audit entry.
    if (after === before) return res.json({ success: true, file, unchanged: true });
    await file.set({ originalName: after }).save();
    await auditFile(req, file, {
      action: ACTIONS.FILE_RENAMED,
      before: { originalName: before },
      after: { originalName: after },
      meta: { fileId: file._id, before, after },
    });
    return res.json({ success: true, file });
  },
);

export const moveFile = actorHandlers(refusedInWords(401, "Unauthorized"))<typeof filesApi.move>(
  "[fileFolderController.moveFile]",
  async (req, res, actor) => {
    const file = await findVisibleFile(actor, req.params.id, AVAILABLE);
    if (!file) return NOTHING_TO_MOVE;
    // The folder is looked up for the file's company, and a refusal ends the move before anything
    // is written.
    const target = await findTargetFolder(actor, req.body.folderId, file.company);
    if (target instanceof Refused) return target;
    // Null stands for the root, the same value that the list filter uses for "root".
    const folderId = target?._id ?? null;
    // The write returns the folder that it replaced, so parallel moves each count their own step.
    const movable = { _id: file._id, agentId: actor.agentId, ...AVAILABLE };
    // Mongoose returns the record as it was before the update. Repeating AVAILABLE in the filter
    // stops a move of a file that was deleted since it was read.
    const before = await Files.findOneAndUpdate(movable, { $set: { folderId } }).lean();
    if (!before) return NOTHING_TO_MOVE;
    const previous = await uncountInFolder(before);
    // The move is already written and the old folder uncounted here. If the new folder can't be
    // counted, the answer is TARGET_NOT_FOUND and no audit entry is made.
    if (!(await countInFolder({ _id: file._id, folderId }))) return TARGET_NOT_FOUND;
    await auditFile(req, before, {
      action: ACTIONS.FILE_FOLDER_MOVED,
      meta: {
        fileId: file._id,
        originalName: before.originalName,
        previousFolderId: before.folderId ?? null,
        previousFolderName: previous?.name ?? null,
        newFolderId: folderId,
        newFolderName: target?.name ?? null,
      },
    });
    return res.json({ success: true, data: { fileId: file._id, folderId } });
  },
);

/** Uploads from the phone app are not counted, and a transfer's copy only once it is marked. */
function isInStatistics({ pool, copiedFrom, statsCounted }: FileRow): boolean {
  // The flag must be exactly true: a phone upload without it is left out of the totals. For other
  // files the flag isn't looked at.
  return copiedFrom || pool === "mobile" ? statsCounted === true : true;
}

/** `file` is the record as it was just before it was marked deleted. */
async function removeFromCounts(file: FileRow): Promise<void> {
  // A pending or failed upload was never added to the counts, so nothing is subtracted for it.
  if (file.status !== "uploaded") return;
  await uncountInFolder(file);
  // The folder was uncounted above even for files that the storage statistics leave out.
  if (isInStatistics(file)) await Promise.all(changesFor(file, -1).map(incStats));
}

export const softDelete = fileHandler<typeof filesApi.remove>(
  "[files/delete]",
  async (req, res, actor) => {
    // Kept without the deletedAt condition, because it is used again below to explain a miss.
    const own = buildMutationFilter(actor, req.params.id);
    // Marked first and conditionally: only one of two deletions subtracts, and after a crash no
    // listed file is left without its bytes.
    const file = await Files.findOneAndUpdate(
      { ...own, deletedAt: null },
      { $set: { status: "deleted", deletedAt: new Date(), deletedBy: actor.ownerId } },
    ).lean();
    // A miss has two causes. If the same filter without deletedAt still finds a record, another
    // deletion came first.
    if (!file) return (await Files.exists(own)) ? ALREADY_DELETED : FILE_NOT_FOUND;
    await removeFromCounts(file);
    // A store failure is only logged. The record is already marked and uncounted, so the deletion
    // still succeeds.
    await moveToTrash({ key: file.key, fileId: String(file._id) }).catch((error: unknown) =>
      logFor("files/softDelete").error("R2 trash failed:", error),
    );
    const { originalName, pool, size } = file;
    await auditFile(req, file, {
      action: ACTIONS.FILE_DELETED,
      reason: trimmedIn(req.body.reason),
      before: describeFile(file),
      meta: { originalName, pool, size },
    });
    return res.json({ success: true });
  },
);

export const setClientVisibility = fileHandler<typeof filesApi.setClientVisibility>(
  "[files/client-visibility]",
  async (req, res, actor) => {
    const marks = readMarks(req.body);
    if (marks instanceof Refused) return marks;
    // The marking filter is wider than the mutation filter: a member who has the file by a share
    // may mark it, but not rename or delete it.
    const file = await Files.findOne(buildMarkingFilter(actor, req.params.id));
    if (!file) return FILE_NOT_FOUND;
    if (file.deletedAt) return ALREADY_DELETED;
    const clientVisibility = await saveMarks(file, marks, actor);
    if (clientVisibility instanceof Refused) return clientVisibility;
    const meta = { fileId: String(file._id), ...clientVisibility };
    await auditFile(req, file, { action: ACTIONS.FILE_CLIENT_VISIBILITY, meta });
    return res.json({ success: true, file: { _id: file._id, clientVisibility } });
  },
);
