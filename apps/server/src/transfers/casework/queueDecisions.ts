/** Decides the transfers that wait in the administrators' queue. */
import {
  DAYS,
  daysAfter,
  hasToAnswer,
  reminderStage,
  WAITING,
} from "@quorvex/rules/transfers/transferRules";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { isDuplicateKey } from "../../platform/database/connection.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { complete } from "../completion/complete.ts";
import { awaitsFromAgent } from "../requests/answers.ts";
import { completeIfApproved, giveApproval } from "../requests/approvals.ts";
import { claimMatchedAfter } from "../requests/claim.ts";
import { assertNoneOpen, companyFields, freshLife } from "../requests/newTransfer.ts";
import { assertTransferable, readCompany, syncMarker, takeMarker } from "../shared/companies.ts";
import { askDirector, directorApproval, directorRequired } from "../shared/directors.ts";
import { audit, liveToInformed, remindAnew } from "../shared/notices.ts";
import { safe } from "../shared/safe.ts";
import { changeStatus, reread } from "../shared/state.ts";
import { refusal } from "../shared/transferError.ts";
import { closeAsAdmin, type Decision } from "./adminCase.ts";
import { candidateIdsOf } from "./adminViews.ts";

/** Picks the company of a claim that matched several. */
export async function adminAssignMatch(
  claimed: CompanyTransfer,
  decision: Decision,
  { companyId }: { companyId?: unknown },
): Promise<CompanyTransfer> {
  if (claimed.status !== "unmatched" || claimed.adminReason !== "multi_match")
    throw refusal.state();
  const chosenId = (await candidateIdsOf(claimed)).find((id) => id.toHexString() === companyId);
  if (!chosenId) throw refusal.input("companyId");
  const company = await readCompany(chosenId);
  assertTransferable(company);
  if (isSameId(company.agentId, claimed.toAgentId)) throw refusal.notTransferable("OWNER");
  await assertNoneOpen(company);
  if (company.transferState) throw refusal.open();

  const set = {
    ...companyFields(company),
    ...freshLife(),
    adminQueue: false,
    adminReason: null,
    "approvals.director": directorApproval(await directorRequired(company._id)),
  };
  const t = await changeStatus(claimed, "requested", "assign_match", { ...decision, set }).catch(
    (error: unknown) => {
      throw isDuplicateKey(error) ? refusal.open() : error;
    },
  );
  // If a revert has taken the marker meanwhile, the reconciler sets it once it is free.
  await takeMarker(t, t.status);
  await safe("assignMatch", () => claimMatchedAfter(t));
  return reread(t);
}

/** After a review, tells everybody who still has to answer that the transfer goes on, and until when. */
async function announceResumed(t: CompanyTransfer): Promise<void> {
  const { createdAt, deadlines } = t;
  const now = new Date();
  // The stage that is due today, so that the sweep doesn't send it again, or else the first one.
  const stage = reminderStage(createdAt, deadlines.expiresAt ?? now, now) ?? "d1";
  for (const [role, agentId] of [
    ["from", t.fromAgentId],
    ["to", t.toAgentId],
  ] as const) {
    if (agentId && hasToAnswer(t, role)) await remindAnew(agentId, t, stage);
  }
  await askDirector(t);
}

/** Answers for a current agent who stayed silent after the director's approval. */
export async function adminDecide(
  asked: CompanyTransfer,
  decision: Decision,
  body: { decision?: unknown },
): Promise<CompanyTransfer> {
  const isQueued = asked.adminQueue && asked.adminReason === "from_agent_silent";
  if (!isQueued || !awaitsFromAgent(asked) || asked.approvals.director.state !== "approved")
    throw refusal.state();
  const signed = { by: decision.actor.id, at: new Date(), note: "" };
  if (body.decision === "reject") {
    return closeAsAdmin(asked, "reject", decision, {
      "approvals.fromAgent": { state: "rejected", ...signed },
    });
  }
  if (body.decision !== "approve") throw refusal.input("decision");
  // The request may have outlived its date in the queue. Then the next sweep would end it.
  const { expiresAt } = asked.deadlines;
  const earliestEnd = daysAfter(new Date(), DAYS.fromAgentSilent);
  const isShort = expiresAt !== null && expiresAt < earliestEnd;
  const t = await giveApproval(asked, {
    ...decision,
    party: "fromAgent",
    approval: { state: "admin", ...signed },
    set: { adminQueue: false, ...(isShort && { "deadlines.expiresAt": earliestEnd }) },
    event: "admin_approve",
  });
  await audit(undefined, ACTIONS.COMPANY_TRANSFER_APPROVED, t, { extra: { byAdmin: true } });
  await liveToInformed(t);
  await announceResumed(t);
  return completeIfApproved(t, decision);
}

export async function adminResolveDispute(
  disputed: CompanyTransfer,
  decision: Decision,
  { outcome }: { outcome?: unknown },
): Promise<CompanyTransfer> {
  if (disputed.status !== "disputed") throw refusal.state();
  if (outcome !== "close" && outcome !== "continue") throw refusal.input("outcome");
  const resolved = {
    "dispute.resolvedBy": decision.actor.id,
    "dispute.resolvedAt": new Date(),
    "dispute.outcome": outcome,
  };
  if (outcome === "close") return closeAsAdmin(disputed, "reject", decision, resolved);

  const { fromStatus, byType } = disputed.dispute;
  if (!fromStatus || ![...WAITING, "approved"].includes(fromStatus)) throw refusal.state();
  const { expiresAt } = disputed.deadlines;
  const earliestEnd = daysAfter(new Date(), DAYS.fromAgentSilent);
  // The agents have been told to answer by `expiresAt`, so a review never brings it forward.
  const deadline = expiresAt && expiresAt > earliestEnd ? expiresAt : earliestEnd;
  const cleared =
    byType === "director"
      ? { "dispute.clearedDirector": true }
      : { "dispute.clearedFrom": true, "deadlines.fromAgentAdminAt": earliestEnd };
  const set = {
    ...resolved,
    ...cleared,
    adminQueue: false,
    adminReason: null,
    "deadlines.expiresAt": deadline,
  };
  const t = await changeStatus(disputed, fromStatus, "dispute_continue", { ...decision, set });
  await syncMarker(t);
  await liveToInformed(t);
  await announceResumed(t);
  return complete(t, decision);
}
