/** The notices of a completed move. */
import type { Request } from "express";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { readCompany } from "../shared/companies.ts";
import { audit, emailTo, namesForNotice, tell } from "../shared/notices.ts";
import { safe } from "../shared/safe.ts";
import { updateWhere } from "../shared/state.ts";
import { refreshAccess } from "./handOver.ts";
import { jstep } from "./journal.ts";

const OLD_AGENT_TODO = [
  "Remove yourself as the PAYE agent for this employer in HMRC Online Services.",
];
const NEW_AGENT_TODO = [
  "Check your HMRC PAYE authorisation for this employer before sending anything.",
  "Update your access at the workplace pension provider.",
];

/** The journal step is claimed first, so the notices go out once even if the reconciler races the request. */
export async function afterComplete(
  completed: CompanyTransfer,
  req?: Request,
): Promise<CompanyTransfer> {
  // The condition and the push go into one update. Of two callers, the first adds the "after"
  // entry, and the second no longer matches and returns below without sending anything.
  const t = await updateWhere(
    completed,
    { status: "completed", "journal.step": { $ne: "after" } },
    { $push: { journal: jstep("after") } },
  );
  if (!t) return completed;

  const { fromAgentId, toAgentId } = t;
  const names = await namesForNotice(t);
  const { companyName, fromOffice, toOffice } = names;
  const extra = { from: String(fromAgentId), to: String(toAgentId) };
  await audit(req, ACTIONS.COMPANY_TRANSFER_COMPLETED, t, { companyName, extra });
  // Each agent is told the other side's office: the old agent reads where the company went, the
  // new one where it came from.
  await tell(fromAgentId, "transferCompletedOut", t, { companyName, officeName: toOffice });
  await tell(toAgentId, "transferCompletedIn", t, { companyName, officeName: fromOffice });
  const mail = { ...names, ref: t.ref, completedAt: t.completedAt ?? t.updatedAt };
  await emailTo(fromAgentId, "transfer-completed", { ...mail, todo: OLD_AGENT_TODO });
  await emailTo(toAgentId, "transfer-completed", { ...mail, todo: NEW_AGENT_TODO });
  // The notices are out by now, so a failed read shouldn't fail the call. Without a company, the
  // second id below is null and the earlier member is still passed on.
  const company = await safe("afterComplete", () => readCompany(t.companyId));
  // Covers both the member who had the company before the move and the one who has it now, since
  // the move affects the access of both.
  await refreshAccess(t, [t.before.teamID, company?.teamID ?? null]);
  return t;
}
