/** A transfer as one of its two agents may see it. */
import type { CompanyTransfer, TransferRole } from "@quorvex/contracts/companyTransfer";
import type { TransferSideView } from "@quorvex/contracts/companyTransferViews";
import { nextAction, toSeesCompany } from "./transferRules.ts";

type Transfer<Instant> = CompanyTransfer<{ toString(): string }, Instant>;

export interface ViewDetails {
  company?: TransferSideView["company"];
  counterpartOffice?: string;
}

/** A waiting claimant's view. It holds nothing that depends on whether the claim matched a company. */
function blindView<Instant>(t: Transfer<Instant>, role: TransferRole): TransferSideView<Instant> {
  const { status, approvals } = t;
  return {
    id: t._id.toString(),
    ref: t.ref,
    flow: t.flow,
    myRole: role,
    status: status === "unmatched" || status === "disputed" ? "requested" : status,
    createdAt: t.createdAt,
    updatedAt: t.createdAt,
    deadlines: { expiresAt: t.deadlines.expiresAt },
    company: { payeRefMasked: t.lookup.maskedRef },
    counterpart: null,
    approvals: {
      fromAgent: { state: "pending", at: null },
      toAgent: { state: approvals.toAgent.state, at: approvals.toAgent.at },
      director: { state: "not_required", at: null, required: false },
    },
    openItems: { blockers: [], warnings: [] },
    nextAction: nextAction(t, role),
    carry: { files: 0, documents: 0, linksMoving: 0, linksClosing: 0 },
    lastPeriod: null,
    completedAt: t.completedAt,
    revertibleUntil: t.revertibleUntil,
    closedReason: (status === "rejected" && t.closedReason) || null,
  };
}

export function viewFor<Instant>(
  t: Transfer<Instant>,
  role: TransferRole,
  { company = null, counterpartOffice = "" }: ViewDetails = {},
): TransferSideView<Instant> {
  const blind = blindView(t, role);
  if (role === "to" && !toSeesCompany(t)) return blind;
  const { fromAgent, director } = t.approvals;
  const { expiresAt, fromAgentAdminAt } = t.deadlines;
  return {
    ...blind,
    status: t.status === "unmatched" ? "requested" : t.status,
    updatedAt: t.updatedAt,
    deadlines:
      role === "from" && fromAgentAdminAt ? { expiresAt, fromAgentAdminAt } : { expiresAt },
    company,
    counterpart: { officeName: counterpartOffice },
    approvals: {
      ...blind.approvals,
      fromAgent: { state: fromAgent.state, at: fromAgent.at },
      director: { state: director.state, at: director.at, required: director.required },
    },
    openItems: { blockers: t.openItems.blockers, warnings: t.openItems.warnings },
    carry: t.carry,
    lastPeriod: t.lastPeriod,
    closedReason: t.closedReason || null,
    ...(role === "to" && t.flow === "director" && { directorNote: t.history[0]?.note }),
  };
}
