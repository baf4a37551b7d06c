import type { PersonType, TeamMember } from "@quorvex/contracts/account";
import type { Types } from "mongoose";
import { fullName } from "../../core/audit/actor.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { memberNames } from "../memberNames.ts";

export interface TenantPerson {
  id: Types.ObjectId;
  type: PersonType;
  /** First and last name, else the e-mail address, else empty. */
  name: string;
  email: string;
  status: TeamMember["status"];
}

async function ownerOf(tenantId: AnyId): Promise<TenantPerson[]> {
  const owner = await Users.findById(tenantId, "firstName lastName email type status").lean();
  if (!owner) return [];
  const { _id: id, type, email = "", status } = owner;
  return [{ id, type, name: fullName(owner) || email, email, status }];
}

async function membersOf(tenantId: AnyId): Promise<TenantPerson[]> {
  const members = await Teams.find(
    { agentId: tenantId, status: { $ne: "removed" } },
    "email employeeId status",
  ).lean();
  const names = await memberNames(members);
  return members.map(({ _id: id, email = "", status }) => ({
    id,
    type: "team",
    name: names.get(String(id)) || email,
    email,
    status,
  }));
}

/** The account owner, then every team member who hasn't been removed. */
export async function tenantPeople(tenantId: AnyId): Promise<TenantPerson[]> {
  return (await Promise.all([ownerOf(tenantId), membersOf(tenantId)])).flat();
}
