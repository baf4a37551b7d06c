/** The company reads that two cards share. A loader lives for one request and runs each read at most once. */
import type { Day } from "@quorvex/contracts/payPeriod";
import {
  type CurrentPeriod,
  currentPeriod,
  dueDateOf,
  nextPayday,
  paydaysOfGroups,
  usualNextPayday,
} from "@quorvex/rules/calendar/payPeriodDue";
import type { Types } from "mongoose";
import { clock } from "../../platform/clock.ts";
import { groupBy } from "../../platform/groupBy.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { readLastPaydays } from "../../workforce/payrollHistory/paydays.ts";
import type { Scope } from "../viewer.ts";
import { withoutDeclared } from "./declaredMonths.ts";

export type CompanyRow = Pick<
  Company,
  "_id" | "companyName" | "companyType" | "agentId" | "teamID" | "rtiSettings"
>;

interface EmployeeGroup {
  _id: { company: Types.ObjectId; freq?: string | null; leaver?: boolean | null };
  count: number;
}

/** A company's employees of one pay frequency: they have a payday of their own. */
export interface PayGroup {
  company: CompanyRow;
  /** Of the whole company, active leavers included. */
  employeeCount: number;
  period: CurrentPeriod;
  /** The last ones, oldest first. */
  paydays: readonly Day[];
  /** The payday of the next pay run, or the period's last day if that payday isn't known. */
  dueDate: Day;
}

export function isPaydayKnown({ period, paydays, dueDate }: PayGroup): boolean {
  return dueDate === usualNextPayday(paydays, period.freq);
}

/** Nobody was paid lately, so `dueDate` is no payday. Quarterly and rarer pay never has a regular one. */
export function isPaydayUnknown(group: PayGroup): boolean {
  return nextPayday(group.dueDate, group.period.freq) !== null && !isPaydayKnown(group);
}

export interface CompanyData {
  /** The scope's active companies. */
  companies(): Promise<CompanyRow[]>;
  payGroups(): Promise<PayGroup[]>;
}

function memoised<T>(read: () => Promise<T>): () => Promise<T> {
  let result: Promise<T> | undefined;
  return () => (result ??= read());
}

/** Active employees, counted by pay frequency and leaver flag. */
async function readEmployeeGroups(companyIds: Types.ObjectId[]): Promise<EmployeeGroup[]> {
  if (companyIds.length === 0) return [];
  const _id = { company: "$companyId", freq: "$payrollType", leaver: "$leavingDetails.status" };
  return Employees.aggregate<EmployeeGroup>([
    { $match: { companyId: { $in: companyIds }, status: "active" } },
    { $group: { _id, count: { $sum: 1 } } },
  ]);
}

async function readPayGroups(companies: readonly CompanyRow[], today: Day): Promise<PayGroup[]> {
  const ids = companies.map(({ _id }) => _id);
  const [employeeGroups, paydaysOf] = await Promise.all([
    readEmployeeGroups(ids),
    readLastPaydays(ids, today),
  ]);
  const employees = groupBy(employeeGroups, ({ _id }) => String(_id.company));
  const groups = companies.flatMap((company) => {
    const id = String(company._id);
    const byFrequency: Record<string, number> = {};
    let employeeCount = 0;
    for (const { _id, count } of employees.get(id) ?? []) {
      employeeCount += count;
      if (_id.freq && _id.leaver !== true) {
        byFrequency[_id.freq] = (byFrequency[_id.freq] ?? 0) + count;
      }
    }
    const paydaysOfFreq = paydaysOfGroups(byFrequency, paydaysOf.get(id) ?? {}, today);
    return Object.entries(paydaysOfFreq).flatMap(([freq, paydays]) => {
      const period = currentPeriod(today, freq);
      return period
        ? [{ company, employeeCount, period, paydays, dueDate: dueDateOf(period, paydays, today) }]
        : [];
    });
  });
  return withoutDeclared(groups, today);
}

export function companyData(
  { companyFilter }: { companyFilter: Scope["companyFilter"] | { _id: Types.ObjectId } },
  today = clock.today(),
): CompanyData {
  const companies = memoised<CompanyRow[]>(() =>
    Companies.find({ ...companyFilter, status: "active" })
      .select("companyName companyType agentId teamID rtiSettings.payePaymentFrequency")
      .lean()
      .exec(),
  );
  return {
    companies,
    payGroups: memoised(async () => readPayGroups(await companies(), today)),
  };
}
