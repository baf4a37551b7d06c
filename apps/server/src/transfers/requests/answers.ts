/** The two agents' approvals: the new agent accepts, and the current agent approves. */
import type { AcceptTransferInput, CopySelection } from "@quorvex/contracts/api/companyTransfers";
import { openItem } from "@quorvex/rules/transfers/openItems";
import { WAITING } from "@quorvex/rules/transfers/transferRules";
import type { Request } from "express";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { complete } from "../completion/complete.ts";
import { pickSelection, selectionFields } from "../openWork/fileSelection.ts";
import { storageBlockers } from "../openWork/gatherOpenItems.ts";
import { type Actor, companyForFrom, liveMemberId, loadAs, loadFor } from "../shared/actors.ts";
import { noteOf } from "../shared/input.ts";
import { audit, liveToInformed, namesForNotice, tell } from "../shared/notices.ts";
import { assertNotExpired } from "../shared/state.ts";
import { refusal } from "../shared/transferError.ts";
import { type View, viewOf } from "../views.ts";
import { completeIfApproved, giveApproval } from "./approvals.ts";

/** The new agent's approval, given with an acceptance or with a claim. */
export async function acceptanceOf(
  { id }: Actor,
  { hmrcAuthorisedDeclared, teamId }: Untrusted<AcceptTransferInput>,
): Promise<CompanyTransfer["approvals"]["toAgent"]> {
  // Only the boolean `true` counts as a declaration; the string "true" or the number 1 is refused.
  if (hmrcAuthorisedDeclared !== true) throw refusal.declaration();
  const teamIdAtY = isRecordId(teamId) ? await liveMemberId(id, teamId) : null;
  // Undefined, null and an empty string all mean that no team member was chosen. Any other value
  // must resolve to a live member: "abc" isn't a record id, so `teamIdAtY` stays null and the
  // request is refused instead of the choice being silently lost.
  if ((teamId ?? "") !== "" && !teamIdAtY) throw refusal.team();
  return { state: "approved", by: id, at: new Date(), note: "", hmrcAuthorisedDeclared, teamIdAtY };
}

export async function accept(
  actor: Actor,
  id: unknown,
  body: Untrusted<AcceptTransferInput>,
  req?: Request,
): Promise<View> {
  const asked = await loadAs("to", actor, id);
  // Checked here for an early refusal. `giveApproval` puts the pending state into the condition of
  // its write as well, which covers an answer that arrives after this read.
  if (asked.status !== "requested" || asked.approvals.toAgent.state !== "pending")
    throw refusal.state();
  assertNotExpired(asked);
  const approval = await acceptanceOf(actor, body);

  // The approval is stored before anyone is told, and completion comes last, so the acceptance
  // notice goes out ahead of whatever completing the transfer does.
  const t = await giveApproval(asked, { party: "toAgent", approval, event: "accept", actor, req });
  const { companyName, toOffice } = await namesForNotice(t);
  await audit(req, ACTIONS.COMPANY_TRANSFER_ACCEPTED, t, { companyName });
  await tell(t.fromAgentId, "transferAccepted", t, { officeName: toOffice });
  await liveToInformed(t);
  return viewOf(await completeIfApproved(t, { actor, req }), "to");
}

/** True while a claim or a director's request waits for the current agent's answer. */
export function awaitsFromAgent({ flow, status, approvals }: CompanyTransfer): boolean {
  // In the `from_agent` flow the current agent started the transfer, so there is no request for
  // them to answer.
  return (
    flow !== "from_agent" && WAITING.includes(status) && approvals.fromAgent.state === "pending"
  );
}

export async function approve(
  actor: Actor,
  id: unknown,
  body: Untrusted<CopySelection & { note: string }>,
  req?: Request,
): Promise<View> {
  const asked = await loadAs("from", actor, id);
  // `checkedAt` is still null until `claimMatchedAfter` has stored the open work of a claim. Until
  // then the current agent hasn't been asked, so an approval is refused.
  if (!awaitsFromAgent(asked) || !asked.openItems.checkedAt) throw refusal.state();
  assertNotExpired(asked);
  // Ids from the body are matched against the company's own lists, so only its files and documents
  // can end up in the selection. A body without any copy field gives an empty selection.
  const selection = await pickSelection(await companyForFrom(actor, String(asked.companyId)), body);
  // Only the files count towards storage; the selected documents are ignored here. The check runs
  // before anything is written, so a refusal leaves the approval pending and the agent can choose
  // fewer files.
  const tooLarge = await storageBlockers({ toAgentId: asked.toAgentId, ...selection });
  if (tooLarge.length > 0) throw refusal.blocked([openItem("TARGET_STORAGE")]);

  const note = noteOf(body.note);
  // The selection travels in `set`, so it is stored in the same write as the approval. Completion
  // may start straight afterwards and must not find an approval without its selection.
  const t = await giveApproval(asked, {
    party: "fromAgent",
    approval: { state: "approved", by: actor.id, at: new Date(), note },
    // A late answer takes the transfer out of the administrators' queue.
    set: { ...selectionFields(selection), adminQueue: false },
    event: "approve",
    note,
    actor,
    req,
  });
  const { companyName, fromOffice } = await namesForNotice(t);
  await audit(req, ACTIONS.COMPANY_TRANSFER_APPROVED, t, { companyName });
  await tell(t.toAgentId, "transferAccepted", t, { officeName: fromOffice });
  await liveToInformed(t);
  // `t` may already be approved by the write above, or may still wait for another party.
  // `completeIfApproved` handles both, and the view shows the transfer as it stands afterwards.
  return viewOf(await completeIfApproved(t, { actor, req }), "from");
}

/** Either owner may try again to complete an approved transfer, without waiting for the sweep. */
export async function retryComplete(actor: Actor, id: unknown, req?: Request): Promise<View> {
  const { t: approved, role } = await loadFor(actor, id);
  if (approved.status !== "approved") throw refusal.state();
  // `complete` can return a transfer that is still approved. If it lists blockers, the caller gets
  // them as a refusal; if it lists none, the unchanged transfer is returned as a normal view.
  const t = await complete(approved, { actor, req });
  const { blockers } = t.openItems;
  if (t.status === "approved" && blockers.length > 0) throw refusal.blocked(blockers);
  return viewOf(t, role);
}
