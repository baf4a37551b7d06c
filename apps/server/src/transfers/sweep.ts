/** Everything that happens to transfers by the passing of time. The worker runs it every five minutes. */
import { nextAction, reminderStage, WAITING } from "@quorvex/rules/transfers/transferRules";
import type { Types } from "mongoose";
import { raise } from "../core/notifications/notify.ts";
import { Notifications } from "../records/core/notifications.ts";
import type { CompanyTransfer } from "../records/transfers/companyTransfers.ts";
import { storeBlockers } from "./completion/blocked.ts";
import { complete } from "./completion/complete.ts";
import { copyCountFields, copySelection, removeCopies } from "./completion/copies.ts";
import { repeatPhoneHooks } from "./completion/phoneHook.ts";
import {
  ago,
  GRACE_MS,
  reconcile,
  type ReconcileCounts,
  transfersWhere,
} from "./completion/reconcile.ts";
import { openWorkOf } from "./openWork/gatherOpenItems.ts";
import { claimMatchedAfter } from "./requests/claim.ts";
import { close } from "./requests/closing.ts";
import { belongsTo } from "./shared/companies.ts";
import { announceReview, reminder } from "./shared/notices.ts";
import { countEach } from "./shared/safe.ts";
import { resolveForgotten } from "./shared/settledNotices.ts";
import { amend, reread, type TransferFilter, updateWhere } from "./shared/state.ts";
import { unlessChanged } from "./shared/transferError.ts";

const MAX_COPY_ATTEMPTS = 3;

export interface SweepCounts {
  reconcile: ReconcileCounts;
  completed: number;
  expired: number;
  reminded: number;
}

async function sweepWhere(
  label: string,
  filter: TransferFilter,
  step: (t: CompanyTransfer) => Promise<boolean>,
): Promise<number> {
  return countEach(`sweep.${label}`, await transfersWhere(filter), step);
}

/** Looks without the lock first, so that a blocked company isn't frozen every five minutes. */
async function completeIfClear(t: CompanyTransfer): Promise<boolean> {
  const { blockers } = await openWorkOf(t);
  if (blockers.length === 0) return (await complete(t)).status === "completed";
  // If somebody has tried to complete it meanwhile, that check has stored its blockers and told the agents.
  const unchanged = { status: "approved", "openItems.checkedAt": t.openItems.checkedAt } as const;
  await storeBlockers(t, blockers, { where: unchanged });
  return false;
}

/** The current agent's silence after the director's approval never counts as a yes: an administrator decides. */
function queueSilentAgents(now: Date): Promise<number> {
  const unanswered: TransferFilter = {
    status: { $in: [...WAITING] },
    adminQueue: false,
    "approvals.fromAgent.state": "pending",
  };
  const overdue = {
    "approvals.director.state": "approved",
    "deadlines.fromAgentAdminAt": { $lt: now },
  } as const;
  return sweepWhere("silent", { open: true, ...unanswered, ...overdue }, async (silent) => {
    const set = { adminQueue: true, adminReason: "from_agent_silent" } as const;
    const t = await unlessChanged(amend(silent, "from_agent_silent", { set, where: unanswered }));
    if (t) await announceReview(t, "from_agent_silent");
    return t !== null;
  });
}

function expire(now: Date, among: TransferFilter): Promise<number> {
  const over = { ...among, "deadlines.expiresAt": { $lt: now } };
  return sweepWhere("expire", over, async (t) => {
    const where = { ...over, status: t.status };
    return (await unlessChanged(close(t, "expire", { closedReason: "expired", where }))) !== null;
  });
}

async function retryCopies(t: CompanyTransfer): Promise<boolean> {
  // Not in the query: there it leads the database to an index that holds every completed transfer.
  if (t.revertApplyingAt) return false;
  const counts = await copySelection(t);
  const update = { $set: copyCountFields(counts), $inc: { "carry.copyAttempts": 1 } };
  if (await updateWhere(t, { status: "completed", revertApplyingAt: null }, update)) return true;
  // A revert began meanwhile. If it has given the company back, it may have missed the last copy.
  const isGivenBack =
    (await belongsTo(t, t.fromAgentId)) || (await reread(t)).status === "reverted";
  if (isGivenBack) await removeCopies(t);
  return false;
}

/** When both agents have to answer, only the new one is reminded. */
function whoseTurn(t: CompanyTransfer): Types.ObjectId | null {
  if (nextAction(t, "to") === "accept") return t.toAgentId;
  return nextAction(t, "from") === "approve" ? t.fromAgentId : null;
}

async function remind(t: CompanyTransfer, now: Date): Promise<boolean> {
  const { expiresAt } = t.deadlines;
  const stage = expiresAt && reminderStage(t.createdAt, expiresAt, now);
  const agentId = whoseTurn(t);
  if (!stage || !agentId) return false;
  const item = reminder(agentId, t, stage);
  // One that was resolved was sent before a review, which has given the transfer a new date.
  const { dedupeKey } = item;
  if (await Notifications.exists({ agentId, dedupeKey, resolvedAt: null })) return false;
  return (await raise(item)).ok;
}

/** Every query is served by an index that leaves out the transfers which need nothing any more. */
export async function sweep({ now = new Date() } = {}): Promise<SweepCounts> {
  const reconciled = await reconcile({ now });
  await repeatPhoneHooks();
  const completed = await sweepWhere("approved", { status: "approved" }, completeIfClear);
  await queueSilentAgents(now);
  const expired = await expire(now, {
    open: true,
    status: { $ne: "completing" },
    adminQueue: false,
  });
  await sweepWhere(
    "copies",
    {
      status: "completed",
      "carry.copyFailed": { $gte: 1 },
      "carry.copyAttempts": { $lt: MAX_COPY_ATTEMPTS },
    },
    retryCopies,
  );
  await sweepWhere(
    "claims",
    {
      status: "requested",
      flow: "to_agent",
      "openItems.checkedAt": null,
      createdAt: { $lt: ago(now, GRACE_MS) },
    },
    (t) => claimMatchedAfter(t),
  );
  // Even in the administrators' queue: the claimant must see it end like any other claim.
  const expiredClaims = await expire(now, { status: "unmatched" });
  const reminded = await sweepWhere("remind", { open: true, status: { $in: [...WAITING] } }, (t) =>
    remind(t, now),
  );
  await resolveForgotten();
  return { reconcile: reconciled, completed, expired: expired + expiredClaims, reminded };
}
