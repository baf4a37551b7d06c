/** The owner's view of the team: who is in it, with which companies, and when each last did something. */
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { groupBy } from "../../platform/groupBy.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { type TeamMemberRecord, Teams } from "../../records/accounts/teams.ts";

type Id = Types.ObjectId;

/** Leaves out employees whose company was transferred to another agent: the owner no longer has access. */
async function colleaguesOf(agentId: Id, members: readonly TeamMemberRecord[]) {
  const ids = members.flatMap(({ employeeId }) => employeeId ?? []);
  const employees = await Employees.find({ _id: { $in: ids } })
    .select("companyId firstName lastName email phone mobilePhone nicNumber")
    .lean();
  const companyIds = employees.map(({ companyId }) => idText(companyId));
  const own = await Companies.find({ _id: { $in: companyIds }, agentId })
    .select("_id")
    .lean();
  const ownIds = new Set(own.map(({ _id }) => String(_id)));
  return new Map(
    employees.flatMap(({ companyId, ...colleague }) =>
      ownIds.has(idText(companyId)) ? [[String(colleague._id), colleague] as const] : [],
    ),
  );
}

/** By company. */
async function payrollCounts(companyIds: readonly Id[]): Promise<Map<string, number>> {
  if (companyIds.length === 0) return new Map();
  const counts = await Payrolls.aggregate<{ _id: Id; count: number }>([
    { $match: { company: { $in: companyIds } } },
    { $group: { _id: "$company", count: { $sum: 1 } } },
  ]);
  return new Map(counts.map(({ _id, count }) => [String(_id), count]));
}

/** By member. With this sort, the database reads only the first entry of each member from the index. */
async function lastActivities(memberIds: readonly Id[]): Promise<Map<string, Date>> {
  const last = await Logs.aggregate<{ _id: Id; at: Date }>([
    { $match: { teamId: { $in: memberIds } } },
    { $sort: { teamId: 1, createdAt: -1 } },
    { $group: { _id: "$teamId", at: { $first: "$createdAt" } } },
  ]);
  return new Map(last.map(({ _id, at }) => [String(_id), at]));
}

/** One row per member of the owner, in order, from a fixed number of queries. */
async function rowsOf(agentId: Id, members: readonly TeamMemberRecord[]) {
  const ids = members.map(({ _id }) => _id);
  const companies = await Companies.find({ teamID: { $in: ids } })
    .select("companyName teamID")
    .lean();
  const [colleagues, counts, activities] = await Promise.all([
    colleaguesOf(agentId, members),
    payrollCounts(companies.map(({ _id }) => _id)),
    lastActivities(ids),
  ]);
  const companiesOf = groupBy(companies, ({ teamID }) => idText(teamID));
  return members.map(({ _id, employeeId, email, status, createdAt }) => {
    const own = companiesOf.get(String(_id)) ?? [];
    return {
      _id,
      email,
      status,
      createdAt,
      employee: colleagues.get(idText(employeeId)) ?? null,
      companyCount: own.length,
      companies: own.map(({ teamID: _member, ...company }) => company),
      payrollCount: own.reduce((sum, company) => sum + (counts.get(String(company._id)) ?? 0), 0),
      lastActivityAt: activities.get(String(_id)) ?? null,
    };
  });
}

export async function teamRow(agentId: Id, member: TeamMemberRecord) {
  const [row] = await rowsOf(agentId, [member]);
  if (!row) throw new Error("a member has a row");
  return row;
}

export async function teamRows(agentId: Id) {
  const members = await Teams.find({ agentId, status: { $ne: "removed" } }).sort({ createdAt: -1 });
  return rowsOf(agentId, members);
}
