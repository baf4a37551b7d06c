/** An owner gives a member a new temporary password. */
import type { teamApi } from "@quorvex/contracts/api/team";
import type { Refusal } from "@quorvex/contracts/refusal";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { refuse, refuseInWords } from "../../platform/requests/answers.ts";
import type { UserRecord } from "../../records/accounts/users.ts";
import { type Account, identityOf } from "../accountLookup.ts";
import { applyNewPassword, notifyChanged } from "../passwords/newPassword.ts";
import { checkPassword } from "../passwords/passwordPolicy.ts";
import { forOwners } from "./ownersOnly.ts";
import { findMember, NO_MEMBER, NOT_YOURS } from "./teamMembers.ts";

const INVALID_INPUT: Refusal = { code: "INVALID_INPUT", tr: "Geçersiz alan", en: "Invalid field" };

/** The agent's or company's name, falling back to the owner's personal name. */
function displayName({ type, agentName, companyName, firstName, lastName }: UserRecord): string {
  const business = type === "agent" ? agentName : companyName;
  return business || `${firstName ?? ""} ${lastName ?? ""}`.trim();
}

export const changeTeamMemberPassword = forOwners<typeof teamApi.setPassword>(
  "changeTeamMemberPassword",
  async (req, res, owner) => {
    const { memberId, newPassword } = req.body;
    if (!memberId) return refuseInWords(res, 400, NO_MEMBER);
    if (typeof newPassword !== "string") return refuse(res, 400, INVALID_INPUT);
    const member = await findMember(owner._id, memberId);
    if (!member) return refuseInWords(res, 404, NOT_YOURS);
    const account: Account = { model: "Teams", record: member };
    const identity = await identityOf(account);
    const checked = checkPassword(newPassword, identity);
    if (!checked.ok) return refuse(res, 400, checked);

    await applyNewPassword("Teams", member, newPassword, { temporary: true });
    notifyChanged(account, { byAgent: true, agentName: displayName(owner) });
    const { email: teamEmail, firstName, lastName } = identity;
    const teamName = `${firstName} ${lastName}`.trim() || teamEmail;
    await auditLog({
      req,
      action: ACTIONS.TEAM_PASSWORD_CHANGED_BY_AGENT,
      entity: { type: "Team", id: member._id, name: teamName },
      teamId: member._id,
      meta: {
        teamName: teamName || null,
        teamEmail,
        changedByAgentId: owner._id.toHexString(),
      },
    });
    return res.json({ success: true, message: "Şifre başarıyla değiştirildi" });
  },
);
