/**
 * What changes when a company changes hands, by a move or by its revert. Every step is idempotent. Writes to
 * employees and pay runs keep `updatedAt`: the archive tells the two agents' records apart by it.
 */
import type { Types } from "mongoose";
import { rememberNames } from "../../core/transferLock/knownNames.ts";
import { resolveForFormerOwners } from "../../core/notifications/notify.ts";
import { dropUserEverywhere } from "../../core/realtime/dropUser.ts";
import { CLOSING_LINKS, handOverLinks } from "../../documents/publicLinks/publicLinkService.ts";
import { pick } from "../../platform/database/pick.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import { EpsSubmissions } from "../../records/hmrc/epsSubmissions.ts";
import { PublicLinks } from "../../records/documents/publicLinks.ts";
import { EDITABLE, PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { liveMemberId } from "../shared/actors.ts";
import { live } from "../shared/notices.ts";

export interface HandOver {
  transferId: Types.ObjectId;
  companyId: Types.ObjectId;
  /** Who gives the company up, and who gets it. */
  fromAgentId: Types.ObjectId;
  toAgentId: Types.ObjectId;
}

export const KEEP_UPDATED_AT = { timestamps: false } as const;

export function moveOf({ _id, companyId, fromAgentId, toAgentId }: CompanyTransfer): HandOver {
  if (!companyId || !fromAgentId) throw new Error(`transfer ${_id.toHexString()} has no company`);
  return { transferId: _id, companyId, fromAgentId, toAgentId };
}

export function reversed(move: HandOver): HandOver {
  return { ...move, fromAgentId: move.toAgentId, toAgentId: move.fromAgentId };
}

/** Matches only under this transfer's lock. A member who has left since they were chosen is not assigned. */
export async function changeOwner(
  handOver: HandOver,
  memberId: Types.ObjectId | null,
): Promise<void> {
  const { transferId, companyId, fromAgentId, toAgentId } = handOver;
  await rememberNames(companyId, fromAgentId);
  await Companies.updateOne(
    {
      _id: companyId,
      agentId: fromAgentId,
      "transferState.id": transferId,
      "transferState.status": "completing",
    },
    { $set: { agentId: toAgentId, teamID: await liveMemberId(toAgentId, memberId) } },
  );
}

/** The agent that asked to send a pay run or an EPS has given the company up. */
export async function callOffSending({ companyId }: HandOver): Promise<void> {
  const waiting = {
    company: companyId,
    submissionStatus: "ready",
    "hmrc.sendRequest.at": { $ne: null },
  } as const;
  const ended = { $set: { "hmrc.sendRequest": null } };
  await PayrollBatches.updateMany(waiting, ended, KEEP_UPDATED_AT);
  await EpsSubmissions.updateMany(waiting, ended, KEEP_UPDATED_AT);
}

/**
 * An agent must review an unsent run, unless it made or reviewed the run before and nobody has changed it since.
 * Runs that already name the receiving agent were marked before a crash. Returns how many need a review.
 */
export async function markCarriedRuns(handOver: HandOver): Promise<number> {
  const { transferId, companyId, fromAgentId, toAgentId } = handOver;
  const runs = await pick(PayrollBatches, ["carriedOver", "updatedAt"]).find({
    company: companyId,
    submissionStatus: { $in: EDITABLE },
    "carriedOver.agentId": { $ne: toAgentId },
  });
  const at = new Date();
  const marks = runs.map(({ _id, carriedOver: last, updatedAt }) => {
    // Marks of earlier releases don't say who knew the run. At a reversal, it is the agent that gets it back.
    const isReversal = isSameId(last?.transferId, transferId);
    const knownBefore = isReversal ? [{ agentId: toAgentId, at: last?.at ?? at }] : [];
    const earlier = last?.knownTo ?? knownBefore;
    const others = earlier.filter(({ agentId }) => !isSameId(agentId, fromAgentId));
    const isKnownToLast = !last || last.reviewedAt;
    const knownTo = isKnownToLast ? [...others, { agentId: fromAgentId, at }] : earlier;
    const reviewedAt = knownTo.find(
      (known) => isSameId(known.agentId, toAgentId) && known.at >= updatedAt,
    )?.at;
    const carriedOver = { transferId, at, agentId: toAgentId, reviewedAt, knownTo };
    return { filter: { _id, "carriedOver.at": last?.at ?? null }, carriedOver };
  });
  if (marks.length > 0) {
    const updates = marks.map(({ filter, carriedOver }) => ({
      updateOne: { filter, update: { $set: { carriedOver } } },
    }));
    await PayrollBatches.bulkWrite(updates, KEEP_UPDATED_AT);
  }
  return marks.filter(({ carriedOver }) => !carriedOver.reviewedAt).length;
}

/** Payroll links go with the company. Links to the old agent's own files and documents close; returns how many. */
export async function changeLinks(handOver: HandOver): Promise<number> {
  const { companyId, fromAgentId: agentId } = handOver;
  await handOverLinks(handOver);
  const { modifiedCount } = await PublicLinks.updateMany(
    { companyId, agentId, kind: { $in: CLOSING_LINKS }, revokedAt: null },
    { $set: { revokedAt: new Date(), revokedReason: "company_transfer" } },
  );
  return modifiedCount;
}

/**
 * A request to remove an employee moves along for the new office to decide, but without the address of the old
 * office's member who sent it. Returns how many requests had one.
 */
export async function hideRemovalSenders({ companyId }: HandOver): Promise<number> {
  const { modifiedCount } = await Employees.updateMany(
    { companyId, "deletionRequest.requestedByEmail": { $exists: true } },
    { $unset: { "deletionRequest.requestedByEmail": 1 } },
    KEEP_UPDATED_AT,
  );
  return modifiedCount;
}

/** Clears the old agent's inbox of the company, and makes everybody's desktop reconnect for its new rooms. */
export async function refreshAccess(
  t: CompanyTransfer,
  memberIds: readonly (Types.ObjectId | null)[],
): Promise<void> {
  const { companyId, fromAgentId, toAgentId } = moveOf(t);
  await resolveForFormerOwners(companyId, t.status === "reverted" ? fromAgentId : toAgentId);
  const personIds = [fromAgentId, toAgentId, ...memberIds].filter((id) => id !== null);
  await live(t, personIds);
  await Promise.all(personIds.map((id) => dropUserEverywhere(id.toHexString())));
}
