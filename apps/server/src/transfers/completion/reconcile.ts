/** Finishes or undoes moves and reverts that a crash interrupted, and repairs the companies' markers. */
import { OPEN_TRANSFER_STATUSES } from "@quorvex/contracts/companyTransfer";
import { DAY_MS } from "@quorvex/rules/transfers/transferRules";
import {
  type CompanyTransfer,
  CompanyTransfers,
} from "../../records/transfers/companyTransfers.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { belongsTo, markerOf, type MovingCompany } from "../shared/companies.ts";
import { countEach } from "../shared/safe.ts";
import { changeStatus, findTransfer, type TransferFilter } from "../shared/state.ts";
import { unlessChanged } from "../shared/transferError.ts";
import { afterComplete } from "./afterComplete.ts";
import { applyRevert } from "./applyRevert.ts";
import { unlockCompany } from "./blocked.ts";
import { finish } from "./finish.ts";

/** A move or revert that has made no progress for this long is taken to have crashed. */
export const STUCK_MS = 600_000;
/** How long a request gets to finish the work that follows its write. */
export const GRACE_MS = 60_000;
const NOTICES_REPAIRED_MS = 2 * DAY_MS;
/** After these a stuck revert stays locked until an administrator retries it. */
const MAX_REVERT_ATTEMPTS = 4;

export interface ReconcileCounts {
  finished: number;
  unlocked: number;
  reverted: number;
  after: number;
  realigned: number;
}

export function ago(now: Date, ms: number): Date {
  return new Date(now.getTime() - ms);
}

export function transfersWhere(filter: TransferFilter): Promise<CompanyTransfer[]> {
  return CompanyTransfers.find(filter).lean();
}

/** Finishes a stopped completion if the company has moved, and otherwise returns it to `approved`. */
export async function resumeCompletion(
  t: CompanyTransfer,
): Promise<"finished" | "unlocked" | null> {
  // Before looking at the owner: if the first process is only slow, it can't move the company afterwards.
  await unlockCompany(t);
  if (await belongsTo(t, t.toAgentId))
    return (await finish(t)).status === "completed" ? "finished" : null;
  const unlocked = await unlessChanged(
    changeStatus(t, "approved", "unlock", { note: "reconcile" }),
  );
  return unlocked && "unlocked";
}

async function resumeCompletions(quietSince: Date) {
  const counts = { finished: 0, unlocked: 0 };
  const stopped = await transfersWhere({ status: "completing", updatedAt: { $lt: quietSince } });
  await countEach("reconcile", stopped, async (t) => {
    const outcome = await resumeCompletion(t);
    if (outcome) counts[outcome] += 1;
    return outcome !== null;
  });
  return counts;
}

async function resumeReverts(quietSince: Date): Promise<number> {
  const stopped = await transfersWhere({
    status: "completed",
    revertApplyingAt: { $lt: quietSince },
    revertAttempts: { $lt: MAX_REVERT_ATTEMPTS },
  });
  return countEach("reconcile", stopped, async (t) =>
    Boolean(await applyRevert(t, { claimed: true })),
  );
}

async function sendMissingNotices(now: Date): Promise<number> {
  const unannounced = await transfersWhere({
    status: "completed",
    completedAt: { $gt: ago(now, NOTICES_REPAIRED_MS), $lt: ago(now, GRACE_MS) },
    "journal.step": { $ne: "after" },
  });
  return countEach("reconcile", unannounced, async (t) => Boolean(await afterComplete(t)));
}

async function restoreLostMarkers(now: Date): Promise<number> {
  const quiet = {
    open: true,
    status: { $ne: "completing" },
    updatedAt: { $lt: ago(now, GRACE_MS) },
  } as const;
  const open = await CompanyTransfers.find(quiet).select("companyId status").lean();
  const unmarked = await Companies.distinct("_id", {
    _id: { $in: open.map(({ companyId }) => companyId) },
    transferState: null,
  });
  const unmarkedIds = new Set(unmarked.map(String));
  const lost = open.filter(({ companyId }) => unmarkedIds.has(String(companyId)));
  return countEach("reconcile", lost, async (t) => {
    const marker = { $set: { transferState: markerOf(t, t.status) } };
    return (
      (await Companies.updateOne({ _id: t.companyId, transferState: null }, marker)).matchedCount >
      0
    );
  });
}

async function realign({
  _id,
  transferState: marker,
}: Pick<MovingCompany, "_id" | "transferState">): Promise<boolean> {
  const t = await findTransfer(String(marker?.id));
  const isRunning = t?.status === "completing" || Boolean(t?.revertApplyingAt);
  if (isRunning || (t?.open && marker?.status !== "completing")) return false;
  const { matchedCount } = await Companies.updateOne(
    { _id, "transferState.id": marker?.id, "transferState.status": marker?.status },
    { $set: { transferState: t && markerOf(t, t.status) } },
  );
  return matchedCount > 0;
}

/** Lifts locks that nothing holds, and clears markers of closed transfers, which would block every later one. */
async function freeStaleMarkers(quietSince: Date): Promise<number> {
  const [marked, openIds] = await Promise.all([
    Companies.find({
      "transferState.status": { $in: [...OPEN_TRANSFER_STATUSES] },
      updatedAt: { $lt: quietSince },
    })
      .select("transferState")
      .lean(),
    CompanyTransfers.distinct("_id", { open: true }),
  ]);
  const open = new Set(openIds.map(String));
  const suspect = marked.filter(
    ({ transferState: marker }) => marker?.status === "completing" || !open.has(String(marker?.id)),
  );
  return countEach("reconcile", suspect, realign);
}

export async function reconcile({
  now = new Date(),
  olderThanMs = STUCK_MS,
} = {}): Promise<ReconcileCounts> {
  const quietSince = ago(now, olderThanMs);
  return {
    ...(await resumeCompletions(quietSince)),
    reverted: await resumeReverts(quietSince),
    after: await sendMissingNotices(now),
    realigned: (await freeStaleMarkers(quietSince)) + (await restoreLostMarkers(now)),
  };
}
