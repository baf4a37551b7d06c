/**
 * Companies that carry on business in association: one person's earnings from them bear Class 1 NICs together
 * (SSCBA 1992 Sch. 1 para. 1(1)(b), CWG2 §3.4.1). A link counts only within the account that made it.
 */
import type { Types } from "mongoose";
import { pick } from "../../platform/database/pick.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import { CompanyTransfers } from "../../records/transfers/companyTransfers.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";

export type LinkableCompany = Pick<Company, "agentId" | "niAssociation"> & { _id: Types.ObjectId };
export type AssociatedCompany = LinkableCompany & Pick<Company, "companyName">;

export const linkedCompanies = pick(Companies, ["agentId", "companyName", "niAssociation"]);

/** Ids of the companies that went to another agent, or came back, since they were linked. */
export async function movedAfterLink(companies: readonly LinkableCompany[]): Promise<Set<string>> {
  const moves = await CompanyTransfers.find({
    companyId: { $in: companies.map(({ _id }) => _id) },
    status: { $in: ["completed", "reverted"] },
  })
    .select("companyId completedAt updatedAt")
    .lean();
  const moved = companies.filter(({ _id, niAssociation }) => {
    const linkedAt = niAssociation?.setAt ?? new Date(0);
    return moves.some(
      (move) => isSameId(move.companyId, _id) && (move.completedAt ?? move.updatedAt) > linkedAt,
    );
  });
  return new Set(moved.map(({ _id }) => String(_id)));
}

/** The other companies of the company's group. */
export async function associatedCompanies(company: LinkableCompany): Promise<AssociatedCompany[]> {
  const { _id, agentId, niAssociation } = company;
  const groupId = niAssociation?.groupId;
  // A link made by a previous agent is ignored.
  if (!groupId || !isSameId(niAssociation.setBy, agentId)) return [];
  const others = await linkedCompanies.find({
    _id: { $ne: _id },
    agentId,
    "niAssociation.groupId": groupId,
    "niAssociation.setBy": agentId,
  });
  if (others.length === 0) return [];
  const moved = await movedAfterLink([company, ...others]);
  return moved.has(String(_id)) ? [] : others.filter((other) => !moved.has(String(other._id)));
}
