/** Transfers as the platform's administrators see them. */
import type { AdminTransferQuery } from "@quorvex/contracts/api/transferCasework";
import { TRANSFER_FLOWS } from "@quorvex/contracts/companyTransfer";
import type {
  AdminTransfer,
  AdminTransferDetail,
  AdminTransferStats,
} from "@quorvex/contracts/companyTransferViews";
import { daysAfter } from "@quorvex/rules/transfers/transferRules";
import type { Types } from "mongoose";
import { officeName } from "../../core/transferLock/officeName.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { readPaging } from "../../platform/requests/paging.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import {
  type CompanyTransfer,
  CompanyTransfers,
} from "../../records/transfers/companyTransfers.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { ago, STUCK_MS } from "../completion/reconcile.ts";
import { movedAtOf, sentSince } from "../completion/revertRules.ts";
import { namesOf } from "../shared/notices.ts";
import type { TransferFilter } from "../shared/state.ts";
import { trimmedIn } from "../../platform/requests/texts.ts";

const PAGE_SIZE = 25;

/**
 * The wait counts from the last update, not from the start of the completion, so an update in
 * between starts it again.
 */
export function isCompletionStuck({ status, updatedAt }: CompanyTransfer): boolean {
  return status === "completing" && updatedAt < ago(new Date(), STUCK_MS);
}

/**
 * A transfer keeps the status `completed` while its revert is being applied. Only
 * `revertApplyingAt` tells the two apart.
 */
export function isRevertStuck({ status, revertApplyingAt }: CompanyTransfer): boolean {
  return (
    status === "completed" &&
    revertApplyingAt !== null &&
    revertApplyingAt < ago(new Date(), STUCK_MS)
  );
}

/**
 * The same two rules as `isCompletionStuck` and `isRevertStuck`, written as a query. Change them
 * together, or the list and its `stuck` flags will disagree. A null `revertApplyingAt` needs no
 * test of its own, since `$lt` with a date doesn't match null.
 */
function stuckFilter(): TransferFilter {
  const tooOld = { $lt: ago(new Date(), STUCK_MS) };
  return {
    $or: [
      { status: "completing", updatedAt: tooOld },
      { status: "completed", revertApplyingAt: tooOld },
    ],
  };
}

/**
 * The row of the list, and also the base of `adminDetail`. `revertApplying` is true from the
 * moment a revert starts, `revertStuck` only once it has taken longer than `STUCK_MS`. The company
 * and the old agent may be null.
 */
async function adminView(t: CompanyTransfer): Promise<AdminTransfer<Date>> {
  const { ref, flow, status, open, adminQueue, adminReason, createdAt, updatedAt } = t;
  const { fromAgent, toAgent, director } = t.approvals;
  return {
    id: t._id.toHexString(),
    ref,
    flow,
    status,
    open,
    adminQueue,
    adminReason,
    companyId: t.companyId?.toHexString() ?? null,
    fromAgentId: t.fromAgentId?.toHexString() ?? null,
    toAgentId: t.toAgentId.toHexString(),
    ...(await namesOf(t)),
    createdAt,
    updatedAt,
    ...t.deadlines,
    completedAt: t.completedAt,
    revertibleUntil: t.revertibleUntil,
    stuck: isCompletionStuck(t) || isRevertStuck(t),
    revertStuck: isRevertStuck(t),
    revertApplying: status === "completed" && t.revertApplyingAt !== null,
    approvals: {
      fromAgent: { state: fromAgent.state, at: fromAgent.at },
      toAgent: { state: toAgent.state, at: toAgent.at },
      director: { required: director.required, state: director.state },
    },
  };
}

export async function candidateIdsOf({
  _id,
  adminReason,
}: CompanyTransfer): Promise<Types.ObjectId[]> {
  if (adminReason !== "multi_match") return [];
  // The `+` asks for a field that the schema leaves out by default, so the transfer in hand
  // doesn't have it and is read again.
  return (await CompanyTransfers.findById(_id).select("+candidates").lean())?.candidates ?? [];
}

async function candidatesOf(t: CompanyTransfer): Promise<AdminTransferDetail["candidates"]> {
  // Without candidates `$in` gets an empty list and matches nothing, so the result is an empty
  // list too.
  const companies = await Companies.find({
    _id: { $in: await candidateIdsOf(t) },
    // Claims of earlier releases list the claimant's own companies, too.
    agentId: { $ne: t.toAgentId },
  })
    .select("companyName agentId")
    .sort({ _id: 1 })
    .lean();
  return Promise.all(
    companies.map(async ({ _id, companyName = "", agentId }) => ({
      companyId: _id.toHexString(),
      companyName,
      office: await officeName(agentId),
    })),
  );
}

