/** The card that tells an employee, once, that another payroll team now runs the company's payroll. */
import type { TransferNotice } from "@quorvex/contracts/api/mobile/employee";
import { type AnyId, isRecordId, isSameId } from "../../platform/database/recordId.ts";
import { CompanyTransfers } from "../../records/transfers/companyTransfers.ts";
import { officeName } from "./officeName.ts";

export const NOTICE_DAYS = 30;

/** Only the latest move counts: once it is among `seenIds` there is no notice. */
export async function employeeTransferNotice(
  companyId: AnyId,
  seenIds: readonly AnyId[] = [],
): Promise<TransferNotice | null> {
  if (!isRecordId(String(companyId))) return null;
  const since = new Date(Date.now() - NOTICE_DAYS * 86_400_000);
  const move = await CompanyTransfers.findOne({
    companyId,
    status: "completed",
    completedAt: { $gte: since },
  })
    .sort({ completedAt: -1 })
    .select("completedAt fromAgentId toAgentId")
    .lean();
  if (!move?.completedAt || seenIds.some((id) => isSameId(id, move._id))) return null;
  const [fromAgentName, toAgentName] = await Promise.all([
    officeName(move.fromAgentId),
    officeName(move.toAgentId),
  ]);
  return {
    id: String(move._id),
    completedAt: move.completedAt.toISOString(),
    fromAgentName,
    toAgentName,
  };
}
