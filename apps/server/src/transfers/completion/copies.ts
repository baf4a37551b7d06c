/** Copies the chosen files and documents into the new agent's account, and removes them again for a revert. */
import { createHash } from "node:crypto";
import type { MarkedForClients, Owned } from "@quorvex/contracts/sharing";
import { Types } from "mongoose";
import { fullName } from "../../core/audit/actor.ts";
import { uncountInFolder } from "../../documents/files/filing.ts";
import { buildR2Key } from "../../documents/files/objectKey.ts";
import {
  changesFor,
  getAgentQuotaBytes,
  getAgentUsage,
  incStats,
} from "../../documents/files/storage.ts";
import { contentOf } from "../../documents/library/documentContent.ts";
import { isDuplicateKey } from "../../platform/database/connection.ts";
import { copyObject, deleteObject } from "../../platform/objectStore/r2Service.ts";
import { Users } from "../../records/accounts/users.ts";
import { Documents } from "../../records/documents/documents.ts";
import { AVAILABLE, type FileRow, Files } from "../../records/documents/files.ts";
import {
  type CompanyTransfer,
  CompanyTransfers,
} from "../../records/transfers/companyTransfers.ts";
import { companyFiles, sameOrigin } from "../openWork/fileSelection.ts";
import { countEach, safe } from "../shared/safe.ts";
import { moveOf } from "./handOver.ts";

export interface CopyCounts {
  files: number;
  documents: number;
  failed: number;
}

interface CopyJob {
  t: CompanyTransfer;
  ownerName: string;
  quotaBytes: number;
  /** The ids of the company's files and documents now. The choice may be days old. */
  allowed: ReadonlySet<string>;
}

/** The state of the original file, and what a copy sets itself. The compiler asks about every other field. */
type NotCopied =
  | keyof Owned
  | keyof MarkedForClients
  | "copiedFrom"
  | "folderId"
  | "key"
  | "status"
  | "uploadedAt"
  | "failedReason"
  | "sharedWith"
  | "downloadCount"
  | "lastDownloadAt"
  | "lastDownloadIp"
  | "deletedAt"
  | "deletedBy"
  | "statsCounted"
  | "tags"
  | "metadata";

/** The same for every try, so a retry never makes a second copy. */
function copyIdOf(t: CompanyTransfer, sourceId: Types.ObjectId): Types.ObjectId {
  const digest = createHash("sha1")
    .update(`${t._id.toHexString()}:${sourceId.toHexString()}`)
    .digest("hex");
  return new Types.ObjectId(digest.slice(0, 24));
}

function copyFields({ t, ownerName }: CopyJob, sourceId: Types.ObjectId) {
  return {
    _id: copyIdOf(t, sourceId),
    agentId: t.toAgentId,
    ownerId: t.toAgentId,
    ownerType: "agent",
    ownerName,
    copiedFrom: { id: sourceId, transferId: t._id },
  } as const;
}

/** Shows the reconciler that the completion is still running. False once a revert has begun. */
async function keepAlive({ _id }: CompanyTransfer): Promise<boolean> {
  const { matchedCount } = await CompanyTransfers.updateOne(
    { _id, status: { $in: ["completing", "completed"] }, revertApplyingAt: null },
    { $set: { "carry.copyingAt": new Date() } },
  );
  return matchedCount > 0;
}

/** Only the caller that sets `statsCounted` adds the copy to the storage totals. */
async function countOnce(_id: Types.ObjectId): Promise<void> {
  const uncounted = { _id, deletedAt: null, statsCounted: { $ne: true } };
  const copy = await Files.findOneAndUpdate(uncounted, { $set: { statsCounted: true } }).lean();
  if (copy) await Promise.all(changesFor(copy, 1).map(incStats));
}

async function writeFileCopy(job: CopyJob, source: FileRow): Promise<void> {
  const own = copyFields(job, source._id);
  const { pool, company, companyName, employee, employeeName, originalName, extension } = source;
  const { mime, size, sha256, bucket } = source;
  const place = {
    ...own,
    fileId: own._id,
    pool,
    companyId: company,
    employeeId: employee,
    ext: extension,
  };
  // The key holds a month. It is the transfer's, so that a retry writes the same object.
  const key = buildR2Key(place, job.t.createdAt);
  await copyObject({ from: source.key, to: key });
  try {
    const about = { pool, company, companyName, employee, employeeName };
    const content = {
      ...about,
      originalName,
      extension,
      mime,
      size,
      sha256,
      bucket,
    } satisfies Record<Exclude<keyof FileRow, NotCopied>, unknown>;
    await Files.create({ ...own, ...content, key, status: "uploaded", uploadedAt: new Date() });
  } catch (error) {
    if (isDuplicateKey(error)) return;
    await safe("copyFile", () => deleteObject({ key }));
    throw error;
  }
}

