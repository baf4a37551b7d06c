/** The owner's view of the team: who is in it, with which companies, and when each last did something. */
import type { Types } from "mongoose";
import { Companies } from "../../records/companies.ts";
import { Employees } from "../../records/employees.ts";
import { Logs } from "../../records/logs.ts";
import { Payrolls } from "../../records/payrolls.ts";
import { type TeamMemberRecord, Teams } from "../../records/teams.ts";

export async function teamRow({ _id, email, status, createdAt, employeeId }: TeamMemberRecord) {
  const [employee, companies, lastLog] = await Promise.all([
    Employees.findById(employeeId)
      .select("firstName lastName email phone mobilePhone nicNumber")
      .lean(),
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
