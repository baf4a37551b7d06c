import { normalizeRefs } from "@quorvex/rules/rti/employerRefs";
import { refsOf } from "@quorvex/rules/transfers/references";
import { isUnsentDraft, toSeesCompany } from "@quorvex/rules/transfers/transferRules";
import { CompanyTransfers } from "../../records/transfers/companyTransfers.ts";
import { Companies, type CompanyRecord } from "../../records/workforce/companies.ts";

/**
 * True while an open transfer brings the company's agent another record of the same PAYE scheme. Only transfers whose
 * company the agent may see count: the answer must not tell a claimant that its claim has matched.
 */
export async function hasArrivingTwin(company: CompanyRecord): Promise<boolean> {
  const scheme = refsOf(normalizeRefs(company));
  if (!scheme) return false;
  const open = await CompanyTransfers.find({
    open: true,
    toAgentId: company.agentId,
    // A company that has just arrived isn't its own twin while its transfer ends.
    companyId: { $ne: company._id },
  })
    .select("companyId flow approvals.fromAgent.state")
    .lean();
  const known = open.filter((t) => toSeesCompany(t) && !isUnsentDraft(t));
  if (known.length === 0) return false;
  const arriving = await Companies.find({ _id: { $in: known.map(({ companyId }) => companyId) } })
    .select("payeReference1 payeReference2 accountOfficeReference")
    .lean();
  return arriving.some((other) => refsOf(normalizeRefs(other)) === scheme);
}
