/** When a completed move can still be undone. */
import type { RevertObstacle } from "@quorvex/contracts/companyTransferViews";
import type { Types } from "mongoose";
import { isOpenFor } from "../../core/transferLock/openTransfer.ts";
import { EpsSubmissions } from "../../records/hmrc/epsSubmissions.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import {
  type CompanyTransfer,
  CompanyTransfers,
} from "../../records/transfers/companyTransfers.ts";
import { belongsTo } from "../shared/companies.ts";
import { refusal } from "../shared/transferError.ts";

const SENT_STATUSES = ["submitting", "pending", "accepted", "rejected"] as const;

export function movedAtOf({ completedAt, createdAt }: CompanyTransfer): Date {
  return completedAt ?? createdAt;
}

/** True if an FPS or EPS of the company has gone to HMRC since then. */
export async function sentSince(company: Types.ObjectId | null, since: Date): Promise<boolean> {
  if (!company) return false;
  const sent = {
    company,
    $or: [
      { "hmrc.submittedAt": { $gt: since } },
      { createdAt: { $gt: since }, submissionStatus: { $in: [...SENT_STATUSES] } },
      // Nothing was with HMRC at the move. A carried run that is being sent now has no `submittedAt` yet.
      { submissionStatus: "submitting" as const },
    ],
  };
  const found = await Promise.all([PayrollBatches.exists(sent), EpsSubmissions.exists(sent)]);
  return found.some((record) => record !== null);
}

/** Why a completed move can't be reverted now, or null if it can. An administrator isn't bound by the agents' time limit. */
export async function revertObstacle(
  t: CompanyTransfer,
  { admin = false } = {},
): Promise<RevertObstacle | null> {
  const { companyId, revertibleUntil } = t;
  if (!companyId) return "MOVED_ON";
  if (!admin && (!revertibleUntil || revertibleUntil < new Date())) return "TIME_OVER";
  const movedAt = movedAtOf(t);
  if (await sentSince(companyId, movedAt)) return "SENT";
  if (await isOpenFor(companyId)) return "OPEN";
  const movedOn = await CompanyTransfers.exists({
    companyId,
    status: "completed",
    completedAt: { $gt: movedAt },
  });
  return movedOn || !(await belongsTo(t, t.toAgentId)) ? "MOVED_ON" : null;
}

export async function revertAllowed(t: CompanyTransfer, options = { admin: false }): Promise<void> {
  if (t.status !== "completed" || !t.companyId) throw refusal.state();
  const obstacle = await revertObstacle(t, options);
  if (obstacle) throw obstacle === "OPEN" ? refusal.open() : refusal.revertClosed();
}
