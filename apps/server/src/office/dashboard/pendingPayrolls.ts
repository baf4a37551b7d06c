/** The companies with employees who have no pay run yet, not even a draft, in the pay period that they are in. */
import type { PendingPayroll } from "@quorvex/contracts/api/dashboard";
import { lateFrom } from "@quorvex/rules/calendar/payPeriodDue";
import { taxMonth } from "@quorvex/rules/calendar/taxCalendar";
import { taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import { fullName } from "../../core/audit/actor.ts";
import { clock } from "../../platform/clock.ts";
import { groupBy } from "../../platform/groupBy.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { EpsSubmissions, REPORTED } from "../../records/hmrc/epsSubmissions.ts";
import { coveredMonths } from "../inbox/scanner/companyFacts.ts";
import { memberNames } from "../memberNames.ts";
import { type CompanyData, type CompanyRow, type PayGroup, payGroups } from "./companyData.ts";

/** "Acme" gives "AC", "Acme Payroll Ltd" gives "AP". */
export function initialsOf(companyName: string): string {
  const [first, second] =
    companyName.match(/[\p{L}\p{N}]+/gu)?.map((word) => Array.from(word)) ?? [];
  if (!first) return "—";
  return (second ? [first[0], second[0]] : first.slice(0, 2)).join("").toLocaleUpperCase("en-GB");
}

function hasRun({ paydays, period: { start, end } }: PayGroup): boolean {
  return paydays.some((day) => day >= start && day <= end);
}

/** A payday that was missed is due no more once an EPS has told HMRC that nobody was paid in its month. */
async function withoutDeclared(due: readonly PayGroup[]): Promise<PayGroup[]> {
  const missed = due.filter(({ dueDate, period }) => dueDate < period.start);
  if (missed.length === 0) return [...due];
  const epss = await EpsSubmissions.find({
    company: { $in: missed.map(({ company }) => company._id) },
    taxYearStart: { $gte: Math.min(...missed.map(({ dueDate }) => taxYearStartOf(dueDate))) - 1 },
    submissionStatus: { $in: REPORTED },
  })
    .select("company taxYearStart content resolved")
    .lean();
  return due.map((one) => {
    const own = epss.filter(({ company }) => isSameId(company, one.company._id));
    const isDeclared =
      missed.includes(one) &&
      coveredMonths(own, taxYearStartOf(one.dueDate)).includes(taxMonth(one.dueDate));
    return isDeclared ? { ...one, dueDate: one.period.end } : one;
  });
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
  const groups = await payGroups(data, today);
  const pending = await withoutDeclared(groups.filter((group) => !hasRun(group)));
  const byDueDate = pending
    .map(({ company, period, employeeCount, dueDate, paydays }) => ({
      company,
      name: company.companyName ?? "",
      employeeCount,
      dueDate,
      lateFrom: lateFrom(dueDate, period.freq, paydays.at(-1)),
    }))
    .toSorted(
      (a, b) => a.dueDate.localeCompare(b.dueDate) || a.name.localeCompare(b.name, "en-GB"),
    );
  // A company's next payday follows when this one has its run.
  const shown = [...groupBy(byDueDate, ({ company }) => String(company._id)).values()]
    .flatMap(([first]) => first ?? [])
    .slice(0, limit);
  if (shown.length === 0) return { items: [] };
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
