/** Ends a transfer without a move: rejected, cancelled or expired. */
import type { TransferRole } from "@quorvex/contracts/companyTransfer";
import { isUnsentDraft, toSeesCompany } from "@quorvex/rules/transfers/transferRules";
import type { Request } from "express";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { type Actor, loadFor } from "../shared/actors.ts";
import { directorEnabled, tellDirectorOfEnd } from "../shared/directors.ts";
import { optionalReasonOf, reasonOf } from "../shared/input.ts";
import { audit, emailTo, live, tellAll } from "../shared/notices.ts";
import { type Cause, type Change, move } from "../shared/state.ts";
import { refusal } from "../shared/transferError.ts";
import { type View, viewOf } from "../views.ts";

/**
 * Each key is also the event given to `move`, so a new ending needs a matching transition there.
 * `outcome` goes into the email, `code` selects the notice and `action` the audit entry.
 */
const ENDINGS = {
  reject: {
    outcome: "rejected",
    code: "transferRejected",
    action: ACTIONS.COMPANY_TRANSFER_REJECTED,
  },
  cancel: {
    outcome: "cancelled",
    code: "transferCancelled",
    action: ACTIONS.COMPANY_TRANSFER_CANCELLED,
  },
  expire: { outcome: "expired", code: "transferExpired", action: ACTIONS.COMPANY_TRANSFER_EXPIRED },
} as const;

type Ending = keyof typeof ENDINGS;

/**
 * `close` takes out the two reasons and hands everything else, such as `where` and `actor`, on to
 * `move`.
 */
export interface Closing extends Change {
  /** What the agents are told. */
  reason?: string;
  /** Stored on the transfer; defaults to `reason`. */
  closedReason?: string;
}

/** Only the starter's side has heard of it: a draft that was never sent, or a claim that was never announced. */
function isUnknownToOthers(t: CompanyTransfer): boolean {
  // `claimMatchedAfter` fills in `checkedAt` just before it tells the current agent, so a null
  // value means that agent has heard nothing.
  return isUnsentDraft(t) || (t.flow === "to_agent" && !t.openItems.checkedAt);
}

/** Only the agents who have heard of the transfer. */
function sidesOf(t: CompanyTransfer) {
  if (!isUnknownToOthers(t)) return [t.fromAgentId, t.toAgentId];
  // For a claim that was never announced this leaves just the claimant, so closing it doesn't
  // reveal to the current agent that it existed.
  return [t.flow === "to_agent" ? t.toAgentId : t.fromAgentId];
}

/**
 * Runs after the closing is stored. The audit entry, notices, emails and live event all use the
 * same `agentIds`, so an agent left out of one is left out of all.
 */
async function closed(
  t: CompanyTransfer,
  ending: Ending,
  reason: string,
  { actor, req }: Cause,
): Promise<void> {
  const { outcome, code, action } = ENDINGS[ending];
  const agentIds = sidesOf(t);
  await audit(req, action, t, { agentIds, extra: reason ? { reason } : {} });
  await tellAll(agentIds, code, t);
  // Someone who cancels needs no email about it. Rejections and expiries are mailed to every side,
  // including the one that acted.
  const mailed = agentIds.filter((id) => ending !== "cancel" || !isSameId(id, req?.user?.userId));
  await Promise.all(
    mailed.map((id) => {
      // Worked out for each recipient, since it can be true only for the new agent: they claimed
      // by references and may not see the company, so their email has to be worded without
      // confirming a match.
      const isBlindClaim =
        t.lookup.method === "refs" && isSameId(id, t.toAgentId) && !toSeesCompany(t);
      return emailTo(id, "transfer-closed", { ref: t.ref, outcome, reason, isBlindClaim });
    }),
  );
  await live(t, agentIds);
  // Names the director only if a director caused the ending; otherwise `tellDirectorOfEnd` gets
  // null.
  const director = actor?.type === "director" ? actor.id : null;
  if (!isUnknownToOthers(t)) await tellDirectorOfEnd(t, director);
}

/** Closes the transfer and tells its sides. */
export async function close(
  open: CompanyTransfer,
  ending: Ending,
  { reason = "", closedReason = reason, ...change }: Closing,
): Promise<CompanyTransfer> {
  // `move` comes first, so if it throws, nobody is told of an ending that didn't happen. A `note`
  // in `change` replaces the default, while `closedReason` is set last and wins over one in
  // `change.set`.
  const t = await move(open, ending, {
    note: reason,
    ...change,
    set: { ...change.set, closedReason },
  });
  // Passes `reason`, not `closedReason`, so a stored reason that differs stays out of the emails
  // and the audit entry.
  await closed(t, ending, reason, change);
  return t;
}

/** Once the director has approved, the current agent can only raise a concern. */
function mayDecline({ flow, approvals }: CompanyTransfer, role: TransferRole): boolean {
  if (role === "to") return approvals.toAgent.state === "pending";
  // A director's approval holds the current agent back only while the director feature is enabled.
  const directorAgreed = directorEnabled() && approvals.director.state === "approved";
  return flow !== "from_agent" && approvals.fromAgent.state === "pending" && !directorAgreed;
}

export async function reject(
  actor: Actor,
  id: unknown,
  body: { reason?: unknown },
  req?: Request,
): Promise<View> {
  const { t, role } = await loadFor(actor, id);
  // A claimant cancels instead. `open` must not decide its refusal: it differs for an unmatched claim.
  if (t.flow === "to_agent" && role === "to") throw refusal.state();
  // An open transfer that this side may no longer decline gives a forbidden refusal; one that has
  // already ended gives a state refusal.
  if (!mayDecline(t, role)) throw t.open ? refusal.forbidden() : refusal.state();
  const reason = reasonOf(body.reason);
  const approval = role === "to" ? "approvals.toAgent" : "approvals.fromAgent";
  // The director may approve between the read and the write. Requiring the state that was read
  // makes the rejection fail in that case, instead of overriding an approval that `mayDecline`
  // never saw. For the new agent this is false, and spreading it adds no condition.
  const sameDirectorState = role === "from" && {
    "approvals.director.state": t.approvals.director.state,
  };
  const rejected = await close(t, "reject", {
    actor,
    req,
    reason,
    set: { [approval]: { state: "rejected", by: actor.id, at: new Date(), note: reason } },
    where: { [`${approval}.state`]: "pending", ...sameDirectorState },
  });
  return viewOf(rejected, role);
}

/**
 * No role equals null, so neither agent can cancel a transfer that a director started.
 */
const STARTED_BY = { from_agent: "from", to_agent: "to", director: null } as const;

export async function cancel(
  actor: Actor,
  id: unknown,
  body: { reason?: unknown },
  req?: Request,
): Promise<View> {
  const { t, role } = await loadFor(actor, id, { teamDraftOk: true });
  if (role !== STARTED_BY[t.flow]) throw refusal.forbidden();
  const reason = optionalReasonOf(body.reason);
  return viewOf(await close(t, "cancel", { actor, req, reason }), role);
}
