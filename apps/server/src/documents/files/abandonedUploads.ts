/**
 * Removes what an upload that was never confirmed has left in the object store. Nobody else could: such a
 * file is in no list and no quota.
 */
import { deleteObject } from "../../platform/objectStore/r2Service.ts";
import { type FileRow, Files } from "../../records/documents/files.ts";

/** An upload's address is valid for 15 minutes. */
const ABANDONED_AFTER_MS = 86_400_000;
/** Other scheduled jobs wait for this one. The next run takes the rest. */
const MAX_PER_RUN = 1_000;

async function discard({ _id, key }: Pick<FileRow, "_id" | "key">): Promise<void> {
  const failed = { status: "failed", failedReason: "upload not confirmed" } as const;
  // Claimed first, so that a confirmation at this moment can't lose its object.
  const claim = await Files.updateOne({ _id, status: "pending" }, { $set: failed });
  if (claim.matchedCount === 0) return;
  try {
    await deleteObject({ key });
  } catch (error) {
    // For the next run.
    await Files.updateOne({ _id, ...failed }, { $set: { status: "pending", failedReason: "" } });
    throw error;
  }
}

export async function removeAbandonedUploads(now = new Date()): Promise<{ checked: number }> {
  const createdAt = { $lt: new Date(now.getTime() - ABANDONED_AFTER_MS) };
  const uploads = await Files.find({ status: "pending", createdAt }, "key")
    .limit(MAX_PER_RUN)
    .lean();
  for (const upload of uploads) await discard(upload);
  return { checked: uploads.length };
}
