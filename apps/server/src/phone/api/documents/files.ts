/** Stored files that the agent has shared with an employee or with the employer. */
import type { CompanyFile } from "@quorvex/contracts/api/mobile/employerViews";
import { hasPermission } from "@quorvex/rules/phone/mobilePermissions";
import { employeeFileFilter, employerFileFilter } from "@quorvex/rules/phone/visibility";
import type { Types } from "mongoose";
import { officeName } from "../../../core/transferLock/officeName.ts";
import { downloadName } from "../../../documents/files/fileNames.ts";
import { presignDownload } from "../../../platform/objectStore/r2Service.ts";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { FileFolders } from "../../../records/documents/fileFolders.ts";
import { AVAILABLE, Files } from "../../../records/documents/files.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { idIn } from "../frame/input.ts";
import { found, refusal } from "../frame/refusals.ts";
import { employmentOf } from "./payslips.ts";

const MAX_FILES = 500;
const MAX_FOLDERS = 200;
/** Ends the walk to the root if the parents form a loop. */
const MAX_DEPTH = 50;

function visibleTo(link: MobileLink) {
  const shared =
    link.kind === "employee"
      ? employeeFileFilter(employmentOf(link))
      : employerFileFilter(link, hasPermission(link, "view.ownerFiles"));
  return { ...shared, ...AVAILABLE };
}

function newestFiles(link: MobileLink, only: { folderId?: AnyId | null } = {}) {
  return Files.find({ ...visibleTo(link), ...only })
    .sort({ createdAt: -1 })
    .limit(MAX_FILES)
    .lean();
}

export async function sharedDocuments(link: MobileLink) {
  const files = await newestFiles(link);
  return files.map(({ _id, originalName, mime, size, createdAt }) => ({
    id: _id,
    kind: "file" as const,
    name: originalName,
    mime,
    size,
    sharedAt: createdAt,
  }));
}

export async function fileAddress(link: MobileLink, fileId: string) {
  const file = found(await Files.findOne({ ...visibleTo(link), _id: idIn(fileId) }).lean());
  const { key, mime } = file;
  const { url, expiresAt } = await presignDownload({ key, filename: downloadName(file) });
  return { url, expiresAt, mime };
}

/** "you" is the employer's side, and "system" the pool of payroll documents. */
function fileSource({
  ownerType,
  pool,
}: {
  ownerType: string;
  pool: string;
}): CompanyFile["source"] {
  if (ownerType === "client") return "you";
  return pool === "payslips" ? "system" : "accountant";
}

/** From the root down to the folder; empty if the folder isn't the company's. */
async function pathTo(
  company: Types.ObjectId,
  folderId: AnyId | null | undefined,
  depth = 1,
): Promise<{ id: Types.ObjectId; name: string }[]> {
  const folder =
    folderId &&
    depth <= MAX_DEPTH &&
    (await FileFolders.findOne({ _id: folderId, company }).select("name parentId").lean());
  return folder
    ? [
        ...(await pathTo(company, folder.parentId, depth + 1)),
        { id: folder._id, name: folder.name },
      ]
    : [];
}

async function subfolders(link: MobileLink, parentId: AnyId | null) {
  const folders = await FileFolders.find({ company: link.companyId, parentId })
    .sort({ name: 1 })
    .limit(MAX_FOLDERS)
    .lean();
  const counted = await Files.aggregate<{ _id: Types.ObjectId; count: number }>([
    { $match: { ...visibleTo(link), folderId: { $in: folders.map(({ _id }) => _id) } } },
    { $group: { _id: "$folderId", count: { $sum: 1 } } },
  ]);
  const counts = new Map(counted.map(({ _id, count }) => [String(_id), count]));
  return folders.map(({ _id, name, color }) => ({
    id: _id,
    name,
    color: color || "blue",
    count: counts.get(String(_id)) ?? 0,
  }));
}

export async function browseFiles(link: MobileLink, asked: unknown) {
  const folderId = isRecordId(asked) ? asked : null;
  const [path, folders, files] = await Promise.all([
    pathTo(link.companyId, folderId),
    subfolders(link, folderId),
    newestFiles(link, { folderId }),
  ]);
  if (folderId && path.length === 0) throw refusal("notFound");
  if (
    folderId &&
    files.length === 0 &&
    (await Files.exists({ company: link.companyId, folderId, ...AVAILABLE }))
  )
    throw refusal("folderForbidden");
  const shared = files.filter((file) => fileSource(file) !== "you");
  const officeIds = [...new Set(shared.map(({ agentId }) => String(agentId)))];
  const offices = new Map(
    await Promise.all(officeIds.map(async (id) => [id, await officeName(id)] as const)),
  );
  const items = files.map((file) => {
    const { _id, originalName, mime, extension, size, employeeName, createdAt } = file;
    return {
      id: _id,
      name: originalName,
      mime,
      extension,
      size,
      employeeName: employeeName || null,
      sharedAt: createdAt,
      source: fileSource(file),
      officeName: (shared.includes(file) && offices.get(String(file.agentId))) || undefined,
    };
  });
  return { path, folders, items };
}
