/** What administrators can do to a transfer outside their queue, and to an agent who misuses claims. */
import {
  EVIDENCE_MAX,
  MAX_BAN_DAYS,
  MAX_EXTENSION_DAYS,
} from "@quorvex/contracts/api/transferCasework";
import { DAYS, daysAfter, WAITING } from "@quorvex/rules/transfers/transferRules";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { isoOrNull } from "../../platform/isoTime.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { Users } from "../../records/accounts/users.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { applyRevert, PLATFORM_NAME } from "../completion/applyRevert.ts";
import { complete } from "../completion/complete.ts";
import { resumeCompletion, transfersWhere } from "../completion/reconcile.ts";
import { revertAllowed } from "../completion/revertRules.ts";
import { openWorkOf } from "../openWork/gatherOpenItems.ts";
import { noteOf } from "../shared/input.ts";
import { audit, liveToInformed } from "../shared/notices.ts";
import { countEach } from "../shared/safe.ts";
import { amend, move, reread } from "../shared/state.ts";
import { refusal } from "../shared/transferError.ts";
import { closeAsAdmin, daysOf, type Decision } from "./adminCase.ts";
import { isCompletionStuck, isRevertStuck } from "./adminViews.ts";

export function adminCancel(t: CompanyTransfer, decision: Decision): Promise<CompanyTransfer> {
  // `adminBanAgent` also comes through here, once for each claim that it ends.
  return closeAsAdmin(t, "cancel", decision);
}

export async function adminExtend(
  t: CompanyTransfer,
  { actor, note }: Decision,
  body: { days?: unknown },
): Promise<CompanyTransfer> {
  const days = daysOf(body.days, 1, MAX_EXTENSION_DAYS);
  // An unmatched claim can be extended even if it isn't flagged as open. A transfer that is
  // completing can't, although it may still count as open.
  if ((!t.open && t.status !== "unmatched") || t.status === "completing") throw refusal.state();
  const now = new Date();
  const end = t.deadlines.expiresAt ?? now;
  // Counts from the later of now and the current end. With 7 days, a transfer that ends in 3 days
  // gets 10 days from now, and one that ended 3 days ago gets 7 days from now, not 4.
  const expiresAt = daysAfter(end > now ? end : now, days);
  // The limit runs from the creation date, so repeated extensions can't add up past it. A date
  // beyond it is refused, not shortened; one exactly on it passes.
  if (expiresAt > daysAfter(t.createdAt, DAYS.longestLife)) throw refusal.input("days");
  const extended = await amend(t, "extend", {
    actor,
    note: `${days}d: ${note}`,
    set: { "deadlines.expiresAt": expiresAt },
  });
  await liveToInformed(extended);
  return extended;
}

/** Repeats a blocked or stuck completion, or a stuck revert. */
export async function adminRetry(
  stopped: CompanyTransfer,
  { actor }: Decision,
): Promise<CompanyTransfer> {
  if (stopped.status !== "approved" && !isCompletionStuck(stopped) && !isRevertStuck(stopped))
    throw refusal.state();
  const t = await amend(stopped, "admin_retry", { actor });
  if (t.status === "approved") return complete(t, { actor });
  // The transfer is already completed, so what is left to repeat is its revert. `claimed` makes
  // `hold` take over the existing hold, where a fresh revert would expect none, and keeps the
  // record of who started it.
  if (t.status === "completed") return applyRevert(t, { actor, claimed: true });
  await resumeCompletion(t);
  // The result of `resumeCompletion` isn't used, so the transfer is read again to return its
  // current state.
  return reread(t);
}

/** For a move that the client asked for in writing while nobody answered. The new agent's consent is never forced. */
export async function adminForceComplete(
  asked: CompanyTransfer,
  { actor, note }: Decision,
  body: { evidenceNote?: unknown },
): Promise<CompanyTransfer> {
  const evidence = noteOf(body.evidenceNote, EVIDENCE_MAX);
  // The evidence is compulsory because it is stored with the approval below, next to the
  // administrator's note.
  if (!evidence) throw refusal.input("evidenceNote");
  const { toAgent, director } = asked.approvals;
  if (!WAITING.includes(asked.status) || toAgent.state !== "approved") throw refusal.state();
  // The current agent's statement that the year end is handed over doesn't count here.
  const { blockers } = await openWorkOf(asked, false);
  // Checked before anything is written, so a blocked transfer keeps its approvals and its status
  // as they were.
  if (blockers.length > 0) throw refusal.blocked(blockers);

  // Shared by the approval and the attestation, so both carry the same administrator and the same
  // moment.
  const signed = { by: actor.id, at: new Date() };
  // The dotted keys change single fields and leave the rest of `approvals` alone. If no director
  // is required, the spread of `false` adds nothing and the director's state stays as it is.
  const set = {
    "approvals.fromAgent": { state: "admin", ...signed, note: `${note} | ${evidence}` },
    ...(director.required && { "approvals.director.state": "approved" }),
    attestation: { clientInstruction: true, ...signed },
    adminQueue: false,
  };
  const t = await move(asked, "approve", { actor, set, note: `force: ${note}` });
  await audit(undefined, ACTIONS.COMPANY_TRANSFER_APPROVED, t, { extra: { byAdmin: true } });
  return complete(t, { actor });
}

export async function adminRevert(
  t: CompanyTransfer,
  { actor }: Decision,
): Promise<CompanyTransfer> {
  // Refuses early, before `applyRevert` takes its hold. `lockAndCheck` repeats the check once the
  // company is locked, since things may change in between.
  await revertAllowed(t, { admin: true });
  // The reason is shown to both agents, so it is the platform's name and not the administrator's
  // note.
  return applyRevert(t, { actor, reason: PLATFORM_NAME });
}

/** A ban cancels the agent's waiting claims. 0 days lifts it. */
export async function adminBanAgent(agentId: string, decision: Decision, body: { days?: unknown }) {
  // The minimum is 0 here, unlike in `adminExtend`, because 0 lifts the ban: it leads to null
  // below, which clears the stored date.
  const days = daysOf(body.days, 0, MAX_BAN_DAYS);
  const banUntil = days > 0 ? daysAfter(new Date(), days) : null;
  const ban = { $set: { transferClaimBanUntil: banUntil } };
  // The id is checked first, because Mongoose would throw a cast error on a malformed one. This
  // way it ends as not found, like an unknown id or a user who isn't an agent.
  const result =
    isRecordId(agentId) && (await Users.updateOne({ _id: agentId, type: "agent" }, ban));
  // Looks at matches and not at modifications, so lifting a ban that isn't there still succeeds.
  if (!result || result.matchedCount === 0) throw refusal.notFound();
  if (banUntil) {
    // Read only after the ban is stored. A claim that is already completing is left out, so that
    // its move isn't cancelled halfway; `unmatched` is named separately because such a claim
    // needn't be open.
    const claims = await transfersWhere({
      toAgentId: agentId,
      flow: "to_agent",
      $or: [{ open: true, status: { $ne: "completing" } }, { status: "unmatched" }],
    });
    // Each cancellation carries the actor and the note of the ban.
    await countEach("ban", claims, async (t) => Boolean(await adminCancel(t, decision)));
  }
  await auditLog({
    action: ACTIONS.COMPANY_TRANSFER_CLAIM_BAN,
    category: "Company",
    actorIdOverride: agentId,
    entity: { type: "User", id: agentId },
    meta: { byAdmin: true, until: isoOrNull(banUntil) },
  });
  return { agentId, banUntil, by: decision.actor.id };
}
