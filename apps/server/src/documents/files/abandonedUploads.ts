/**
 * Removes what an upload that was never confirmed has left in the object store. Nobody else could: such a
 * file is in no list and no quota.
 */
import { messageOf } from "../../platform/log.ts";
import { deleteObject } from "../../platform/objectStore/r2Service.ts";
import { type FileRow, Files } from "../../records/documents/files.ts";

/** An upload's address is valid for 15 minutes. */
const ABANDONED_AFTER_MS = 86_400_000;
/** Other scheduled jobs wait for this one. The next run takes the rest. */
const MAX_PER_RUN = 1_000;
/** After this many failures, assume that the store is down and leave the rest to the next run. */
const MAX_FAILURES = 5;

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
  const failures: unknown[] = [];
  for (const upload of uploads) {
    await discard(upload).catch((error: unknown) => failures.push(error));
    if (failures.length === MAX_FAILURES) break;
  }
  if (failures.length > 0) {
    throw new Error(`${failures.length} not removed, the first: ${messageOf(failures[0])}`);
  }
  return { checked: uploads.length };
}
