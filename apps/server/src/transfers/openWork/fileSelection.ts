/** The files and documents of a company that its current agent may copy to the new one. */
import type { CopySelection } from "@quorvex/contracts/api/companyTransfers";
import type { TransferFileEntry } from "@quorvex/contracts/companyTransferViews";
import { Types } from "mongoose";
import type { Untrusted } from "../../platform/requests/routes.ts";
import { Documents } from "../../records/documents/documents.ts";
import { AVAILABLE, type FileRow, Files } from "../../records/documents/files.ts";
import { Employees } from "../../records/workforce/employees.ts";
import type { MovingCompany } from "../shared/companies.ts";

type Tenancy = Pick<MovingCompany, "_id" | "agentId">;

export interface Selection {
  copyFileIds: Types.ObjectId[];
  copyDocumentIds: Types.ObjectId[];
}

export interface CompanyFiles {
  files: TransferFileEntry[];
  documents: TransferFileEntry[];
}

export async function companyFiles({ _id, agentId }: Tenancy): Promise<CompanyFiles> {
  const employees = await Employees.find({ companyId: _id }).select("_id").lean();
  const employeeIds = employees.map((employee) => employee._id);
  const ofCompany = { agentId, $or: [{ company: _id }, { employee: { $in: employeeIds } }] };
  const [files, documents] = await Promise.all([
    // What the client uploaded on the phone moves with the client.
    Files.find({
      ...ofCompany,
      ...AVAILABLE,
      pool: { $ne: "support" },
      ownerType: { $ne: "client" },
    })
      .select("originalName size employeeName")
      .sort({ createdAt: 1 })
      .lean(),
    Documents.find(ofCompany).select("title employeeName").sort({ createdAt: 1 }).lean(),
  ]);
  return {
    files: files.map((file) => ({
      id: file._id.toHexString(),
      kind: "file",
      name: file.originalName,
      size: file.size || 0,
      employeeName: file.employeeName || "",
    })),
    documents: documents.map((document) => ({
      id: document._id.toHexString(),
      kind: "document",
      name: document.title,
      size: 0,
      employeeName: document.employeeName || "",
    })),
  };
}

export function hasSelection({
  copyAll,
  copyFileIds,
  copyDocumentIds,
}: Untrusted<CopySelection>): boolean {
  return [copyAll, copyFileIds, copyDocumentIds].some((value) => value !== undefined);
}

/** An id that isn't in the company's lists is dropped, not refused. */
export async function pickSelection(
  company: Tenancy,
  body: Untrusted<CopySelection>,
): Promise<Selection> {
  if (!hasSelection(body)) return { copyFileIds: [], copyDocumentIds: [] };
  const { files, documents } = await companyFiles(company);
  const pick = (entries: readonly TransferFileEntry[], sent: unknown) => {
    const wanted = new Set<unknown>(Array.isArray(sent) ? sent : []);
    return entries
      .filter(({ id }) => body.copyAll === true || wanted.has(id))
      .map(({ id }) => new Types.ObjectId(id));
  };
  return {
    copyFileIds: pick(files, body.copyFileIds),
    copyDocumentIds: pick(documents, body.copyDocumentIds),
  };
}

/** The update that stores a selection on a transfer. */
export function selectionFields({ copyFileIds, copyDocumentIds }: Selection) {
  return {
    "options.copyFileIds": copyFileIds,
    "options.copyDocumentIds": copyDocumentIds,
    "carry.files": copyFileIds.length,
    "carry.documents": copyDocumentIds.length,
  };
}

type Copy = Pick<FileRow, "_id" | "copiedFrom">;

function originsOf({ _id, copiedFrom }: Copy): Types.ObjectId[] {
  return copiedFrom?.id ? [_id, copiedFrom.id] : [_id];
}

/** The filter for these records themselves, for what they were copied from, and for other copies. */
export function sameOrigin(records: readonly Copy[]) {
  const $in = records.flatMap(originsOf);
  return { $or: [{ _id: { $in } }, { "copiedFrom.id": { $in } }] };
}

/** What the chosen files would add to the agent's storage. It may have some from an earlier move or an earlier try. */
export async function selectionBytes(
  fileIds: readonly Types.ObjectId[],
  agentId: Types.ObjectId,
): Promise<number> {
  const files = await Files.find({ _id: { $in: [...fileIds] } })
    .select("size copiedFrom")
    .lean();
  const held = await Files.find({ agentId, ...AVAILABLE, ...sameOrigin(files) })
    .select("copiedFrom")
    .lean();
  const heldIds = new Set(held.flatMap(originsOf).map(String));
  return files
    .filter((file) => !originsOf(file).some((id) => heldIds.has(String(id))))
    .reduce((bytes, { size }) => bytes + (size || 0), 0);
}
