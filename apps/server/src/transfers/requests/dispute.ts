/** A concern stops a request until an administrator has decided. */
import type { Request } from "express";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { type Actor, loadAs } from "../shared/actors.ts";
import { syncMarker } from "../shared/companies.ts";
import { directorEnabled } from "../shared/directors.ts";
import { reasonOf } from "../shared/input.ts";
import { announceReview, audit } from "../shared/notices.ts";
import { type Cause, changeStatus } from "../shared/state.ts";
import { refusal } from "../shared/transferError.ts";
import { type View, viewOf } from "../views.ts";
import { awaitsFromAgent } from "./answers.ts";

/**
 * For each side that can object: the reason stored for the administrators, the event for the
 * history, and the approval that must still be open. The literal types let byType and the event be
 * checked by the compiler.
 */
const CONCERNS = {
  from: { adminReason: "dispute", event: "dispute", party: "fromAgent" },
  director: {
    adminReason: "young_owner_reject",
    event: "director_reject_young",
    party: "director",
  },
} as const;

export async function raiseConcern(
  asked: CompanyTransfer,
  byType: keyof typeof CONCERNS,
  reason: string,
  cause: Cause,
): Promise<CompanyTransfer> {
  const { adminReason, event, party } = CONCERNS[byType];
  // The old entry is spread first so that clearedFrom survives, which dispute reads to allow just
  // one objection. The fields of an earlier decision are emptied, and fromStatus keeps the status
  // that the request had before it stopped.
  const concern: CompanyTransfer["dispute"] = {
    ...asked.dispute,
    by: cause.actor?.id ?? null,
    byType,
    at: new Date(),
    reason,
    fromStatus: asked.status,
    resolvedBy: null,
    resolvedAt: null,
    outcome: null,
  };
  // The record in asked may be out of date by now, so the write has its own condition. For "from"
  // it is that "approvals.fromAgent.state" is still "pending".
  const t = await changeStatus(asked, "disputed", event, {
    ...cause,
    note: reason,
    set: { adminQueue: true, adminReason, dispute: concern },
    where: { [`approvals.${party}.state`]: "pending" },
  });
  // Uses the record returned by the change, since asked still has the old status.
  await syncMarker(t);
  await announceReview(t, adminReason);
  return t;
}

/** The current agent's only objection after the director has approved. It can be raised once. */
export async function dispute(
  actor: Actor,
  id: unknown,
  body: { reason?: unknown },
  req?: Request,
): Promise<View> {
  const asked = await loadAs("from", actor, id);
  const directorAgreed = directorEnabled() && asked.approvals.director.state === "approved";
  // Refused with the same error in three cases: the director hasn't approved or directors are
  // switched off, an earlier concern was cleared, or the request isn't waiting for this agent.
  if (!directorAgreed || asked.dispute.clearedFrom || !awaitsFromAgent(asked))
    throw refusal.state();
  // The reason is read before raiseConcern starts, so an unusable one is refused with nothing
  // changed.
  const t = await raiseConcern(asked, "from", reasonOf(body.reason), { actor, req });
  await audit(req, ACTIONS.COMPANY_TRANSFER_DISPUTED, t);
  return viewOf(t, "from");
}
