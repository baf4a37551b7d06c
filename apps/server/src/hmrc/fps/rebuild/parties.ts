/** Who sends a run's FPS, and the company's own contact on it. */
import type { User } from "@quorvex/contracts/account";
import type { Employee } from "@quorvex/contracts/employee";
import { idText } from "@quorvex/rules/rti/fieldText";
import { type AnyId, isSameId } from "../../../platform/database/recordId.ts";
import { pick } from "../../../platform/database/pick.ts";
import type { Company } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { Teams } from "../../../records/accounts/teams.ts";
import { Users } from "../../../records/accounts/users.ts";
import type { FpsDirector, FpsSender } from "../fpsHeader.ts";
import type { FpsRun } from "./runFacts.ts";

const AGENT_FIELDS = [
  "title",
  "firstName",
  "lastName",
  "email",
  "payeAgentIdCode",
  "agentName",
  "companyName",
  "companyFullAddress",
  "companyPostcode",
] as const satisfies readonly (keyof User)[];

type Agent = FpsSender & { _id: AnyId };

function agentWith(id: AnyId): Promise<Agent | null> {
  return pick(Users, AGENT_FIELDS).findOne({ _id: id, type: "agent" });
}

/** A run created by a team member has the id of the member, or of the member's employee record. */
async function agentOfMember(createdBy: AnyId): Promise<Agent | null> {
  const member = await pick(Teams, ["agentId"]).findOne({
    $or: [{ _id: createdBy }, { employeeId: createdBy }],
  });
  return member?.agentId ? agentWith(member.agentId) : null;
}

/** The agent who created the run, or the company's current agent after a transfer. */
export async function agentOfRun(
  run: Pick<FpsRun, "createdBy">,
  { agentId }: Pick<Company, "agentId">,
): Promise<FpsSender | null> {
  const createdBy = idText(run.createdBy);
  const agent = (await agentWith(createdBy)) ?? (await agentOfMember(createdBy));
  if (!agent || !agentId || isSameId(agent._id, agentId)) return agent;
  return (await agentWith(agentId)) ?? agent;
}

/** The first director on record. */
export function directorOf(company: Pick<Company, "_id">): Promise<FpsDirector | null> {
  const fields = ["title", "firstName", "lastName", "email"] satisfies (keyof Employee)[];
  return pick(Employees, fields)
    .findOne({ companyId: company._id, jobTitle: "Director" })
    .sort({ createdAt: 1, _id: 1 });
}
