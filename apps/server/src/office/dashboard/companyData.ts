/** The company reads that two cards share. A loader lives for one request and runs each read at most once. */
import type { Day } from "@quorvex/contracts/payPeriod";
import {
  companyFreq,
  type CurrentPeriod,
  currentPeriod,
} from "@quorvex/rules/calendar/payPeriodDue";
import type { Types } from "mongoose";
import { groupBy } from "../../platform/groupBy.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import type { Scope } from "../viewer.ts";

export type CompanyRow = Pick<
  Company,
  "_id" | "companyName" | "companyType" | "agentId" | "teamID" | "rtiSettings"
>;

interface EmployeeGroup {
  _id: { company: Types.ObjectId; freq?: string | null; leaver?: boolean | null };
  count: number;
}

export interface CompanyData {
  /** The scope's active companies. */
  companies(): Promise<CompanyRow[]>;
  /** Their active employees, counted by pay frequency and leaver flag. */
  employeeGroups(): Promise<EmployeeGroup[]>;
  /** By company id, whatever the status of the run. */
  lastPayDates(): Promise<Map<string, Day>>;
}

function memoised<T>(read: () => Promise<T>): () => Promise<T> {
  let result: Promise<T> | undefined;
  return () => (result ??= read());
}

async function readEmployeeGroups(companyIds: Types.ObjectId[]): Promise<EmployeeGroup[]> {
  if (companyIds.length === 0) return [];
  const _id = { company: "$companyId", freq: "$payrollType", leaver: "$leavingDetails.status" };
  return Employees.aggregate<EmployeeGroup>([
    { $match: { companyId: { $in: companyIds }, status: "active" } },
    { $group: { _id, count: { $sum: 1 } } },
  ]);
}

async function readLastPayDates(companyIds: Types.ObjectId[]): Promise<Map<string, Day>> {
  if (companyIds.length === 0) return new Map();
  const rows = await PayrollBatches.aggregate<{ _id: Types.ObjectId; last: Day }>([
    { $match: { company: { $in: companyIds }, payDate: { $type: "string" } } },
    { $group: { _id: "$company", last: { $max: "$payDate" } } },
  ]);
  return new Map(rows.map(({ _id, last }) => [String(_id), last]));
}

export function companyData({ companyFilter }: Scope): CompanyData {
  const companies = memoised<CompanyRow[]>(() =>
    Companies.find({ ...companyFilter, status: "active" })
      .select("companyName companyType agentId teamID rtiSettings.payePaymentFrequency")
      .lean()
      .exec(),
  );
  const ids = async () => (await companies()).map(({ _id }) => _id);
  return {
    companies,
    employeeGroups: memoised(async () => readEmployeeGroups(await ids())),
    lastPayDates: memoised(async () => readLastPayDates(await ids())),
  };
}

export interface ScheduledCompany {
  company: CompanyRow;
  period: CurrentPeriod;
  /** Active leavers included. */
  employeeCount: number;
}

/** The companies that have a pay period now: that of the frequency of most employees, leavers left out. */
export async function scheduledCompanies(
  data: CompanyData,
  today: Day,
): Promise<ScheduledCompany[]> {
  const groups = groupBy(await data.employeeGroups(), ({ _id }) => String(_id.company));
  return (await data.companies()).flatMap((company) => {
    const byFrequency: Record<string, number> = {};
    let employeeCount = 0;
    for (const { _id, count } of groups.get(String(company._id)) ?? []) {
      employeeCount += count;
      if (_id.freq && _id.leaver !== true) {
        byFrequency[_id.freq] = (byFrequency[_id.freq] ?? 0) + count;
      }
    }
    const period = currentPeriod(today, companyFreq(byFrequency));
    return period ? [{ company, period, employeeCount }] : [];
  });
}
