/** Uploads and downloads of the files that phone users send. The mobile API may not write file records itself. */
import { ALLOWED, MAX_UPLOAD, type mobileInternalApi } from "@quorvex/contracts/api/mobileInternal";
import { Types } from "mongoose";
import { downloadName } from "../../../documents/files/fileNames.ts";
import {
  deleteObject,
  headObject,
  presignDownload,
  presignUpload,
} from "../../../platform/objectStore/r2Service.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { logged } from "../../../platform/log.ts";
import { type FileRow, Files } from "../../../records/documents/files.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { PhoneError, type PhoneRefusal } from "../../services/phoneError.ts";
import { BAD_REQUEST, dataHandler, failWith, SERVER_ERROR } from "../phoneHandler.ts";
import { NOT_FOUND } from "./documents.ts";
import { trimmed } from "../../../platform/requests/texts.ts";

type Api = typeof mobileInternalApi;

/**
 * A longer name is cut to this many characters, not refused.
 */
const MAX_NAME_LENGTH = 200;

const BLOCKED_TYPE: PhoneRefusal = [
  415,
  "MOBILE_BLOCKED_TYPE",
  "Bu dosya türüne izin verilmiyor. / This file type is not allowed.",
];
const BAD_SIZE: PhoneRefusal = [
  400,
  "MOBILE_BAD_SIZE",
  "Dosya boyutu geçersiz (en çok 10 MB). / Invalid file size (max 10 MB).",
];
const INCOMPLETE: PhoneRefusal = [
  409,
  "MOBILE_UPLOAD_INCOMPLETE",
  "Yükleme tamamlanmadı. / Upload not completed.",
];
const TOO_LARGE: PhoneRefusal = [413, "MOBILE_FILE_TOO_LARGE"];

/** A request's attachment is shared with nobody: it is seen only inside its request. */
const SHARED_WITH_EMPLOYER = {
  clientVisibility: { employer: true, employee: false, employerScope: "all" },
} as const;

/** The extension comes from the type, never from the file's name. */
function checkedUpload({ mime, size }: { mime?: unknown; size?: unknown }) {
  // `ALLOWED` is asked through `get`, so a name that objects inherit, such as "constructor", finds
  // nothing. A `mime` that is not text gives `false`, and both end in the 415 answer.
  const extension = typeof mime === "string" && ALLOWED.get(mime);
  if (!extension) throw new PhoneError(BLOCKED_TYPE);
  // Only whole numbers from 1 to `MAX_UPLOAD` pass: 0, 1.5 and the text "12" are refused. This is
  // the size that the phone declares; `fileComplete` looks at the stored object itself.
  if (typeof size !== "number" || !Number.isInteger(size) || size <= 0 || size > MAX_UPLOAD)
    throw new PhoneError(BAD_SIZE);
  return { mime, size, extension };
}

/**
 * The record is written before the address is signed, so an object can't arrive in the store
 * without a record that knows its key. If signing fails, the record stays behind without an
 * upload.
 */
export const filePresign = dataHandler<Api["filePresign"]>(
  "internal/mobile/file-presign",
  async ({ body }) => {
    const { companyId, employeeId, ownerAccountId } = body;
    if (!isRecordId(companyId)) throw new PhoneError(BAD_REQUEST);
    const upload = checkedUpload(body);
    const company = await Companies.findById(companyId).select("agentId").lean();
    if (!company) throw new PhoneError(NOT_FOUND);

    // The id is made here, not by the database, because the key must contain it before the record
    // is written.
    const fileId = new Types.ObjectId().toHexString();
    const agentId = String(company.agentId);
    // A missing or malformed account id is not refused: the office's agent then becomes the owner.
    const ownerId = isRecordId(ownerAccountId) ? ownerAccountId : agentId;
    const key = `mobile/agent/${agentId}/${ownerId}/company/${companyId}/${fileId}.${upload.extension}`;
    await Files.create({
      _id: fileId,
      pool: "mobile",
      ownerType: "client",
      ownerName: "(app)",
      ownerId,
      agentId,
      company: companyId,
      ...(isRecordId(employeeId) && { employee: employeeId }),
      originalName: (trimmed(body.originalName) || "file").slice(0, MAX_NAME_LENGTH),
      ...upload,
      key,
      ...(body.kind !== "request_attachment" && SHARED_WITH_EMPLOYER),
    });
    const { url, expiresAt } = await presignUpload({ key, ...upload });
    return { fileId, uploadUrl: url, expiresAt };
  },
  failWith(SERVER_ERROR),
);

