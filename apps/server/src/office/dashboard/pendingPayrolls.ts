/** The companies that have no pay run yet, not even a draft, in the pay period that they are in. */
import type { PendingPayroll } from "@quorvex/contracts/api/dashboard";
import { dueDateOf, lateFrom } from "@quorvex/rules/calendar/payPeriodDue";
import { fullName } from "../../core/audit/actor.ts";
import { clock } from "../../platform/clock.ts";
import { groupBy } from "../../platform/groupBy.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { memberNames } from "../memberNames.ts";
import {
  type CompanyData,
  type CompanyRow,
  scheduledCompanies,
  type ScheduledCompany,
} from "./companyData.ts";

/** "Acme" gives "AC", "Acme Payroll Ltd" gives "AP". */
export function initialsOf(companyName: string): string {
  const [first, second] =
    companyName.match(/[\p{L}\p{N}]+/gu)?.map((word) => Array.from(word)) ?? [];
  if (!first) return "—";
  return (second ? [first[0], second[0]] : first.slice(0, 2)).join("").toLocaleUpperCase("en-GB");
}

/** One query with a clause for each distinct period: at most one for each pay frequency. */
async function withoutRun(scheduled: readonly ScheduledCompany[]): Promise<ScheduledCompany[]> {
  if (scheduled.length === 0) return [];
  const byPeriod = groupBy(scheduled, ({ period }) => `${period.start} ${period.end}`);
  const clauses = [...byPeriod].map(([days, companies]) => {
    const [start, end] = days.split(" ");
    const ids = companies.map(({ company }) => company._id);
    return { company: { $in: ids }, payDate: { $gte: start, $lte: end } };
  });
  const done = new Set((await PayrollBatches.distinct("company", { $or: clauses })).map(String));
  return scheduled.filter(({ company }) => !done.has(String(company._id)));
}

/** The lookup of who is responsible for each of these companies: its team member, or else its owner. */
async function responsiblePeople(companies: readonly CompanyRow[]) {
  const [members, owners] = await Promise.all([
    Teams.find({ _id: { $in: companies.flatMap(({ teamID }) => teamID ?? []) } })
      .select("employeeId")
      .lean(),
    Users.find({ _id: { $in: companies.filter((one) => !one.teamID).map((one) => one.agentId) } })
      .select("firstName lastName type")
      .lean(),
  ]);
  const names = await memberNames(members);
  return ({ teamID, agentId }: CompanyRow): PendingPayroll["responsible"] => {
    if (teamID) return { name: names.get(String(teamID)) ?? "", title: "team" };
    const owner = owners.find(({ _id }) => isSameId(_id, agentId));
    return { name: fullName(owner), title: owner?.type === "employer" ? "employer" : "agent" };
  };
}

/** Most urgent first. */
export async function pendingPayrolls(
  data: CompanyData,
  limit: number,
  today = clock.today(),
): Promise<{ items: PendingPayroll[] }> {
  const pending = await withoutRun(await scheduledCompanies(data, today));
  if (pending.length === 0) return { items: [] };
  const lastPaid = await data.lastPayDates();
  const shown = pending
    .map(({ company, period, employeeCount }) => {
      const last = lastPaid.get(String(company._id));
      const dueDate = dueDateOf(period, last) ?? period.end;
      const name = company.companyName ?? "";
      return {
        company,
        name,
        employeeCount,
        dueDate,
        lateFrom: lateFrom(dueDate, period.freq, last),
      };
    })
    .toSorted((a, b) => a.dueDate.localeCompare(b.dueDate) || a.name.localeCompare(b.name, "en-GB"))
    .slice(0, limit);
  const responsibleOf = await responsiblePeople(shown.map(({ company }) => company));
  const items = shown.map(({ company, name, employeeCount, ...days }) => {
    const responsible = responsibleOf(company);
    return {
      companyId: String(company._id),
      companyName: name,
      companyCode: initialsOf(name),
      companyType: company.companyType ?? "",
      employeeCount,
      responsible,
      teamMembers: company.teamID && responsible.name ? [{ name: responsible.name }] : [],
      ...days,
    };
  });
  return { items };
}
