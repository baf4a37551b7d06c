/** Stored files and letters that the agent has shared with an employee or with the employer. */
import type { CompanyFile } from "@quorvex/contracts/api/mobile/employerViews";
import { hasPermission } from "@quorvex/rules/phone/mobilePermissions";
import { employeeFileFilter, employerFileFilter } from "@quorvex/rules/phone/visibility";
import type { Types } from "mongoose";
import { officeName } from "../../../core/transferLock/officeName.ts";
import { downloadName } from "../../../documents/files/fileNames.ts";
import { presignDownload } from "../../../platform/objectStore/r2Service.ts";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { FileFolders } from "../../../records/documents/fileFolders.ts";
import { pick } from "../../../platform/database/pick.ts";
import { Documents } from "../../../records/documents/documents.ts";
import { AVAILABLE, Files } from "../../../records/documents/files.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { idIn } from "../frame/input.ts";
import { found, refusal } from "../frame/refusals.ts";
import { letterUrl } from "../mainApiCalls.ts";
import { employmentOf } from "./payslips.ts";

const MAX_FILES = 500;
const MAX_FOLDERS = 200;
/** Ends the walk to the root if the parents form a loop. */
const MAX_DEPTH = 50;

function sharedWith(link: MobileLink) {
  return link.kind === "employee"
    ? employeeFileFilter(employmentOf(link))
    : employerFileFilter(link, hasPermission(link, "view.ownerFiles"));
}

/** Whoever may not see each person's pay doesn't find payslips among the files either. */
const visibleTo = (link: MobileLink) => ({
  ...sharedWith(link),
  ...AVAILABLE,
  ...(link.kind === "employer" &&
    !hasPermission(link, "view.personPay") && { pool: { $ne: "payslips" as const } }),
});

function visibleLetters(link: MobileLink) {
  const { deletedAt: _onlyFilesHaveIt, ...marked } = sharedWith(link);
  return { ...marked, inPhoneApp: true };
}

/** As phones show them: a PDF, which is printed when it is opened. So its size isn't known. */
async function newestLetters(link: MobileLink) {
  const fields = [
    "title",
    "employeeName",
    "agentId",
    "clientVisibilitySetAt",
    "createdAt",
  ] as const;
  const letters = await pick(Documents, fields)
    .find(visibleLetters(link))
    .sort({ clientVisibilitySetAt: -1 })
    .limit(MAX_FILES);
  return letters.map(({ title, clientVisibilitySetAt, createdAt, ...letter }) => ({
    ...letter,
    originalName: `${title}.pdf`,
    mime: "application/pdf",
    extension: "pdf",
    size: 0,
    createdAt: clientVisibilitySetAt ?? createdAt,
    ownerType: "agent",
    pool: "",
  }));
}

const newestFirst = <Row extends { createdAt: Date }>(rows: Row[]): Row[] =>
  rows.toSorted((one, other) => other.createdAt.getTime() - one.createdAt.getTime());

function newestFiles(link: MobileLink, only: { folderId?: AnyId | null } = {}) {
  return Files.find({ ...visibleTo(link), ...only })
    .sort({ createdAt: -1 })
    .limit(MAX_FILES)
    .lean();
}

export async function sharedDocuments(link: MobileLink) {
  const files = await Promise.all([newestFiles(link), newestLetters(link)]);
  return newestFirst(files.flat()).map(({ _id, originalName, mime, size, createdAt }) => ({
    id: _id,
    kind: "file" as const,
    name: originalName,
    mime,
    size,
    sharedAt: createdAt,
  }));
}

export async function fileAddress(link: MobileLink, fileId: string) {
  const _id = idIn(fileId);
  const file = await Files.findOne({ ...visibleTo(link), _id }).lean();
  if (!file) {
    found(await Documents.exists({ ...visibleLetters(link), _id }));
    const { url, expiresAt, mime } = await letterUrl(link, _id);
    return { url, expiresAt, mime };
  }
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

/**
 * For each of the company's folders, how many files the link sees in it and in all folders below it. A folder without
 * any is missing.
 */
async function countVisibleFiles(link: MobileLink): Promise<Map<string, number>> {
  const company = link.companyId;
  const [folders, filed] = await Promise.all([
    FileFolders.find({ company }).select("parentId").lean(),
    Files.aggregate<{ _id: Types.ObjectId; count: number }>([
      { $match: { ...visibleTo(link), folderId: { $ne: null } } },
      { $group: { _id: "$folderId", count: { $sum: 1 } } },
    ]),
  ]);
  const parents = new Map(folders.map(({ _id, parentId }) => [String(_id), parentId]));
  const counts = new Map<string, number>();
  for (const { _id, count } of filed) {
    const passed = new Set<string>();
    let id = String(_id);
    while (parents.has(id) && !passed.has(id) && passed.size < MAX_DEPTH) {
      passed.add(id);
      counts.set(id, (counts.get(id) ?? 0) + count);
      id = String(parents.get(id));
    }
  }
  return counts;
}

export async function browseFiles(link: MobileLink, asked: unknown) {
  const company = link.companyId;
  const folderId = isRecordId(asked) ? asked.toLowerCase() : null;
  const [path, counts, files, letters] = await Promise.all([
    pathTo(company, folderId),
    countVisibleFiles(link),
    newestFiles(link, { folderId }),
    // The folders of letters are the office's own.
    folderId ? [] : newestLetters(link),
  ]);
  if (folderId && path.length === 0) throw refusal("notFound");
  const hidesAll =
    folderId !== null &&
    files.length === 0 &&
    (await Files.exists({ company, folderId, ...AVAILABLE })) !== null;
  if (hidesAll && !counts.has(folderId)) throw refusal("folderForbidden");
  // Their names stay hidden: nothing in them can be opened.
  const closed = (await Files.distinct("folderId", { company, ...AVAILABLE })).filter(
    (id) => !counts.has(String(id)),
  );
  const folders = await FileFolders.find({
    company,
    parentId: folderId,
    // It opens only as the way to the files further down, so the names of its other subfolders stay hidden.
    _id: hidesAll ? { $in: [...counts.keys()] } : { $nin: closed },
  })
    .sort({ name: 1 })
    .limit(MAX_FOLDERS)
    .lean();
  const listed = newestFirst([...files, ...letters]);
  const shared = listed.filter((file) => fileSource(file) !== "you");
  const officeIds = [...new Set(shared.map(({ agentId }) => String(agentId)))];
  const offices = new Map(
    await Promise.all(officeIds.map(async (id) => [id, await officeName(id)] as const)),
  );
  const items = listed.map((file) => {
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
  return {
    path,
    folders: folders.map(({ _id, name, color }) => ({
      id: _id,
      name,
      color: color || "blue",
      count: counts.get(String(_id)) ?? 0,
    })),
    items,
  };
}
