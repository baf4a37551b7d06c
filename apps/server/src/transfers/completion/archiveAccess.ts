/** Opens and ends the previous agent's archive. Idempotent. */
import { archiveUntil } from "@quorvex/rules/transfers/transferRules";
import { retryDuplicate } from "../../platform/database/connection.ts";
import { CompanyArchiveAccess } from "../../records/transfers/companyArchiveAccess.ts";
import {
  type CompanyTransfer,
  CompanyTransfers,
} from "../../records/transfers/companyTransfers.ts";
import { snapshotOf } from "../archive/snapshot.ts";
import { readCompany } from "../shared/companies.ts";
import { type HandOver, moveOf, reversed } from "./handOver.ts";

/** The agent that gets the company has no use for its earlier archives; the one that loses it has again. */
async function swapPauses({ companyId, fromAgentId, toAgentId }: HandOver): Promise<void> {
  const notEnded = { companyId, revokedAt: null };
  await CompanyArchiveAccess.updateMany(
    { ...notEnded, agentId: toAgentId, pausedAt: null },
    { $set: { pausedAt: new Date() } },
  );
  await CompanyArchiveAccess.updateMany(
    { ...notEnded, agentId: fromAgentId },
    { $set: { pausedAt: null } },
  );
}

/** When an earlier move brought the company to this agent; null if the agent had it from its start. */
async function heldSince({ companyId, fromAgentId }: HandOver): Promise<Date | null> {
  const arrival = await CompanyTransfers.findOne({
    companyId,
    toAgentId: fromAgentId,
    status: "completed",
  })
    .sort({ completedAt: -1 })
    .select("completedAt")
    .lean();
  return arrival?.completedAt ?? null;
}

export async function openArchive(t: CompanyTransfer, movedAt: Date): Promise<void> {
  const move = moveOf(t);
  const { transferId, companyId, fromAgentId } = move;
  const [company, from] = await Promise.all([readCompany(companyId), heldSince(move)]);
  const access = {
    companyId,
    agentId: fromAgentId,
    from,
    upTo: movedAt,
    until: t.options.archiveUntil ?? archiveUntil(movedAt),
    ...(company && { snapshot: snapshotOf(company) }),
  };
  await retryDuplicate(() =>
    CompanyArchiveAccess.updateOne({ transferId }, { $setOnInsert: access }, { upsert: true }),
  );
  await swapPauses(move);
}

/** For a revert: the move no longer happened, so neither does its archive exist. */
export async function endArchive(move: HandOver): Promise<void> {
  await CompanyArchiveAccess.updateOne(
    { transferId: move.transferId, revokedAt: null },
    { $set: { revokedAt: new Date(), revokedByType: "system" } },
  );
  await swapPauses(reversed(move));
}
