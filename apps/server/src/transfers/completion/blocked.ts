/** An approved transfer that can't complete yet. */
import type { OpenItem } from "@quorvex/contracts/companyTransfer";
import { isSameWork } from "@quorvex/rules/transfers/openItems";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { markedBy } from "../shared/companies.ts";
import { audit, emailTo, liveToInformed, tell } from "../shared/notices.ts";
import { safe } from "../shared/safe.ts";
import { amend, type Cause, reread, updateWhere } from "../shared/state.ts";

export function blockerFields(blockers: OpenItem[]) {
  return { "openItems.blockers": blockers, "openItems.checkedAt": new Date() };
}

/** Tells the current agent what blocks the move, but only when the list has changed. */
export async function noteBlocked(
  t: CompanyTransfer,
  before: readonly OpenItem[],
  blockers: readonly OpenItem[],
  cause: Cause = {},
): Promise<void> {
  if (isSameWork(before, blockers)) return;
  const codes = blockers.map(({ code }) => code);
  const { fromAgentId, ref } = t;
  await safe("blocked", () => amend(t, "blocked", { ...cause, note: codes.join(",") }));
  await audit(cause.req, ACTIONS.COMPANY_TRANSFER_BLOCKED, t, {
    agentIds: [fromAgentId],
    extra: { blockers: codes },
  });
  await tell(fromAgentId, "transferBlocked", t, { blockerCodes: codes }, "critical");
  await emailTo(fromAgentId, "transfer-blocked", { ref, items: codes });
  await liveToInformed(t);
}

/** Lifts the write lock of a company that hasn't moved. From then on the ownership write can't match. */
export async function unlockCompany(t: CompanyTransfer): Promise<void> {
  await Companies.updateOne(
    { ...markedBy(t), agentId: { $ne: t.toAgentId } },
    { $set: { "transferState.status": "approved" } },
  );
}

/**
 * Returns a locked transfer to `approved`. The company comes first: a crash in between must not leave it
 * locked behind a transfer that isn't completing.
 */
export async function returnToApproved(
  locked: CompanyTransfer,
  blockers: OpenItem[],
  cause: Cause,
): Promise<CompanyTransfer> {
  await unlockCompany(locked);
  const $set = { status: "approved", ...blockerFields(blockers) } as const;
  const t = await updateWhere(locked, { status: "completing" }, { $set });
  if (t && blockers.length > 0) await noteBlocked(t, locked.openItems.blockers, blockers, cause);
  return reread(locked);
}
