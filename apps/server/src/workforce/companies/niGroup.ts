/**
 * The groups of an account's companies that carry on business in association, as set by the owner. All checks
 * run before the first write and a group is written in one update, so a failure leaves at most a dangling
 * link.
 */
import type { LinkedCompany, NiAssociationView } from "@quorvex/contracts/niAggregation";
import type { Refusal } from "@quorvex/contracts/refusal";
import { type QueryFilter, Types } from "mongoose";
import {
  type AssociatedCompany,
  associatedCompanies,
  linkedCompanies,
  movedAfterLink,
} from "../niAssociation/associatedCompanies.ts";
import { isRecordId, isSameId } from "../../platform/database/recordId.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";

export const MAX_GROUP = 20;

const INVALID: Refusal = {
  code: "NI_ASSOCIATION_INVALID",
  tr: "Şirket listesi geçersiz",
  en: "The company list is not valid",
};
const TOO_MANY: Refusal = {
  code: "NI_ASSOCIATION_TOO_MANY",
  tr: `Bir grupta en çok ${MAX_GROUP} şirket olabilir`,
  en: `At most ${MAX_GROUP} companies can be in one group`,
};

/** Companies of the account that may be linked. */
function linkable(agentId: Types.ObjectId): QueryFilter<Company> {
  return { agentId, status: { $ne: "inactive" }, "transferState.status": null };
}

function shown({ _id, companyName }: LinkedCompany): LinkedCompany {
  return { _id, companyName };
}

/** A team member may not see the account's other companies, and gets only their count. */
export async function viewOf(
  company: AssociatedCompany,
  forOwner: boolean,
): Promise<NiAssociationView> {
  const linked = await associatedCompanies(company);
  const linkedCount = linked.length;
  if (!forOwner) return { linked: [], linkedCount, candidates: [], canEdit: false };
  const candidates = await Companies.find({
    _id: { $nin: [company._id, ...linked.map(({ _id }) => _id)] },
    agentId: company.agentId,
    status: { $ne: "inactive" },
  })
    .select("companyName")
    .sort({ companyName: 1 })
    .lean<LinkedCompany[]>();
  return { linked: linked.map(shown), linkedCount, candidates, canEdit: true };
}

/** The request's ids, deduplicated and without the company's own. Null for an invalid list. */
function readIds(sent: unknown, own: Types.ObjectId): string[] | null {
  if (!Array.isArray(sent) || sent.length >= MAX_GROUP || !sent.every(isRecordId)) return null;
  const ids = new Set(sent.map((id) => id.toLowerCase()));
  ids.delete(own.toHexString());
  return [...ids];
}

/** The members of the listed companies' groups, except those transferred since they were linked. */
async function joiningMembers(
  { agentId }: AssociatedCompany,
  listed: readonly AssociatedCompany[],
  oldGroup: Types.ObjectId | null,
): Promise<AssociatedCompany[]> {
  const groups = listed.flatMap(({ niAssociation }) => {
    const { groupId, setBy } = niAssociation ?? {};
    return groupId && isSameId(setBy, agentId) && !isSameId(groupId, oldGroup) ? [groupId] : [];
  });
  if (groups.length === 0) return [];
  const members = await linkedCompanies.find({
    agentId,
    "niAssociation.groupId": { $in: groups },
    "niAssociation.setBy": agentId,
  });
  const moved = await movedAfterLink(members);
  return members.filter(({ _id }) => !moved.has(String(_id)));
}

interface GroupChange {
  /** Empty when the company leaves its group and joins none. */
  members: Types.ObjectId[];
  groupId: Types.ObjectId;
  /** The one company that the change leaves alone in the old group. */
  lone: Types.ObjectId[];
}

async function planChange(
  company: AssociatedCompany,
  sent: unknown,
): Promise<Refusal | GroupChange> {
  const { _id, agentId } = company;
  const ids = readIds(sent, _id);
  if (!ids) return INVALID;
  const listed = await linkedCompanies.find({ _id: { $in: ids }, ...linkable(agentId) });
  if (listed.length < ids.length) return INVALID;

  const linked = await associatedCompanies(company);
  const oldGroup = (linked.length > 0 && company.niAssociation?.groupId) || null;
  const left = linked.filter((other) => !ids.includes(other._id.toHexString()));
  const lone = left.length === 1 ? left.map((other) => other._id) : [];
  const groupId = oldGroup && left.length === 0 ? oldGroup : new Types.ObjectId();
  if (listed.length === 0) return { members: [], groupId, lone };

  const joining = await joiningMembers(company, listed, oldGroup);
  const all = [company, ...listed, ...joining].map((member) => member._id.toHexString());
  const members = [...new Set(all)].map((id) => new Types.ObjectId(id));
  const allowed = { _id: { $in: members }, ...linkable(agentId) };
  if ((await Companies.countDocuments(allowed)) < members.length) return INVALID;
  return members.length > MAX_GROUP ? TOO_MANY : { members, groupId, lone };
}

/** Sets the companies in association with this one. Returns a refusal, or null on success. */
export async function changeGroup(
  company: AssociatedCompany,
  companyIds: unknown,
  setBy: Types.ObjectId,
): Promise<Refusal | null> {
  const change = await planChange(company, companyIds);
  if ("code" in change) return change;
  const { _id, agentId } = company;
  const { members, groupId, lone } = change;
  const leaving = members.length > 0 ? lone : [_id, ...lone];
  if (members.length > 0) {
    const niAssociation = { groupId, setAt: new Date(), setBy };
    await Companies.updateMany({ _id: { $in: members }, agentId }, { niAssociation });
  }
  if (leaving.length > 0) {
    const inOldGroup = { "niAssociation.groupId": company.niAssociation?.groupId };
    await Companies.updateMany(
      { _id: { $in: leaving }, agentId, ...inOldGroup },
      { $unset: { niAssociation: 1 } },
    );
  }
  return null;
}
