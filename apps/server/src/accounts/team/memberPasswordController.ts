/** An owner gives a member a new temporary password. */
import { createHash } from "node:crypto";
import type { teamApi } from "@quorvex/contracts/api/team";
import type { Refusal } from "@quorvex/contracts/refusal";
import { MongoRateStore } from "../../core/access/mongoRateStore.ts";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { refused, refusedInWords } from "../../platform/requests/refused.ts";
import type { UserRecord } from "../../records/accounts/users.ts";
import { type Account, identityOf } from "../accountLookup.ts";
import { applyNewPassword, notifyChanged } from "../passwords/newPassword.ts";
import { checkPassword } from "../passwords/passwordPolicy.ts";
import { forOwners } from "./ownersOnly.ts";
import { findMember, NO_MEMBER, NOT_YOURS } from "./teamMembers.ts";

const INVALID_INPUT: Refusal = { code: "INVALID_INPUT", tr: "Geçersiz alan", en: "Invalid field" };

const MAILS_AN_HOUR = 3;
const mails = new MongoRateStore("password-mail");
mails.init({ windowMs: 60 * 60_000 });

/** A member's address can be anybody's, and an owner can set a password every second. */
async function mayMail(owner: UserRecord, address: string): Promise<boolean> {
  const hash = createHash("sha256").update(address.toLowerCase()).digest("base64url");
  const { totalHits } = await mails.increment(`${owner._id.toHexString()}:${hash}`);
  return totalHits <= MAILS_AN_HOUR;
}

/** The agent's or company's name, falling back to the owner's personal name. */
function displayName({ type, agentName, companyName, firstName, lastName }: UserRecord): string {
  const business = type === "agent" ? agentName : companyName;
  return business || `${firstName ?? ""} ${lastName ?? ""}`.trim();
}

export const changeTeamMemberPassword = forOwners<typeof teamApi.setPassword>(
  "changeTeamMemberPassword",
  async (req, res, owner) => {
    const { memberId, newPassword } = req.body;
    if (!memberId) return refusedInWords(400, NO_MEMBER);
    if (typeof newPassword !== "string") return refused(400, INVALID_INPUT);
    const member = await findMember(owner._id, memberId);
    if (!member) return refusedInWords(404, NOT_YOURS);
    const account: Account = { model: "Teams", record: member };
    const identity = await identityOf(account);
    const checked = checkPassword(newPassword, identity);
    if (!checked.ok) return refused(400, checked);

    await applyNewPassword("Teams", member, newPassword, { temporary: true });
    const { email: teamEmail, firstName, lastName } = identity;
    if (await mayMail(owner, teamEmail)) {
      notifyChanged(account, { byAgent: true, agentName: displayName(owner) });
    }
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
