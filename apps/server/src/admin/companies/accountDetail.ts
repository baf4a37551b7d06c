/** One account with all its client companies and team members. */
import { type TeamMember, Teams } from "../../records/accounts/teams.ts";
import { type User, Users } from "../../records/accounts/users.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { countBy } from "../../platform/countBy.ts";
import { COMPANY_FIELDS, companySummary, fullName, NOT_REMOVED } from "./accountParts.ts";

async function recordsOf(company: Company) {
  const { agentId } = company;
  // A filter on a missing `agentId` would match every record that has none.
  if (!agentId) return { user: null, companies: [company], members: [] };
  const [user, companies, members] = await Promise.all([
    Users.findById(agentId)
      .select("type status firstName lastName email companyName companyCity createdAt")
      .lean(),
    Companies.find({ agentId }).select(COMPANY_FIELDS).sort({ createdAt: 1, _id: 1 }).lean(),
    Teams.find({ agentId, ...NOT_REMOVED })
      .select("employeeId email status lastLoginAt")
      .sort({ _id: 1 })
      .lean(),
  ]);
  return { user, companies, members };
}

function accountOf(user: User) {
  return {
    _id: user._id,
    type: user.type ?? null,
    status: user.status ?? "active",
    name: fullName(user),
    email: user.email || null,
    companyName: user.companyName || null,
    city: user.companyCity || null,
    createdAt: user.createdAt ?? null,
  };
}

async function managersOf(members: readonly TeamMember[]) {
  if (members.length === 0) return [];
  const [companiesOf, linked] = await Promise.all([
    countBy(Companies, { teamID: { $in: members.map(({ _id }) => _id) } }, "teamID"),
    Employees.find({ _id: { $in: members.flatMap(({ employeeId }) => employeeId ?? []) } })
      .select("firstName lastName role jobTitle")
      .lean(),
  ]);
  const employees = new Map(linked.map((employee) => [String(employee._id), employee]));
  return members.map((member) => {
    const employee = employees.get(String(member.employeeId));
    return {
      _id: member._id,
      email: member.email ?? null,
      name: fullName(employee),
      role: employee?.role ?? null,
      isDirector: employee?.jobTitle === "Director",
      status: member.status ?? "active",
      companies: companiesOf(member._id),
      lastLogin: member.lastLoginAt ?? null,
    };
  });
}

export async function accountDetail(company: Company) {
  const { user, companies, members } = await recordsOf(company);
  const ids = { $in: companies.map(({ _id }) => _id) };
  const [employeesOf, payrolls, managers] = await Promise.all([
    countBy(Employees, { companyId: ids, status: "active" }, "companyId"),
    Payrolls.countDocuments({ company: ids }),
    managersOf(members),
  ]);
  const clients = companies.filter(({ owner }) => !owner);
  return {
    account: user && accountOf(user),
    company: {
      ...companySummary(company),
      registryType: company.registryType ?? null,
      email: company.companyEmail || null,
      createdAt: company.createdAt ?? null,
    },
    stats: {
      managedCompanies: clients.filter(({ status }) => status !== "inactive").length,
      managers: managers.length,
      employees: companies.reduce((sum, { _id }) => sum + employeesOf(_id), 0),
      payrolls,
    },
    companies: clients.map((client) => ({
      ...companySummary(client),
      employees: employeesOf(client._id),
    })),
    managers,
  };
}
