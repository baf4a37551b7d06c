/** Records one party's approval, and starts the completion once all of them are in. */
import { approvalsComplete, WAITING } from "@quorvex/rules/transfers/transferRules";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { complete } from "../completion/complete.ts";
import { directorRequired } from "../shared/directors.ts";
import { safe } from "../shared/safe.ts";
import {
  amend,
  type Cause,
  type Change,
  move,
  reread,
  type TransferFields,
  updateWhere,
} from "../shared/state.ts";
import { unlessChanged } from "../shared/transferError.ts";

type Approvals = CompanyTransfer["approvals"];

export interface GivenApproval<Party extends keyof Approvals> extends Omit<Change, "where"> {
  party: Party;
  approval: Approvals[Party];
  /** The history event if other approvals are still missing. */
  event: string;
}

export function giveApproval<Party extends keyof Approvals>(
  t: CompanyTransfer,
  { party, approval, event, ...rest }: GivenApproval<Party>,
): Promise<CompanyTransfer> {
  const set = { ...rest.set, [`approvals.${party}`]: approval };
  const where = { [`approvals.${party}.state`]: "pending" };
  if (approvalsComplete({ ...t, approvals: { ...t.approvals, [party]: approval } })) {
    return move(t, "approve", { ...rest, set, where });
  }
  if (party === "toAgent") return move(t, "accept", { ...rest, set, where });
  // The new agent may accept at the same moment; both answers count.
  return amend(t, event, { ...rest, set, where: { ...where, status: { $in: [...WAITING] } } });
}

/** A claim stops waiting for a director who no longer exists. Null if in doubt. */
export async function liftGoneDirector({
  flow,
  companyId,
  approvals,
}: CompanyTransfer): Promise<TransferFields | null> {
  const { required, state } = approvals.director;
  if (flow !== "to_agent" || !companyId || !required || state !== "pending") return null;
  const stillThere = await safe("liftGoneDirector", () => directorRequired(companyId));
  if (stillThere !== false) return null;
  return { "approvals.director.required": false, "approvals.director.state": "not_required" };
}

/**
 * Two answers at the same moment may each have seen the other still pending, so each writer looks again after
 * its own write. Exactly one of them gets `done`.
 */
export async function settle(
  t: CompanyTransfer,
  cause: Cause,
): Promise<{ next: CompanyTransfer; done: boolean }> {
  if (!WAITING.includes(t.status)) return { next: t, done: false };
  const lift = await liftGoneDirector(t);
  if (lift) await updateWhere(t, { "approvals.director.state": "pending" }, { $set: lift });
  const current = lift ? await reread(t) : t;
  if (!approvalsComplete(current)) return { next: current, done: false };
  const approved = await unlessChanged(move(current, "approve", cause));
  return { next: approved ?? (await reread(t)), done: approved !== null };
}

/** Call it with the result of `giveApproval`, after that step's notices. */
export async function completeIfApproved(
  t: CompanyTransfer,
  cause: Cause,
): Promise<CompanyTransfer> {
  const { next, done } = t.status === "approved" ? { next: t, done: true } : await settle(t, cause);
  return done ? complete(next, cause) : next;
}
