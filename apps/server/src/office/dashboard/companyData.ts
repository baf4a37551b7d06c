/** The company reads that two cards share. A loader lives for one request and runs each read at most once. */
import type { Day } from "@quorvex/contracts/payPeriod";
import {
  type CurrentPeriod,
  currentPeriod,
  dueDateOf,
  type Paydays,
  paydaysOfGroups,
} from "@quorvex/rules/calendar/payPeriodDue";
import type { Types } from "mongoose";
import { clock } from "../../platform/clock.ts";
import { groupBy } from "../../platform/groupBy.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { readPaydays } from "../paydays.ts";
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
  paydays(): Promise<Map<string, Paydays>>;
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
    paydays: memoised(async () => readPaydays(await ids(), clock.today())),
  };
}

/** A company's employees of one pay frequency: they have a payday of their own. */
export interface PayGroup {
  company: CompanyRow;
  /** Of the whole company, active leavers included. */
  employeeCount: number;
  period: CurrentPeriod;
  /** The last ones, oldest first. */
  paydays: readonly Day[];
  /** The payday of the next pay run. */
  dueDate: Day;
}

export async function payGroups(data: CompanyData, today: Day): Promise<PayGroup[]> {
  const employees = groupBy(await data.employeeGroups(), ({ _id }) => String(_id.company));
  const paydaysOf = await data.paydays();
  return (await data.companies()).flatMap((company) => {
    const id = String(company._id);
    const byFrequency: Record<string, number> = {};
    let employeeCount = 0;
    for (const { _id, count } of employees.get(id) ?? []) {
      employeeCount += count;
      if (_id.freq && _id.leaver !== true) {
        byFrequency[_id.freq] = (byFrequency[_id.freq] ?? 0) + count;
      }
    }
    const groups = paydaysOfGroups(byFrequency, paydaysOf.get(id) ?? {}, today);
    return Object.entries(groups).flatMap(([freq, paydays]) => {
      const period = currentPeriod(today, freq);
      return period
        ? [{ company, employeeCount, period, paydays, dueDate: dueDateOf(period, paydays, today) }]
        : [];
    });
  });
}