/**
 * The company is part of the search, so a file of another company gets the same 404 as a file that
 * doesn't exist. Only `fileComplete` passes an `ownerId`; a download is open to the whole company.
 */
async function findFile(
  { fileId, companyId }: { fileId?: unknown; companyId?: unknown },
  only: { status: FileRow["status"] | { $in: FileRow["status"][] }; ownerId?: string },
): Promise<FileRow> {
  if (!isRecordId(fileId) || !isRecordId(companyId)) throw new PhoneError(BAD_REQUEST);
  const file = await Files.findOne({
    _id: fileId,
    company: companyId,
    pool: "mobile",
    deletedAt: null,
    ...only,
  }).lean();
  if (!file) throw new PhoneError(NOT_FOUND);
  return file;
}

/** Of two completions at once, only the first changes the record. */
async function settle({ _id }: FileRow, outcome: Partial<FileRow>): Promise<void> {
  // The old status is in the filter, so the database itself decides a race: the second update
  // matches nothing, and its caller gets `NOT_FOUND`.
  const { matchedCount } = await Files.updateOne({ _id, status: "pending" }, { $set: outcome });
  if (matchedCount === 0) throw new PhoneError(NOT_FOUND);
}

const completedView = ({ _id, originalName, mime, extension }: FileRow, size: number) => ({
  file: { id: _id, name: originalName, mime, size, extension },
});

export const fileComplete = dataHandler<Api["fileComplete"]>(
  "internal/mobile/file-complete",
  async ({ body }) => {
    const { ownerAccountId: ownerId } = body;
    if (!isRecordId(ownerId)) throw new PhoneError(BAD_REQUEST);
    const file = await findFile(body, { status: { $in: ["pending", "uploaded"] }, ownerId });
    // The phone completes an upload again if the answer was lost.
    if (file.status === "uploaded") return completedView(file, file.size);
    const stored = await headObject(file).catch(
      logged("internal/mobile", "upload not looked up:", null),
    );
    if (!stored?.exists) {
      // A failed record is outside the statuses that `findFile` accepts above, so the next
      // completion gets 404 instead of 409, and the phone must begin with a new presign.
      await settle(file, { status: "failed", failedReason: "upload not completed" });
      throw new PhoneError(INCOMPLETE);
    }
    // The stored size wins over the declared one: declared 1 and stored 3 gives 3. The declared
    // size is used only if the store reports none or 0.
    const size = stored.size || file.size;
    // `checkedUpload` limited only the declared size, and the object can be larger, so the limit
    // is applied again to the real one.
    if (size > MAX_UPLOAD) {
      // A failed deletion is only logged, so the record is still marked as failed and the phone
      // still gets its 413.
      await deleteObject(file).catch(logged("internal/mobile", "upload not deleted:"));
      await settle(file, { status: "failed", failedReason: "too large" });
      throw new PhoneError(TOO_LARGE);
    }
    // `file` was read before this update and still holds the declared size, which is why the new
    // size is handed to `completedView` separately.
    await settle(file, { status: "uploaded", size, uploadedAt: new Date() });
    return completedView(file, size);
  },
  failWith(SERVER_ERROR),
);

export const fileDownload = dataHandler<Api["fileDownload"]>(
  "internal/mobile/file-download",
  async ({ body }) => {
    const file = await findFile(body, { status: "uploaded" });
    const { key, mime } = file;
    // The same name goes into the signed address and into the answer, so the two can't differ.
    const filename = downloadName(file);
    const { url, expiresAt } = await presignDownload({ key, filename });
    return { url, filename, mime, expiresAt };
  },
  failWith(SERVER_ERROR),
);
