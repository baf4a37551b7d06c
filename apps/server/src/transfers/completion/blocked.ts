/** An approved transfer that can't complete yet. */
import type { OpenItem, TransferRole } from "@quorvex/contracts/companyTransfer";
import { blockersOf, isSameWork } from "@quorvex/rules/transfers/openItems";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { raise, resolve } from "../../core/notifications/notify.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { markedBy } from "../shared/companies.ts";
import { audit, emailTo, inboxItem, liveToInformed } from "../shared/notices.ts";
import { resolveSettled } from "../shared/settledNotices.ts";
import {
  type Cause,
  historyEntry,
  reread,
  type TransferFields,
  type TransferFilter,
  updateWhere,
} from "../shared/state.ts";

export function blockerFields(blockers: OpenItem[]) {
  return { "openItems.blockers": blockers, "openItems.checkedAt": new Date() };
}

function codesFor(role: TransferRole, blockers: readonly OpenItem[]): string[] {
  return blockersOf(role, blockers).map(({ code }) => code);
}

/** An agent who has the notice already hears nothing, unless its list has changed. */
async function tellBlocked(
  agentId: CompanyTransfer["fromAgentId"],
  t: CompanyTransfer,
  codes: string[],
  isChanged: boolean,
): Promise<void> {
  if (!agentId || codes.length === 0) return;
  const item = inboxItem(agentId, "transferBlocked", t, { blockerCodes: codes });
  // Otherwise, somebody who has read or dismissed the notice would never see the new list.
  if (isChanged) await resolve(item);
  const raised = await raise({ ...item, severity: "critical" });
  if (raised.ok && raised.state !== "unchanged")
    await emailTo(agentId, "transfer-blocked", { ref: t.ref, items: codes });
}

interface Check extends Cause {
  /** Of several checks at the same time, only one still matches this filter, and only that one tells the agents. */
  where: TransferFilter;
  set?: TransferFields;
}

/**
 * Stores what blocks an approved transfer. The agents are told of the first list after the approval, even if it was known
 * before, and then whenever it has changed.
 */
export async function storeBlockers(
  before: CompanyTransfer,
  blockers: OpenItem[],
  { where, set, ...cause }: Check,
): Promise<void> {
  const isFirst = !before.history.some(({ event }) => event === "blocked");
  const isNews = isFirst || !isSameWork(before.openItems.blockers, blockers);
  const codes = codesFor("from", blockers);
  const step = { from: "approved", to: "approved", event: "blocked" } as const;
  const t = await updateWhere(before, where, {
    $set: { ...set, ...blockerFields(blockers) },
    ...(isNews && { $push: { history: historyEntry(step, { ...cause, note: codes.join(",") }) } }),
  });
  if (!t) return;

  if (isNews) {
    await resolveSettled(t);
    await audit(cause.req, ACTIONS.COMPANY_TRANSFER_BLOCKED, t, {
      agentIds: [t.fromAgentId],
      extra: { blockers: codes },
    });
  }
  // After every check: a crash, or an earlier release, may have left out an agent.
  await tellBlocked(t.fromAgentId, t, codes, isNews);
  const ofNewAgent = codesFor("to", blockers);
  const knownToNewAgent = codesFor("to", before.openItems.blockers);
  await tellBlocked(t.toAgentId, t, ofNewAgent, ofNewAgent.join() !== knownToNewAgent.join());
  if (isNews) await liveToInformed(t);
}

/** Lifts the write lock of a company that hasn't moved. From then on the ownership write can't match. */
export async function unlockCompany(t: CompanyTransfer): Promise<void> {
  await Companies.updateOne(
    { ...markedBy(t), agentId: { $ne: t.toAgentId } },
    { $set: { "transferState.status": "approved" } },
  );
}

/**
 * Returns a locked transfer to `approved`. The company comes first: a crash in between must not leave it
 * locked behind a transfer that isn't completing. Without `blockers` only the lock was lost, and what was known stays.
 */
export async function returnToApproved(
  locked: CompanyTransfer,
  blockers: OpenItem[] | null,
  cause: Cause,
): Promise<CompanyTransfer> {
  await unlockCompany(locked);
  const where = { status: "completing" } as const;
  const set = { status: "approved" } as const;
  if (blockers) await storeBlockers(locked, blockers, { ...cause, where, set });
  else await updateWhere(locked, where, { $set: set });
  return reread(locked);
}
