/** The companies whose next pay run isn't made, not even as a draft, and the runs that are made and not with HMRC. */
import type { PendingPayroll, PendingPayrolls } from "@quorvex/contracts/api/dashboard";
import type { Day } from "@quorvex/contracts/payPeriod";
import { lastBankingDay } from "@quorvex/rules/calendar/bankHolidays";
import { addDays } from "@quorvex/rules/calendar/days";
import { isPaidIn, lateFrom, paydaysWithoutRun } from "@quorvex/rules/calendar/payPeriodDue";
import { SOON_DAYS } from "@quorvex/rules/notifications/payRunRules";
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

/** No bank pays at a weekend or on a bank holiday: people are paid before it, so the day before counts. */
function isNear(one: Pick<PendingPayroll, "dueDate" | "isPaydayUnknown">, today: Day): boolean {
  return !one.isPaydayUnknown && lastBankingDay(one.dueDate) <= addDays(today, SOON_DAYS);
}

/**
 * The groups that aren't paid in their pay period, and of the others those whose next payday comes soon, or before that of one of
 * these: the first in the list have to be the most urgent.
 */
function runsToDo(groups: readonly PayGroup[], today: Day): PayGroup[] {
  const isUnpaid = ({ period, settled }: PayGroup) => !isPaidIn(period, settled);
  const withPayday = groups.filter(isPaydayKnown);
  const unpaidUntil = withPayday.filter(isUnpaid).map(({ dueDate }) => dueDate);
  const until = [addDays(today, SOON_DAYS), ...unpaidUntil].toSorted().at(-1) ?? today;
  return groups.filter(
    (group) =>
      isUnpaid(group) || (withPayday.includes(group) && lastBankingDay(group.dueDate) <= until),
  );
}

/** A missed payday doesn't hide those after it. */
function paydaysToDo(group: PayGroup, today: Day): Day[] {
  const { dueDate, paydays, period, isDeclared, hasCeasedBefore } = group;
  const until = addDays(today, SOON_DAYS);
  const near = isPaydayKnown(group)
    ? paydaysWithoutRun(paydays, period.freq, until, isDeclared, today)
    : [];
  return near.length > 0 ? near.filter((day) => !hasCeasedBefore(day)) : [dueDate];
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

const MAX_UNSENT = 12;

async function unsentRuns(data: CompanyData): Promise<PendingPayrolls["unsent"]> {
  const [runs, companies] = await Promise.all([data.unsentRuns(), data.companies()]);
  if (runs.length === 0) return undefined;
  const names = new Map(companies.map(({ _id, companyName = "" }) => [String(_id), companyName]));
  const items = runs.slice(0, MAX_UNSENT).map(({ _id, company, payDate, submissionStatus }) => ({
    id: String(_id),
    companyId: String(company),
    companyName: names.get(String(company)) ?? "",
    payDate,
    status: submissionStatus,
  }));
  return { items, more: runs.length - items.length };
}

/** Most urgent first, each company once: its next payday follows when this one has its run. */
function companiesToDo(groups: readonly PayGroup[], today: Day) {
  const byDueDate = runsToDo(groups, today)
    .flatMap((group) => {
      const { company, period, employeeCount, paydays } = group;
      return paydaysToDo(group, today).map((dueDate) => ({
        company,
        name: company.companyName ?? "",
        employeeCount,
        dueDate,
        lateFrom: lateFrom(dueDate, period.freq, paydays),
        ...(isPaydayUnknown(group) && { isPaydayUnknown: true as const }),
      }));
    })
    .toSorted(
      (a, b) =>
        lastBankingDay(a.dueDate).localeCompare(lastBankingDay(b.dueDate)) ||
        a.name.localeCompare(b.name, "en-GB"),
    );
  const ofCompanies = groupBy(byDueDate, ({ company }) => String(company._id)).values();
  return [...ofCompanies].flatMap(([first, ...others]) => {
    if (!first) return [];
    const near = others.filter((one) => isNear(one, today) && one.dueDate !== first.dueDate);
    const alsoDue = [...new Set(near.map(({ dueDate }) => dueDate))];
    return [{ ...first, ...(alsoDue.length > 0 && { alsoDue }) }];
  });
}

export async function pendingPayrolls(
  data: CompanyData,
  limit: number,
  today = clock.today(),
): Promise<PendingPayrolls> {
  const next = companiesToDo(await data.payGroups(), today);
  const shown = next.slice(0, limit);
  const soon = next.slice(limit).filter((one) => isNear(one, today));
  const until = soon
    .map(({ dueDate }) => dueDate)
    .toSorted()
    .at(-1);
  const unsent = await unsentRuns(data);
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
  return {
    items,
    ...(until && { moreSoon: { count: soon.length, until } }),
    ...(unsent && { unsent }),
  };
}
