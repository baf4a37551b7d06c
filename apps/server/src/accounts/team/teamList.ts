/** The owner's view of the team: who is in it, with which companies, and when each last did something. */
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { type TeamMemberRecord, Teams } from "../../records/accounts/teams.ts";

/** Also null if the employee's company was transferred to another agent: the owner no longer has access. */
async function colleagueOf({ agentId, employeeId }: TeamMemberRecord) {
  const employee = await Employees.findById(employeeId)
    .select("companyId firstName lastName email phone mobilePhone nicNumber")
    .lean();
  if (!employee) return null;
  const { companyId, ...colleague } = employee;
  return (await Companies.exists({ _id: idText(companyId), agentId })) ? colleague : null;
}

export async function teamRow(member: TeamMemberRecord) {
  const { _id, email, status, createdAt } = member;
  const [employee, companies, lastLog] = await Promise.all([
    colleagueOf(member),
    Companies.find({ teamID: _id }).select("companyName").lean(),
    Logs.findOne({ teamId: _id }).sort({ createdAt: -1 }).select("createdAt").lean(),
  ]);
  const companyIds = companies.map((company) => company._id);
  return {
    _id,
    email,
    status,
    createdAt,
    employee,
    companyCount: companies.length,
    companies,
    payrollCount:
      companies.length > 0 ? await Payrolls.countDocuments({ company: { $in: companyIds } }) : 0,
    lastActivityAt: lastLog?.createdAt ?? null,
  };
}

export async function teamRows(agentId: Types.ObjectId) {
  const members = await Teams.find({ agentId, status: { $ne: "removed" } }).sort({ createdAt: -1 });
  return Promise.all(members.map(teamRow));
}
