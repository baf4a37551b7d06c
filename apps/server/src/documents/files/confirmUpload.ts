/**
 * The last step of an upload: check the stored object, then count it. Every change of status is a
 * conditional write, so of several confirmations and deletions only one counts the file.
 */
import type { filesApi } from "@quorvex/contracts/api/files";
import type { Request } from "express";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { codeOf, logFor } from "../../platform/log.ts";
import { deleteObject, headObject } from "../../platform/objectStore/r2Service.ts";
import { isRecordId, isSameId } from "../../platform/database/recordId.ts";
import { type FileRow, Files } from "../../records/documents/files.ts";
import { COMPANY_MOVED, hasMovedAway } from "../movedCompany.ts";
import { Refused, refused, refusedByCode } from "../../platform/requests/refused.ts";
import { auditFile, describeFile, FILE_NOT_FOUND, fileHandler } from "./fileAccess.ts";
import { countInFolder, uncountInFolder } from "./filing.ts";
import { applyChange, changesFor, getAgentUsage, prepareRow } from "./storage.ts";
import { checkLimits, quotaExceeded } from "./uploadLimits.ts";
import { trimmedIn } from "../../platform/requests/texts.ts";

const log = logFor("files/confirm-upload");
const MAX_DIGEST_LENGTH = 128;

const ALREADY_CONFIRMED = refused(409, {
  code: "ALREADY_CONFIRMED",
  tr: "Dosya zaten onaylandı",
  en: "The file is already confirmed",
});
const UPLOAD_NOT_PENDING = refused(409, {
  code: "UPLOAD_NOT_PENDING",
  tr: "Bu yükleme onaylanamaz; dosyayı yeniden yükleyin",
  en: "This upload cannot be confirmed; upload the file again",
});
const UPLOAD_NOT_COMPLETED = refused(409, {
  code: "UPLOAD_NOT_COMPLETED",
  tr: "Dosya depoda bulunamadı",
  en: "The file was not found in storage",
});

/** Null if another request has changed the status since `file` was read. */
function changeStatus({ _id, status }: FileRow, $set: Partial<FileRow>): Promise<FileRow | null> {
  // The comparison with the status read earlier and the write are one atomic step. Of two requests
  // that both read "pending", the second finds no match and gets null.
  return Files.findOneAndUpdate({ _id, status }, { $set }, { returnDocument: "after" }).lean();
}

/**
 * Reads the status afresh, because the row passed in may be out of date. Only "uploaded" means
 * already confirmed, and any other state, or a deleted record, can't be confirmed.
 */
async function notPending({ _id }: FileRow): Promise<Refused> {
  return (await Files.exists({ _id, status: "uploaded" })) ? ALREADY_CONFIRMED : UPLOAD_NOT_PENDING;
}

async function failAsMissing(req: Request, file: FileRow): Promise<Refused> {
  const failedReason = "R2 object not found (upload not completed)";
  // Whoever loses the race writes no audit entry and answers with what the other request has made
  // of the file.
  if (!(await changeStatus(file, { status: "failed", failedReason }))) return notPending(file);
  const meta = { originalName: file.originalName, failReason: "object-missing" };
  await auditFile(req, file, { action: ACTIONS.FILE_UPLOAD_FAILED, meta });
  return UPLOAD_NOT_COMPLETED;
}

/** Fails the record before it deletes the object, so it never deletes what another request has claimed. */
async function failOverLimit(req: Request, file: FileRow, refusal: Refused) {
  // What remains of the refusal's body, such as its figures, goes into the audit entry. The
  // underscored names only take out what doesn't belong there.
  const { success: _success, message: _message, code, ...details } = refusal.body;
  const [action, failedReason] =
    code === "QUOTA_EXCEEDED"
      ? [ACTIONS.FILE_QUOTA_EXCEEDED, "object exceeds the storage quota"]
      : [ACTIONS.FILE_UPLOAD_FAILED, "object larger than the upload limit"];
  const { originalName, size } = file;
  // Works from both states in which it is called: "pending" when the first limit check fails, and
  // "uploaded" when the quota runs out after the claim. Null tells the caller that another request
  // was faster, and the object is then left alone.
  const failed = await changeStatus(file, { status: "failed", size, failedReason });
  if (!failed) return null;
  // A failed delete is only logged. The record is already marked as failed, so the refusal stands
  // either way.
  await deleteObject(file).catch((error: unknown) =>
    log.warn(`delete after refusal failed ${codeOf(error)}`),
  );
  const meta = { originalName, failReason: failedReason, size, ...details };
  await auditFile(req, file, { action, meta });
  return failed;
}

