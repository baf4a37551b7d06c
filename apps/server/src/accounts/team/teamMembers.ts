/** Writes to a team. A company is assigned to at most one member, by its `teamID`. */
import type { Types } from "mongoose";
import { forgetAccountState } from "../../core/access/accountState.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { type TeamMemberRecord, Teams } from "../../records/accounts/teams.ts";
import { temporaryUntil } from "../passwords/newPassword.ts";
import type { TeamCompany } from "./teamChecks.ts";

type Id = Types.ObjectId;

export const NO_MEMBER = "memberId zorunludur";
export const NOT_YOURS = "Team üyesi bulunamadı veya size ait değil";
export const TARGET_NOT_YOURS = "Hedef team üyesi bulunamadı veya size ait değil";
export const SAME_TARGET = "Hedef team kaynak ile aynı olamaz";

/**
 * A member of this owner who isn't removed. The id is cast to a string, because an array would match any of
 * its ids.
 */
export async function findMember(agentId: Id, memberId: unknown): Promise<TeamMemberRecord | null> {
  return Teams.findById(String(memberId)).where({ agentId, status: { $ne: "removed" } });
}

export async function isMember(agentId: Id, employeeId: Id): Promise<boolean> {
  return (await Teams.exists({ agentId, employeeId, status: { $ne: "removed" } })) !== null;
}

export interface NewMember {
  agentId: Id;
  employeeId: Id;
  email: string;
  /** A temporary password, which the member must change. */
  password: string;
}

/** If assigning the companies fails, the member is rolled back. */
export async function addMember(
  fields: NewMember,
  companies: readonly TeamCompany[],
): Promise<TeamMemberRecord> {
  const member = await Teams.create({ ...fields, status: "active", ...temporaryUntil(true) });
  try {
    await Companies.updateMany(
      { _id: { $in: companies.map(({ _id }) => _id) }, agentId: fields.agentId },
      { teamID: member._id },
    );
  } catch (error) {
    await Teams.deleteOne({ _id: member._id });
    throw error;
  }
  return member;
}

/** Returns the companies that moved. One that was reassigned concurrently is left alone. */
export async function moveBetween(
  agentId: Id,
  from: Id | null,
  to: Id,
  companies: readonly TeamCompany[],
): Promise<TeamCompany[]> {
  const moved = await Promise.all(
    companies.map(async (company) => {
      const current = { _id: company._id, agentId, teamID: from };
      const { matchedCount } = await Companies.updateOne(current, { teamID: to });
      return matchedCount === 1 ? [company] : [];
    }),
  );
  return moved.flat();
}

/** Reassigns the member's companies to `to`, or unassigns them. Returns their number. */
export async function releaseCompanies(member: Id, to: Id | null): Promise<number> {
  const change = to ? { $set: { teamID: to } } : { $unset: { teamID: 1 as const } };
  return (await Companies.updateMany({ teamID: member }, change)).modifiedCount;
}

/**
 * The record stays for the audit log; its address is free again, and every session ends. False when another request
 * has removed the member first.
 */
export async function markRemoved(
  member: TeamMemberRecord,
  removedReason: "transferred" | "unassigned",
): Promise<boolean> {
  const { _id, agentId, email } = member;
  const removedAt = new Date();
  const { matchedCount } = await Teams.updateOne(
    { _id, status: { $ne: "removed" } },
    {
      $set: {
        status: "removed",
        removedAt,
        removedBy: agentId,
        removedReason,
        ...(email && { email: `${email}::removed::${removedAt.getTime()}` }),
      },
      $inc: { tokenVersion: 1 },
    },
  );
  forgetAccountState(_id);
  return matchedCount === 1;
}
