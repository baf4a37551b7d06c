/** A tenant's quota and its running storage totals. Usage is never summed over the files. */
import type { StorageReport } from "@quorvex/contracts/api/files";
import { DEFAULT_FREE_QUOTA_BYTES, type FilePool, FOLDER_POOLS } from "@quorvex/contracts/file";
import { retryDuplicate } from "../../platform/database/connection.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { Users } from "../../records/accounts/users.ts";
import type { FileRow } from "../../records/documents/files.ts";
import { type StatsRow, StorageStats } from "../../records/documents/storageStats.ts";
import { oneOf } from "../../platform/oneOf.ts";

/**
 * Keeps one StorageStats row for a tenant and one for a team member who owns files, and moves
 * their totals by signed deltas. changesFor turns a file into those deltas, prepareRow makes sure
 * there is something to update, and applyChange adds them. That order matters for an added file,
 * because applyChange creates neither a row nor a type entry.
 */
interface RowKey {
  agentId: AnyId;
  scope: StatsRow["scope"];
  scopeId: AnyId;
}

export interface StatsChange extends RowKey {
  pool: FilePool;
  mime: string;
  sizeDelta: number;
  countDelta: number;
}

type CountedFile = Pick<FileRow, "agentId" | "ownerId" | "ownerType" | "pool" | "mime" | "size">;

export function tenantRow(agentId: AnyId): RowKey {
  return { agentId, scope: "agent", scopeId: agentId };
}

export async function getAgentUsage(agentId: AnyId): Promise<number> {
  const row = await StorageStats.findOne(tenantRow(agentId)).select("totalBytes").lean();
  return row?.totalBytes ?? 0;
}

/**
 * A stored quota of 0 bytes also falls back to the free default, so zero can't be used to block a
 * tenant.
 */
export async function getAgentQuota(agentId: AnyId): Promise<Omit<StorageReport["quota"], "used">> {
  const quota = (await Users.findById(agentId).select("storageQuota").lean())?.storageQuota;
  return { bytes: quota?.bytes || DEFAULT_FREE_QUOTA_BYTES, tier: quota?.tier ?? "free" };
}

export async function getAgentQuotaBytes(agentId: AnyId): Promise<number> {
  return (await getAgentQuota(agentId)).bytes;
}

/** Creates the row and, for an added file, the entry of its type. Idempotent. */
export async function prepareRow(change: StatsChange): Promise<void> {
  const { agentId, scope, scopeId, mime, countDelta } = change;
  const row = { agentId, scope, scopeId };
  await retryDuplicate(() => StorageStats.updateOne(row, { $setOnInsert: row }, { upsert: true }));
  if (countDelta <= 0) return;
  // `$ne` on an array matches only if no entry has this type. Test and push are one update, so a
  // repeated or simultaneous call adds no second entry.
  await StorageStats.updateOne(
    { ...row, "byMime.mime": { $ne: mime } },
    { $push: { byMime: { mime, bytes: 0, count: 0 } } },
  );
}

/** One atomic update of a prepared row. False, with nothing changed, if it would pass `maxBytes`. */
export async function applyChange(change: StatsChange, maxBytes?: number): Promise<boolean> {
  const { agentId, scope, scopeId, pool, mime, sizeDelta, countDelta } = change;
  const deltasAt = (path: string) => ({
    [`${path}.bytes`]: sizeDelta,
    [`${path}.count`]: countDelta,
  });
  // With a maximum of 100 and a file of 30, the row matches up to a total of 70. Being part of the
  // filter, the test can't be overtaken by another upload between check and increment.
  const room = maxBytes === undefined ? {} : { totalBytes: { $lte: maxBytes - sizeDelta } };
  // A pool outside FOLDER_POOLS counts in the totals but gets no `byPool` entry.
  const totals = {
    totalBytes: sizeDelta,
    totalCount: countDelta,
    ...(oneOf(FOLDER_POOLS, pool) && deltasAt(`byPool.${pool}`)),
  };
  const update = async (filter: object, $inc: Record<string, number>) => {
    const { matchedCount } = await StorageStats.updateOne(
      { agentId, scope, scopeId, ...room, ...filter },
      { $inc, $set: { lastUpdatedAt: new Date() } },
    );
    return matchedCount > 0;
  };
  // The `$` stands for the array entry that the filter matched, so `byMime.mime` has to be in the
  // filter.
  if (await update({ "byMime.mime": mime }, { ...totals, ...deltasAt("byMime.$") })) return true;
  // A removal whose type has no entry still lowers the totals. An addition stops here, so its
  // false can mean a missing row or entry as well as a lack of room.
  return countDelta <= 0 && update({}, totals);
}

export async function incStats(change: StatsChange): Promise<void> {
  await prepareRow(change);
  await applyChange(change);
}

/** What adding (1) or removing (-1) a file changes: the tenant's row, then a team member's own. */
export function changesFor(file: CountedFile, sign: 1 | -1): [StatsChange, ...StatsChange[]] {
  const { agentId, ownerId, ownerType, pool, mime, size } = file;
  const tenant = { ...tenantRow(agentId), pool, mime, sizeDelta: sign * size, countDelta: sign };
  // A 500-byte file removed from a team member gives -500 bytes and -1 file twice, once for each
  // row.
  return ownerType === "team"
    ? [tenant, { ...tenant, scope: "manager", scopeId: ownerId }]
    : [tenant];
}