/** Adds a claimed file to the totals, unless a parallel upload has just used up the quota. */
async function countWithinQuota(req: Request, file: FileRow, quota: number) {
  // Relies on the tenant's total being the first change. Only that one is held to the quota, and
  // the others follow once it has been accepted, so a refusal leaves no total to undo.
  const [tenant, ...member] = changesFor(file, 1);
  if (await applyChange(tenant, quota)) {
    await Promise.all(member.map((change) => applyChange(change)));
    return null;
  }
  const refusal = quotaExceeded(await getAgentUsage(file.agentId), quota, file.size);
  const failed = await failOverLimit(req, file, refusal);
  if (failed) {
    // confirm has already counted the file in its folder, so that has to be taken back.
    await uncountInFolder(failed);
    return refusal;
  }
  // A parallel deletion took the file for counted and has subtracted it.
  await Promise.all([tenant, ...member].map((change) => applyChange(change)));
  // The additions just made balance that deletion: for a file of 10 bytes it took off 10 and these
  // lines add 10, which leaves the totals as they were.
  return UPLOAD_NOT_PENDING;
}

/**
 * Measures the object, checks the limits, claims the record and only then counts it. The claim
 * comes before the counting so that parallel confirmations can't count a file twice.
 */
async function confirm(req: Request, pending: FileRow, sha256: string): Promise<FileRow | Refused> {
  const { exists, size } = await headObject(pending);
  if (!exists) return failAsMissing(req, pending);
  // From here on the size found in the store counts, not the one in the record. The status is
  // still "pending", which the conditional writes compare with.
  const measured = { ...pending, size };
  // A first check that refuses before anything is claimed. Parallel uploads can pass it together,
  // which is why countWithinQuota tests the quota again while adding.
  const limits = await checkLimits(pending.agentId, size);
  if (limits instanceof Refused) {
    return (await failOverLimit(req, measured, limits)) ? limits : notPending(pending);
  }
  // Before the claim, so that a deletion right after it finds the entries to subtract from.
  await Promise.all(changesFor(measured, 1).map(prepareRow));
  // An empty digest is left out altogether, so it doesn't overwrite the stored field.
  const claim = { uploadedAt: new Date(), failedReason: "", size, ...(sha256 && { sha256 }) };
  const file = await changeStatus(pending, { ...claim, status: "uploaded" });
  if (!file) return notPending(pending);
  // If the folder didn't take the file, the row that is audited and returned mustn't name it. This
  // line changes only that copy in memory.
  if (!(await countInFolder(file))) file.folderId = null;
  // Null means that the file was counted, so the row itself is the result. Otherwise the refusal
  // is passed on.
  return (await countWithinQuota(req, file, limits.quota)) ?? file;
}

export const confirmUpload = fileHandler<typeof filesApi.confirmUpload>(
  "[files/confirm-upload]",
  async (req, res, actor) => {
    const { fileId, sha256 } = req.body;
    if (!isRecordId(fileId)) return refusedByCode(400, "INVALID_FILE_ID");
    const pending = await Files.findOne({ _id: fileId, agentId: actor.agentId }).lean();
    if (!pending) return FILE_NOT_FOUND;
    // Only the uploader can confirm. Somebody else from the same tenant gets 403, the account
    // owner included, while a file of another tenant was already answered as not found.
    if (!isSameId(pending.ownerId, actor.ownerId)) return refusedByCode(403, "FORBIDDEN");
    // Spares the store a request for a file that is already settled. A change after this point is
    // caught by the conditional writes.
    if (pending.status !== "pending") return notPending(pending);
    if (await hasMovedAway(pending)) return COMPANY_MOVED;
    const file = await confirm(req, pending, trimmedIn(sha256).slice(0, MAX_DIGEST_LENGTH));
    if (file instanceof Refused) return file;
    // Reached only by a file that was claimed and counted, so a refused upload never appears in
    // the log as uploaded.
    await auditFile(req, file, { action: ACTIONS.FILE_UPLOADED, meta: describeFile(file) });
    return res.json({ success: true, file });
  },
);