function askedBy<Side extends string>({
  byType,
  at,
  reason,
}: {
  byType: Side | null;
  at: Date | null;
  reason: string;
}) {
  // The stored object is there even if nobody has asked. `byType` is what shows that someone did.
  return byType ? { byType, at, reason } : null;
}

/** The history has neither the ids nor the addresses of the people who acted. */
export async function adminDetail(t: CompanyTransfer): Promise<AdminTransferDetail<Date>> {
  // `sentSince` is asked only for a completed transfer. For any other status `sentSinceMove` is
  // `false`.
  const [summary, candidates, sentSinceMove] = await Promise.all([
    adminView(t),
    candidatesOf(t),
    t.status === "completed" && sentSince(t.companyId, movedAtOf(t)),
  ]);
  return {
    ...summary,
    history: t.history.map(({ at, actorType, from = null, to, event, note = "" }) => ({
      at,
      actorType,
      from,
      to,
      event,
      note,
    })),
    journal: t.journal.map(({ step, at, n = null }) => ({ step, at, n })),
    openItems: { blockers: t.openItems.blockers, warnings: t.openItems.warnings },
    carry: t.carry,
    revertRequest: askedBy(t.revertRequest),
    dispute: askedBy(t.dispute),
    candidates,
    sentSinceMove,
  };
}

function listFilter({
  status,
  flow,
  adminQueue,
  stuck,
  q,
}: Untrusted<AdminTransferQuery>): TransferFilter {
  // References are matched in upper case from their start. Only letters, digits and hyphens are
  // left, so nothing typed can act as a pattern in `$regex`: "ab-1.2*" becomes "AB-12". If nothing
  // is left, the condition is dropped.
  const refStart = trimmedIn(q)
    .toUpperCase()
    .replaceAll(/[^A-Z\d-]/gu, "");
  const knownFlow = oneOf(TRANSFER_FLOWS, flow);
  // Only the form is checked, so a well-formed name that no transfer has gives an empty list,
  // while a malformed one is ignored.
  const isStatusName = typeof status === "string" && /^[a-z_]+$/u.test(status);
  // The conditions add up. `stuckFilter` brings only an `$or`, so it doesn't overwrite `status`:
  // "completed" together with `stuck` leaves just the stuck reverts.
  return {
    ...(isStatusName && { status: status as CompanyTransfer["status"] }),
    ...(knownFlow && { flow: knownFlow }),
    ...(adminQueue === "true" && { adminQueue: true }),
    ...(stuck === "true" && stuckFilter()),
    ...(refStart && { ref: { $regex: `^${refStart}` } }),
  };
}

export async function adminList(query: Untrusted<AdminTransferQuery>) {
  const filter = listFilter(query);
  const { page, skip } = readPaging({ page: query.page }, PAGE_SIZE);
  // `_id` settles the order of transfers updated at the same instant, which keeps the pages apart.
  // `total` counts all matches, not just this page.
  const [transfers, total] = await Promise.all([
    CompanyTransfers.find(filter)
      .sort({ updatedAt: -1, _id: -1 })
      .skip(skip)
      .limit(PAGE_SIZE)
      .lean(),
    CompanyTransfers.countDocuments(filter),
  ]);
  return { items: await Promise.all(transfers.map(adminView)), total, page, pageSize: PAGE_SIZE };
}

const count = (filter: TransferFilter) => CompanyTransfers.countDocuments(filter);

export async function adminStats(): Promise<AdminTransferStats> {
  // Completed transfers are dated by `completedAt`, so a later update doesn't bring an old one
  // back into the 30 days. Rejected and expired ones are dated by their last update.
  const recent = { $gte: daysAfter(new Date(), -30) };
  // The names take the counts by position, so a new count needs the same place in both lists. The
  // queue's count names its statuses, so a transfer that has left them isn't counted even if its
  // flag is still set.
  const [open, completing, stuck, disputed, adminQueue, completed, rejected, expired] =
    await Promise.all([
      count({ open: true }),
      count({ status: "completing" }),
      count(stuckFilter()),
      count({ status: "disputed" }),
      count({
        adminQueue: true,
        status: { $in: ["unmatched", "requested", "accepted", "disputed"] },
      }),
      count({ status: "completed", completedAt: recent }),
      count({ status: "rejected", updatedAt: recent }),
      count({ status: "expired", updatedAt: recent }),
    ]);
  return {
    open,
    completing,
    stuck,
    disputed,
    adminQueue,
    last30: { completed, rejected, expired },
  };
}
