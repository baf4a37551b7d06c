/** Undoes a completed move. Every step is idempotent, because a crash may stop it anywhere. */
import { ACTIONS } from "../../core/audit/auditLog.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { belongsTo, clearMarker, markedBy, readCompany, takeMarker } from "../shared/companies.ts";
import { audit, informedAgents, tellAll } from "../shared/notices.ts";
import { type Cause, changeStatus, updateWhere } from "../shared/state.ts";
import { refusal } from "../shared/transferError.ts";
import { endArchive } from "./archiveAccess.ts";
import { removeCopies } from "./copies.ts";
import {
  callOffSending,
  changeLinks,
  changeOwner,
  hideRemovalSenders,
  markCarriedRuns,
  moveOf,
  refreshAccess,
  reversed,
} from "./handOver.ts";
import { runPhoneHook } from "./phoneHook.ts";
import { revertAllowed } from "./revertRules.ts";

export interface RevertOptions extends Cause {
  /** Shown to both agents. */
  reason?: string;
  /** Takes over a revert that has stopped. */
  claimed?: boolean;
}

/** The name under which agents see an administrator's decision. They never see the administrator's words. */
export const PLATFORM_NAME = "Quorvex";

async function hold(
  t: CompanyTransfer,
  { actor, claimed }: RevertOptions,
): Promise<CompanyTransfer> {
  // A takeover spreads `false`, which adds nothing, so `revertBy` keeps naming whoever started the
  // revert. `lockAndCheck` and the reason in `applyRevert` depend on it.
  const starter = !claimed && { revertBy: actor?.type === "admin" ? "admin" : "agents" };
  // A fresh revert needs `revertApplyingAt` to be null; a takeover needs exactly the time it has
  // read. If two takeovers both read 10:00, the first replaces it with the current time, and the
  // second no longer matches and is refused.
  const held = await updateWhere(
    t,
    { status: "completed", revertApplyingAt: claimed ? t.revertApplyingAt : null },
    { $set: { revertApplyingAt: new Date(), ...starter }, $inc: { revertAttempts: 1 } },
  );
  if (!held) throw refusal.state();
  return held;
}

/** Locks the company and checks the conditions again. A refusal lifts both the lock and the hold. */
async function lockAndCheck(t: CompanyTransfer): Promise<void> {
  // An earlier attempt had already changed the owner under this transfer's marker. The conditions
  // for starting a revert no longer apply then, and the remaining steps just have to be finished.
  const isBackAlready = await Companies.exists({ ...markedBy(t), agentId: t.fromAgentId });
  if (isBackAlready) return;
  try {
    const isLocked = await takeMarker(t, "completing");
    await revertAllowed(t, { admin: t.revertBy === "admin" });
    // Raised after the rules, so that if both fail, the caller gets the refusal of `revertAllowed`
    // and not the general one.
    if (!isLocked) throw refusal.open();
  } catch (error) {
    await clearMarker(t);
    // Back to null, or a later fresh revert could never get past `hold`.
    await updateWhere(t, {}, { $set: { revertApplyingAt: null } });
    throw error;
  }
}

async function handBack(t: CompanyTransfer): Promise<void> {
  const move = moveOf(t);
  const back = reversed(move);
  await changeOwner(back, t.before.teamID);
  // The other steps depend on the old agent owning the company, so ownership is confirmed first.
  // This error leaves the hold in place, and the revert can then be taken up again only with
  // `claimed`.
  if (!(await belongsTo(t, t.fromAgentId)))
    throw new Error(`the company of ${t.ref} did not go back`);
  // Takes the original move, because `endArchive` reverses it itself to swap the pauses. The steps
  // around it take `back`.
  await endArchive(move);
  await callOffSending(back);
  await markCarriedRuns(back);
  await changeLinks(back);
  await hideRemovalSenders(back);
  await removeCopies(t);
}

export async function applyRevert(
  completed: CompanyTransfer,
  options: RevertOptions,
): Promise<CompanyTransfer> {
  const held = await hold(completed, options);
  await lockAndCheck(held);
  // Must be read before `handBack`, which puts the earlier `teamID` back. It is needed at the end
  // to refresh the access of the member who loses the company.
  const lastMemberId = (await readCompany(held.companyId))?.teamID ?? null;
  await handBack(held);
  // An unfinished phone step doesn't stop the revert; it is recorded below as `phoneHookDue`.
  const phoneDone = await runPhoneHook(held, "revertPhone");

  const { actor, req } = options;
  const reason =
    options.reason ?? (held.revertBy === "admin" ? PLATFORM_NAME : held.revertRequest.reason);
  const set = { revertedAt: new Date(), revertApplyingAt: null, phoneHookDue: !phoneDone };
  // The status changes only after the work is done. A crash before this leaves the transfer
  // completed with its hold set, which is what a takeover looks for.
  const t = await changeStatus(held, "reverted", "revert", { actor, req, note: reason, set });
  await clearMarker(t);
  await tellAll(informedAgents(t), "transferReverted", t);
  await audit(req, ACTIONS.COMPANY_TRANSFER_REVERTED, t, { extra: { reason } });
  await refreshAccess(t, [t.before.teamID, lastMemberId]);
  return t;
}
