/** When a completed move can still be undone. */
import type { Types } from "mongoose";
import { isOpenFor } from "../../core/transferLock/openTransfer.ts";
import { EpsSubmissions } from "../../records/hmrc/epsSubmissions.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import {
  type CompanyTransfer,
  CompanyTransfers,
} from "../../records/transfers/companyTransfers.ts";
import { belongsTo } from "../shared/companies.ts";
import { refusal, type TransferError } from "../shared/transferError.ts";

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

async function revertRefusal(t: CompanyTransfer, admin: boolean): Promise<TransferError | null> {
  const { companyId, revertibleUntil } = t;
  if (t.status !== "completed" || !companyId) return refusal.state();
  if (!admin && (!revertibleUntil || revertibleUntil < new Date())) return refusal.revertClosed();
  const movedAt = movedAtOf(t);
  if (await sentSince(companyId, movedAt)) return refusal.revertClosed();
  if (await isOpenFor(companyId)) return refusal.open();
  const movedOn = await CompanyTransfers.exists({
    companyId,
    status: "completed",
    completedAt: { $gt: movedAt },
  });
  return movedOn || !(await belongsTo(t, t.toAgentId)) ? refusal.revertClosed() : null;
}

/** An administrator isn't bound by the agents' time limit. */
export async function revertAllowed(t: CompanyTransfer, { admin = false } = {}): Promise<void> {
  const refused = await revertRefusal(t, admin);
  if (refused) throw refused;
}

export async function canRevert(t: CompanyTransfer): Promise<boolean> {
  return t.status === "completed" && !t.revertApplyingAt && !(await revertRefusal(t, false));
}