async function copyFile(job: CopyJob, sourceId: Types.ObjectId): Promise<boolean> {
  const { t, allowed, quotaBytes } = job;
  if (!(await keepAlive(t))) return false;
  const _id = copyIdOf(t, sourceId);
  if (!(await Files.exists({ _id }))) {
    const source =
      allowed.has(sourceId.toHexString()) &&
      (await Files.findOne({ _id: sourceId, ...AVAILABLE }).lean());
    if (!source) return false;
    const { company } = source;
    const held = { agentId: t.toAgentId, company, ...AVAILABLE, ...sameOrigin([source]) };
    if (await Files.exists(held)) return true;
    if ((await getAgentUsage(t.toAgentId)) + source.size > quotaBytes) return false;
    await writeFileCopy(job, source);
  }
  await countOnce(_id);
  return true;
}

async function copyDocument(job: CopyJob, sourceId: Types.ObjectId): Promise<boolean> {
  if (!(await keepAlive(job.t))) return false;
  const own = copyFields(job, sourceId);
  if (await Documents.exists({ _id: own._id })) return true;
  const source =
    job.allowed.has(sourceId.toHexString()) && (await Documents.findById(sourceId).lean());
  if (!source) return false;
  // Unlike a file, a document may have been edited since it was copied.
  const { company, title, html } = source;
  const held = { agentId: job.t.toAgentId, company, title, html, ...sameOrigin([source]) };
  if (await Documents.exists(held)) return true;
  const copy = { ...contentOf(source), status: source.status, ...own };
  await Documents.create(copy).catch((error: unknown) => {
    if (!isDuplicateKey(error)) throw error;
  });
  return true;
}

async function prepareJob(t: CompanyTransfer): Promise<CopyJob> {
  const { companyId, fromAgentId, toAgentId } = moveOf(t);
  const [owner, quotaBytes, { files, documents }] = await Promise.all([
    Users.findById(toAgentId).select("agentName firstName lastName").lean(),
    getAgentQuotaBytes(toAgentId),
    // The company is the new agent's by now, but the sources are still the old agent's.
    companyFiles({ _id: companyId, agentId: fromAgentId }),
  ]);
  const allowed = new Set([...files, ...documents].map(({ id }) => id));
  return { t, ownerName: owner?.agentName || fullName(owner), quotaBytes, allowed };
}

/**
 * A copy that fails is counted and never stops the others. What the new agent has already, from an earlier try or an
 * earlier move, counts as made.
 */
export async function copySelection(t: CompanyTransfer): Promise<CopyCounts> {
  const { copyDocumentIds } = t.options;
  // A transfer that was opened under an earlier release can name uploads of the client, which move by themselves.
  const uploads = await Files.distinct("_id", {
    _id: { $in: t.options.copyFileIds },
    ownerType: "client",
  });
  const moved = new Set(uploads.map(String));
  const copyFileIds = t.options.copyFileIds.filter((id) => !moved.has(String(id)));
  const chosen = copyFileIds.length + copyDocumentIds.length;
  if (chosen === 0) return { files: 0, documents: 0, failed: 0 };
  const job = await prepareJob(t);
  const files = await countEach("copyFile", copyFileIds, (id) => copyFile(job, id));
  const documents = await countEach("copyDocument", copyDocumentIds, (id) => copyDocument(job, id));
  return { files, documents, failed: chosen - files - documents };
}

export function copyCountFields({ files, documents, failed }: CopyCounts) {
  return {
    "carry.filesCopied": files,
    "carry.documentsCopied": documents,
    "carry.copyFailed": failed,
  };
}

async function removeFileCopy(_id: Types.ObjectId): Promise<boolean> {
  const copy = await Files.findOneAndDelete({ _id }).lean();
  // A copy that the new agent deleted is already out of the totals.
  if (!copy || copy.deletedAt) return true;
  await safe("removeCopy", () => deleteObject({ key: copy.key }));
  await uncountInFolder(copy);
  if (copy.statsCounted) await Promise.all(changesFor(copy, -1).map(incStats));
  return true;
}

/** Tries every copy, then throws if one is left, so that the revert is repeated. */
export async function removeCopies(t: CompanyTransfer): Promise<void> {
  const { copyFileIds, copyDocumentIds } = t.options;
  await Documents.deleteMany({ _id: { $in: copyDocumentIds.map((id) => copyIdOf(t, id)) } });
  const removed = await countEach("removeCopy", copyFileIds, (id) =>
    removeFileCopy(copyIdOf(t, id)),
  );
  if (removed < copyFileIds.length)
    throw new Error(`${copyFileIds.length - removed} file copies are left`);
}
