/** Adding a colleague to the team. */
import { randomBytes } from "node:crypto";
import type { teamApi, NewTeamMember } from "@quorvex/contracts/api/team";
import type { Refusal } from "@quorvex/contracts/refusal";
import { emailProblem } from "@quorvex/rules/rti/email";
import { refError } from "@quorvex/rules/rti/refMessages";
import { reserveInvitations } from "../../core/mail/invitationLimit.ts";
import { afterAnswer } from "../../platform/afterAnswer.ts";
import { groupBy } from "../../platform/groupBy.ts";
import { refused, refusedInWords } from "../../platform/requests/refused.ts";
import { clientIp } from "../../platform/requests/clientAddress.ts";
import { isDuplicateKey } from "../../platform/database/connection.ts";
import { logFor } from "../../platform/log.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import type { TeamMemberRecord } from "../../records/accounts/teams.ts";
import { isAddressTaken } from "../accountLookup.ts";
import { checkPassword } from "../passwords/passwordPolicy.ts";
import { sendMemberLink } from "../passwords/resetLinks.ts";
import { logAssignment } from "./assignmentLog.ts";
import { forOwners } from "./ownersOnly.ts";
import type { PassOnWork } from "./removalController.ts";
import {
  resolveTeamIdentity,
  type TeamCompany,
  verifyCompaniesScope,
  verifyEmployeeForTeam,
} from "./teamChecks.ts";
import { teamRow } from "./teamList.ts";
import { addMember, isMember, type NewMember } from "./teamMembers.ts";

const log = logFor("team");

const { field: _field, ...ADDRESS_INVALID } = refError("EMAIL_INVALID", "email");
const ADDRESS_TAKEN: Refusal = {
  code: "TEAM_EMAIL_TAKEN",
  tr: "Bu e-posta adresiyle zaten bir hesap var",
  en: "There is already an account with this e-mail address",
};
const ALREADY_MEMBER: Refusal = {
  code: "TEAM_EMPLOYEE_IS_MEMBER",
  tr: "Bu çalışan zaten ekip üyesi",
  en: "This employee is already a team member",
};

/** Nobody ever learns a generated password: the member gets a link to choose one. */
function passwordOf({ password, generatePassword }: Untrusted<NewTeamMember>): unknown {
  return generatePassword === true ? randomBytes(32).toString("base64url") : password;
}

async function problemOf(member: NewMember, employee: EmployeeRecord): Promise<Refusal | null> {
  const { email, password, agentId, employeeId } = member;
  if (!email || emailProblem(email)) return ADDRESS_INVALID;
  const { firstName, lastName } = employee;
  const checked = checkPassword(password, { email, firstName, lastName });
  if (!checked.ok) return checked;
  if (await isMember(agentId, employeeId)) return ALREADY_MEMBER;
  return (await isAddressTaken(email)) ? ADDRESS_TAKEN : null;
}

/** Null if a concurrent request has taken the address. */
async function addUnlessTaken(
  member: NewMember,
  companies: TeamCompany[],
): Promise<TeamMemberRecord | null> {
  try {
    return await addMember(member, companies);
  } catch (error) {
    if (isDuplicateKey(error)) return null;
    throw error;
  }
}

export const createTeamMember = (passOnWork: PassOnWork) =>
  forOwners<typeof teamApi.addMember>("createTeamMember", async (req, res, owner) => {
    const { body } = req;
    const checked = await verifyEmployeeForTeam(body.employeeId, owner._id, owner.type);
    if (!checked.ok) return refusedInWords(checked.status, checked.message);
    const scope = await verifyCompaniesScope(body.companyIds, owner._id, owner.type);
    if (!scope.ok) return refusedInWords(scope.status, scope.message);

    const { employee } = checked;
    const fields = {
      agentId: owner._id,
      employeeId: employee._id,
      email: typeof body.email === "string" ? body.email.trim().toLowerCase() : "",
      password: passwordOf(body) as string,
    };
    const problem = await problemOf(fields, employee);
    const isTaken = problem === ADDRESS_TAKEN || problem === ALREADY_MEMBER;
    if (problem) return refused(isTaken ? 409 : 400, problem);
    const isInvited = body.generatePassword === true;
    const limited = isInvited && (await reserveInvitations(owner._id, 1));
    if (limited) return refused(429, limited);
    const member = await addUnlessTaken(fields, scope.companies);
    if (!member) return refused(409, ADDRESS_TAKEN);

    const { name } = await resolveTeamIdentity(member._id);
    await logAssignment(req, "incoming", {
      from: null,
      to: { id: member._id, name },
      companies: scope.companies,
      source: "team-creation",
    });
    if (isInvited) {
      const requestIp = clientIp(req);
      afterAnswer(log, "link not sent:", () => sendMemberLink(member, owner._id, requestIp));
    }
    // The desktop also moves companies in this way, to a colleague who isn't a member yet.
    const byHolder = groupBy(scope.companies, ({ teamID }) => String(teamID ?? ""));
    for (const [holder, companies] of byHolder) {
      const companyIds = companies.map(({ _id }) => _id);
      if (holder) await passOnWork({ _id: holder, agentId: owner._id }, companyIds);
    }
    const data = await teamRow(owner._id, member);
    return res.status(201).json({ success: true, message: "Ekip üyesi eklendi", data });
  });
