/** The companies whose next pay run isn't made, not even as a draft. */
import type { PendingPayroll, PendingPayrolls } from "@quorvex/contracts/api/dashboard";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { isPaidIn, lateFrom } from "@quorvex/rules/calendar/payPeriodDue";
import { fullName } from "../../core/audit/actor.ts";
import { clock } from "../../platform/clock.ts";
import { groupBy } from "../../platform/groupBy.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { memberNames } from "../memberNames.ts";
import {
  type CompanyData,
  type CompanyRow,
  isPaydayKnown,
  isPaydayUnknown,
  type PayGroup,
} from "./companyData.ts";

/** "Acme" gives "AC", "Acme Payroll Ltd" gives "AP". */
export function initialsOf(companyName: string): string {
  const [first, second] =
    companyName.match(/[\p{L}\p{N}]+/gu)?.map((word) => Array.from(word)) ?? [];
  if (!first) return "—";
  return (second ? [first[0], second[0]] : first.slice(0, 2)).join("").toLocaleUpperCase("en-GB");
}

/** As long before a payday as the inbox names it. */
const SOON_DAYS = 3;

/**
 * The groups that aren't paid in their pay period, and of the others those whose next payday comes soon, or before that of one of
 * these: the first in the list have to be the most urgent.
 */
function runsToDo(groups: readonly PayGroup[], today: Day): PayGroup[] {
  const isUnpaid = ({ period, paydays }: PayGroup) => !isPaidIn(period, paydays);
  const withPayday = groups.filter(isPaydayKnown);
  const unpaidUntil = withPayday.filter(isUnpaid).map(({ dueDate }) => dueDate);
  const until = [addDays(today, SOON_DAYS), ...unpaidUntil].toSorted().at(-1) ?? today;
  return groups.filter(
    (group) => isUnpaid(group) || (withPayday.includes(group) && group.dueDate <= until),
  );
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
): Promise<PendingPayrolls> {
  const byDueDate = runsToDo(await data.payGroups(), today)
    .map((group) => {
      const { company, period, employeeCount, dueDate, paydays } = group;
      return {
        company,
        name: company.companyName ?? "",
        employeeCount,
        dueDate,
        lateFrom: lateFrom(dueDate, period.freq, paydays),
        ...(isPaydayUnknown(group) && { isPaydayUnknown: true as const }),
      };
    })
    .toSorted(
      (a, b) => a.dueDate.localeCompare(b.dueDate) || a.name.localeCompare(b.name, "en-GB"),
    );
  // A company's next payday follows when this one has its run.
  const next = [...groupBy(byDueDate, ({ company }) => String(company._id)).values()].flatMap(
    ([first]) => first ?? [],
  );
  const shown = next.slice(0, limit);
  if (shown.length === 0) return { items: [] };
  const soon = next
    .slice(limit)
    .filter((one) => !one.isPaydayUnknown && one.dueDate <= addDays(today, SOON_DAYS));
  const last = soon.at(-1);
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
  return { items, ...(last && { moreSoon: { count: soon.length, until: last.dueDate } }) };
}
