/** Removes a member. Its companies go to another member or become unassigned. */
import type { teamApi } from "@quorvex/contracts/api/team";
import type { Request } from "express";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { refusedInWords } from "../../platform/requests/refused.ts";
import { type AnyId, isSameId } from "../../platform/database/recordId.ts";
import { Companies } from "../../records/workforce/companies.ts";
import type { TeamMemberRecord } from "../../records/accounts/teams.ts";
import { logAssignment } from "./assignmentLog.ts";
import { forOwners } from "./ownersOnly.ts";
import { resolveTeamIdentity, type TeamCompany } from "./teamChecks.ts";
import {
  findMember,
  markRemoved,
  NO_MEMBER,
  NOT_YOURS,
  releaseCompanies,
  SAME_TARGET,
  TARGET_NOT_YOURS,
} from "./teamMembers.ts";

interface Removal {
  /** The member before removal. */
  member: TeamMemberRecord;
  target: TeamMemberRecord | null;
  companies: TeamCompany[];
  affectedCompanyCount: number;
  reason: string | undefined;
}

async function logRemoval(req: Request, removal: Removal): Promise<void> {
  const { member, target, companies, affectedCompanyCount, reason } = removal;
  const teamEmail = member.email ?? "";
  const toName = target
    ? (await resolveTeamIdentity(target._id)).name || (target.email ?? "")
    : null;
  await auditLog({
    req,
    action: target ? ACTIONS.TEAM_REMOVED_WITH_TRANSFER : ACTIONS.TEAM_REMOVED,
    entity: { type: "Team", id: member._id, name: teamEmail },
    teamId: member._id,
    reason,
    before: member.toObject(),
    meta: {
      teamEmail,
      transferTo: target?._id ?? null,
      transferToName: toName,
      affectedCompanyCount,
      affectedCompanyIds: companies.map(({ _id }) => _id.toHexString()),
      affectedCompanyNames: companies.map(({ companyName }) => companyName).filter(Boolean),
    },
  });
  if (!target || affectedCompanyCount === 0) return;
  await logAssignment(req, "incoming", {
    from: { id: member._id, name: teamEmail },
    to: { id: target._id, name: toName ?? "" },
    companies,
    source: "team-removal",
  });
}

/**
 * Passes on the work that waits for the member, whose companies have been reassigned: all of it, or only what is about
 * these companies. It may be called again.
 */
export type PassOnWork = (
  member: { _id: AnyId; agentId: AnyId },
  companyIds?: AnyId[],
) => Promise<void>;

export const removeTeamMember = (passOnWork: PassOnWork) =>
  forOwners<typeof teamApi.removeMember>("removeTeamMember", async (req, res, owner) => {
    const { memberId } = req.params;
    const { transferTo, reason } = req.body;
    if (!memberId) return refusedInWords(400, NO_MEMBER);
    if (isSameId(transferTo, memberId)) return refusedInWords(400, SAME_TARGET);
    const member = await findMember(owner._id, memberId);
    if (!member) return refusedInWords(404, NOT_YOURS);
    const target = transferTo ? await findMember(owner._id, transferTo) : null;
    if (transferTo && !target) return refusedInWords(404, TARGET_NOT_YOURS);

    const companies = await Companies.find({ teamID: member._id })
      .select("companyName")
      .lean<TeamCompany[]>();
    // The member last: if a step fails, the request can simply be sent again.
    const affectedCompanyCount = await releaseCompanies(member._id, target?._id ?? null);
    await passOnWork({ _id: member._id, agentId: owner._id });
    if (!(await markRemoved(member, target ? "transferred" : "unassigned"))) {
      return refusedInWords(404, NOT_YOURS);
    }
    await logRemoval(req, {
      member,
      target,
      companies,
      affectedCompanyCount,
      reason: typeof reason === "string" ? reason : undefined,
    });
    return res.json({
      success: true,
      message: target ? "Team üyesi kaldırıldı ve şirketler aktarıldı" : "Team üyesi kaldırıldı",
      data: { memberId: member._id, transferTo: target?._id ?? null, affectedCompanyCount },
    });
  });
