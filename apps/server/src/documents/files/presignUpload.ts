/** The first step of an upload: a pending record, and an address for one PUT. */
import type { filesApi, UploadRequest } from "@quorvex/contracts/api/files";
import { POOLS } from "@quorvex/contracts/file";
import { Types } from "mongoose";
import { verifyCompanyAndEmployeeScope } from "../../core/access/companyAccess.ts";
import { type Actor, fullName, ownerFieldsOf } from "../../core/audit/actor.ts";
import { getBucketName } from "../../platform/objectStore/r2Client.ts";
import * as r2Service from "../../platform/objectStore/r2Service.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import { Files } from "../../records/documents/files.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { optionalIdOf } from "../input.ts";
import { Refused, refused, refusedInWords } from "../../platform/requests/refused.ts";
import { fileHandler } from "./fileAccess.ts";
import { readFileName } from "./fileNames.ts";
import { findTargetFolder } from "./filing.ts";
import { buildR2Key, extensionOf } from "./objectKey.ts";
import { checkLimits } from "./uploadLimits.ts";
import { trimmedIn } from "../../platform/requests/texts.ts";

/**
 * Turns an upload request into a signed PUT address and a file record, passing three gates in
 * order: the body's own fields, the company, employee and folder it belongs to, then the limits
 * for its size. Each gate returns either its result or a Refused value, which the handler returns
 * at once, so a refused request is neither signed nor recorded. The values that passed are spread
 * into both the signing call and the record, which keeps the two in agreement.
 */
const INVALID_POOL = refused(400, {
  code: "INVALID_POOL",
  tr: "Geçersiz dosya havuzu",
  en: "Invalid file pool",
});
const INVALID_SIZE = refused(400, {
  code: "INVALID_SIZE",
  tr: "Geçersiz dosya boyutu",
  en: "Invalid file size",
});
const INVALID_MIME = refused(400, {
  code: "INVALID_MIME",
  tr: "Geçersiz dosya türü",
  en: "Invalid file type",
});
const EMPLOYEE_NOT_FOUND = refusedInWords(404, "Çalışan bulunamadı / Employee not found");

/** The content type is sent and signed as a header. */
const HEADER_VALUE = /^[ -~]{1,255}$/u;

function readUpload(body: Untrusted<UploadRequest>) {
  const pool = oneOf(POOLS, body.pool);
  if (!pool) return INVALID_POOL;
  const originalName = readFileName(body.originalName);
  if (originalName instanceof Refused) return originalName;
  const { size } = body;
  // Zero is accepted, while a numeric string, NaN, a fraction or a number beyond the safe integers
  // is refused, since quota sums rely on exact whole bytes.
  if (typeof size !== "number" || !Number.isSafeInteger(size) || size < 0) return INVALID_SIZE;
  const mime = trimmedIn(body.mime) || r2Service.UNKNOWN_MIME;
  if (!HEADER_VALUE.test(mime)) return INVALID_MIME;
  // The extension comes from the checked name: `Report.PDF` gives `pdf`, and a name without a
  // usable ending gives an empty string, for which buildR2Key adds no dot.
  return { pool, originalName, extension: extensionOf(originalName), mime, size };
}

/** An employee's file always gets the employee's company: a protected link compares both. */
async function readPlace(body: Untrusted<UploadRequest>, actor: Actor) {
  const employeeId = optionalIdOf(body.employeeId);
  let companyId: unknown = optionalIdOf(body.companyId);
  // A company sent along with the employee is kept as it is, and the scope check below gets the
  // pair. An employee without a company gets the same answer as one that doesn't exist.
  if (employeeId && !companyId) {
    companyId = (await Employees.findById(employeeId).select("companyId").lean())?.companyId;
    if (!companyId) return EMPLOYEE_NOT_FOUND;
  }
  const caller = { userId: actor.ownerId, userType: actor.ownerType };
  const scope = await verifyCompanyAndEmployeeScope({ companyId, employeeId, ...caller });
  if (!scope.ok) return refusedInWords(scope.status, scope.message);
  // From here on the company is the one the scope check returned, not the id in the body. With
  // null, findTargetFolder matches only folders that have no company.
  const company = scope.company?._id ?? null;
  const folder = await findTargetFolder(actor, body.folderId, company);
  if (folder instanceof Refused) return folder;
  return {
    company,
    companyName: scope.company?.companyName ?? "",
    employee: employeeId,
    employeeName: fullName(scope.employee),
    folderId: folder?._id ?? null,
  };
}

export const presignUpload = fileHandler<typeof filesApi.presignUpload>(
  "[files/presign-upload]",
  async ({ body }, res, actor) => {
    const upload = readUpload(body);
    if (upload instanceof Refused) return upload;
    const place = await readPlace(body, actor);
    if (place instanceof Refused) return place;
    const limits = await checkLimits(actor.agentId, upload.size);
    if (limits instanceof Refused) return limits;

    // Drawn here rather than by the database, because the key ends in this id and must exist
    // before the record does.
    const fileId = new Types.ObjectId();
    const owner = ownerFieldsOf(actor);
    // For pool `documents`, employee E and extension `pdf`, the key is
    // `documents/agent/A/O/employee/E/F.pdf`, with A the agent, O the owner and F the file.
    const key = buildR2Key({
      ...owner,
      fileId,
      pool: upload.pool,
      companyId: place.company,
      employeeId: place.employee,
      ext: upload.extension,
    });
    // Signed first, so that a store without credentials leaves no pending record behind.
    const { url, expiresAt } = await r2Service.presignUpload({ key, ...upload });
    await Files.create({
      _id: fileId,
      ...owner,
      ...upload,
      ...place,
      key,
      bucket: getBucketName(),
    });
    return res.json({ success: true, fileId, uploadUrl: url, expiresAt });
  },
);
