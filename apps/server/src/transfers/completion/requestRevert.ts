/** A move is reverted when both agents have asked for it. A request can't be withdrawn. */
import type { TransferRole } from "@quorvex/contracts/companyTransfer";
import type { Request } from "express";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { type Actor, loadFor } from "../shared/actors.ts";
import { reasonOf } from "../shared/input.ts";
import { audit, liveToInformed, tell } from "../shared/notices.ts";
import { amend, type Cause, reread } from "../shared/state.ts";
import { refusal, unlessChanged } from "../shared/transferError.ts";
import { type View, viewOf } from "../views.ts";
import { applyRevert } from "./applyRevert.ts";
import { revertAllowed } from "./revertRules.ts";

/** Records the first request. If the other side was faster, returns the transfer with that side's request. */
async function askFirst(
  completed: CompanyTransfer,
  role: TransferRole,
  reason: string,
  cause: Cause,
): Promise<CompanyTransfer> {
  const revertRequest = { by: cause.actor?.id ?? null, byType: role, at: new Date(), reason };
  // The `where` on a null `byType` lets one side's request through when both ask at once, so a
  // later request can't overwrite the first one's side, time or reason.
  const change = {
    ...cause,
    note: reason,
    set: { revertRequest },
    where: { "revertRequest.byType": null },
  };
  const t = await unlessChanged(amend(completed, "revert_request", change));
  // The call that lost the race leaves here, before the audit entry and the notices, which go with
  // the stored request.
  if (!t) return reread(completed);
  await audit(cause.req, ACTIONS.COMPANY_TRANSFER_REVERT_REQUESTED, t, { extra: { reason } });
  const otherSide = role === "from" ? t.toAgentId : t.fromAgentId;
  await tell(otherSide, "transferRevertRequested", t, { officeName: "" }, "warning");
  await liveToInformed(t);
  return t;
}

/**
 * The first side's call stores a request and returns `revertPending: true`; the other side's call
 * applies the revert.
 */
export async function requestRevert(
  actor: Actor,
  id: unknown,
  body: { reason?: unknown },
  req?: Request,
): Promise<{ transfer: View; revertPending: boolean }> {
  const { t, role } = await loadFor(actor, id);
  if (t.status !== "completed") throw refusal.state();
  const reason = reasonOf(body.reason);
  await revertAllowed(t);
  const asked = t.revertRequest.byType ? t : await askFirst(t, role, reason, { actor, req });
  // Checked again because `askFirst` may have reread a transfer that changed after it was loaded.
  if (asked.status !== "completed") throw refusal.state();
  // If "from" asked first, a repeat by "from" stays pending and sends nothing new. A call by "to"
  // finds "from" here, also after losing the race in `askFirst`, and goes on to `applyRevert`.
  const revertPending = asked.revertRequest.byType === role;
  const result = revertPending ? asked : await applyRevert(asked, { actor, req, reason });
  return { transfer: await viewOf(result, role), revertPending };
}
