/** How many people who can sign in now an announcement is aimed at. */
import type { QueryFilter, Types } from "mongoose";
import { type TeamMember, Teams } from "../../../records/accounts/teams.ts";
import { type User, Users } from "../../../records/accounts/users.ts";
import type { AnnouncementTarget } from "../../../records/office/announcements.ts";
import { countBy } from "../../../platform/countBy.ts";

export const ACTIVE_OWNER: QueryFilter<User> = {
  type: { $in: ["agent", "employer"] },
  status: { $ne: "inactive" },
};
const ACTIVE_MEMBER: QueryFilter<TeamMember> = { status: { $nin: ["removed", "inactive"] } };

/** Counts the roles and the given accounts in four reads, and returns a look-up for any of these targets. */
export async function audienceSizes(accountIds: Types.ObjectId[]) {
  const [ownersByType, members, owners, membersByAccount] = await Promise.all([
    countBy(Users, ACTIVE_OWNER, "type"),
    Teams.countDocuments(ACTIVE_MEMBER),
    countBy(Users, { ...ACTIVE_OWNER, _id: { $in: accountIds } }, "_id"),
    countBy(Teams, { ...ACTIVE_MEMBER, agentId: { $in: accountIds } }, "agentId"),
  ]);

  return function audienceSize({ kind, agentId, role }: AnnouncementTarget): number {
    if (kind === "all") return ownersByType("agent") + ownersByType("employer") + members;
    if (kind === "agent") return owners(agentId) + membersByAccount(agentId);
    return role === "team" ? members : ownersByType(role);
  };
}
