/** Moves a locked company. Each step is journalled, so the reconciler can run this again after a crash. */
import { DAYS, daysAfter } from "@quorvex/rules/transfers/transferRules";
import { isSameId } from "../../platform/database/recordId.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { COMPANY_CHANGED } from "../openWork/gatherOpenItems.ts";
import { belongsTo, clearMarker, readCompany } from "../shared/companies.ts";
import { type Cause, changeStatus, reread, updateWhere } from "../shared/state.ts";
import { unlessChanged } from "../shared/transferError.ts";
import { afterComplete } from "./afterComplete.ts";
import { openArchive } from "./archiveAccess.ts";
import { returnToApproved } from "./blocked.ts";
import { copyCountFields, copySelection } from "./copies.ts";
import {
  callOffSending,
  changeLinks,
  changeOwner,
  hideRemovalSenders,
  markCarriedRuns,
  moveOf,
} from "./handOver.ts";
import { doneAt, type JournalStep, record } from "./journal.ts";
import { runPhoneHook } from "./phoneHook.ts";

/** True once the company is the new agent's. */
async function takeOwnership(t: CompanyTransfer): Promise<boolean> {
  const company = await readCompany(t.companyId);
  if (company && isSameId(company.agentId, t.fromAgentId)) {
    // The company may have been reassigned since the request. A revert needs its last member.
    await updateWhere(t, {}, { $set: { "before.teamID": company.teamID ?? null } });
    await changeOwner(moveOf(t), t.approvals.toAgent.teamIdAtY);
  }
  return belongsTo(t, t.toAgentId);
}

/** Runs a step unless the journal has it. A number that the step returns is journalled as its count. */
async function once(
  t: CompanyTransfer,
  step: JournalStep,
  work: () => Promise<number | void>,
): Promise<void> {
  if (!doneAt(t, step)) await record(t, step, { n: (await work()) ?? undefined });
}

async function handOver(t: CompanyTransfer): Promise<void> {
  const move = moveOf(t);
  await once(t, "archive", () => openArchive(t, doneAt(t, "owner") ?? new Date()));
  await callOffSending(move);
  await once(t, "carried", () => markCarriedRuns(move));
  await once(t, "links", () => changeLinks(move));
  await once(t, "removals", () => hideRemovalSenders(move));
  if (doneAt(t, "copies")) return;
  const counts = await copySelection(t);
  const set = { ...copyCountFields(counts), "carry.copyAttempts": 1 };
  await record(t, "copies", { n: counts.files + counts.documents, set });
}

export async function finish(locked: CompanyTransfer, cause: Cause = {}): Promise<CompanyTransfer> {
  if (!(await takeOwnership(locked))) {
    // Still the old agent's: only the lock was lost, and the next try may succeed.
    const isUnchanged = await belongsTo(locked, locked.fromAgentId);
    return returnToApproved(locked, isUnchanged ? null : [COMPANY_CHANGED], cause);
  }
  const t = (await record(locked, "owner")) ?? (await reread(locked));
  if (t.status !== "completing") return t;
  await handOver(t);
  const phoneDone = Boolean(doneAt(t, "phone")) || (await runPhoneHook(t, "phone"));

  const completedAt = new Date();
  const set = {
    completedAt,
    revertibleUntil: daysAfter(completedAt, DAYS.revert),
    phoneHookDue: !phoneDone,
  };
  const completed = await unlessChanged(
    changeStatus(t, "completed", "complete", { ...cause, set }),
  );
  if (!completed) return reread(t);
  await clearMarker(completed);
  return afterComplete(completed, cause.req);
}
