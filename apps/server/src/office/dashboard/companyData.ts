/** The company reads that two cards share. A loader lives for one request and runs each read at most once. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { addDays } from "@quorvex/rules/calendar/days";
import {
  type CurrentPeriod,
  currentPeriod,
  isPaidIn,
  MISSED_PAYDAY_DAYS,
  nextPayday,
  nextRunDate,
  paydaysOfGroups,
  withDeclared,
} from "@quorvex/rules/calendar/payPeriodDue";
import { LEAVER_RUN } from "@quorvex/contracts/payRun";
import { nextPaydayOf } from "@quorvex/rules/calendar/usualPaydays";
import {
  countsByFrequency,
  type PaidGroup,
  staffedPaydays,
} from "@quorvex/rules/notifications/payGroups";
import { taxMonthRange, taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { clock } from "../../platform/clock.ts";
import { groupBy } from "../../platform/groupBy.ts";
import { CHECKABLE, IN_FLIGHT, PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { readLastPaydays } from "../../workforce/payrollHistory/paydays.ts";
import { replacedRuns } from "../../workforce/payrollHistory/replacedPayrolls.ts";
import type { Scope } from "../viewer.ts";
import { type Excuses, readExcuses } from "./excuses.ts";

export type CompanyRow = Pick<
  Company,
  "_id" | "companyName" | "companyType" | "agentId" | "teamID" | "rtiSettings" | "schemeCeased"
>;

interface EmployeeGroup {
  _id: Omit<PaidGroup, "count"> & { company: Types.ObjectId; leaver?: boolean | null };
  count: number;
  dateStarted?: Date | null;
  dateOfLeaving?: Date | null;
}

/** A company's employees of one pay frequency: they have a payday of their own. */
export interface PayGroup extends Excuses {
  company: CompanyRow;
  /** Of the whole company, active leavers included. */
  employeeCount: number;
  period: CurrentPeriod;
  /** The last ones, oldest first. */
  paydays: readonly Day[];
  /** The last paydays, and those after them on which nobody is paid, as an EPS declares. */
  settled: readonly Day[];
  /** The usual payday after them. */
  next: Day | null;
  /** The payday of the next pay run, or the period's last day if that payday isn't known. */
  dueDate: Day;
}

export function isPaydayKnown({ next, dueDate }: PayGroup): boolean {
  return dueDate === next;
}

/** Nobody was paid lately, so `dueDate` is no payday. Quarterly and rarer pay never has a regular one. */
export function isPaydayUnknown(group: PayGroup): boolean {
  return nextPayday(group.dueDate, group.period.freq) !== null && !isPaydayKnown(group);
}

export interface UnsentRun {
  _id: Types.ObjectId;
  company: Types.ObjectId;
  payDate: Day;
  submissionStatus: SubmissionStatus;
}

export interface CompanyData {
  /** The scope's active companies. */
  companies(): Promise<CompanyRow[]>;
  payGroups(): Promise<PayGroup[]>;
  /**
   * The pay runs that are made, but that HMRC doesn't have, and from their payday those that it hasn't answered, without very old
   * ones. Earliest payday first.
   */
  unsentRuns(): Promise<UnsentRun[]>;
}

function memoised<T>(read: () => Promise<T>): () => Promise<T> {
  let result: Promise<T> | undefined;
  return () => (result ??= read());
}

/** Active employees, counted by what decides on their paydays. */
async function readEmployeeGroups(companyIds: Types.ObjectId[]): Promise<EmployeeGroup[]> {
  if (companyIds.length === 0) return [];
  const ifIrregular = (field: string) => ({ $cond: ["$irregularPayment", field, null] });
  const _id = {
    company: "$companyId",
    payrollType: "$payrollType",
    leaver: "$leavingDetails.status",
    irregularPayment: "$irregularPayment",
    jobTitle: ifIrregular("$jobTitle"),
    director: ifIrregular("$director"),
  };
  return Employees.aggregate<EmployeeGroup>([
    { $match: { companyId: { $in: companyIds }, status: "active" } },
    {
      $group: {
        _id,
        count: { $sum: 1 },
        dateStarted: { $min: { $ifNull: ["$dateStarted", new Date(0)] } },
        dateOfLeaving: { $max: "$leavingDetails.dateOfLeaving" },
      },
    },
  ]);
}

/** An annual scheme pays on any day of one tax month, as the inbox names it. */
function annualPeriod(today: Day, payMonth: number): CurrentPeriod {
  return { freq: "MA", ...taxMonthRange(taxYearStartOf(today), payMonth) };
}

/** What is missing after the month is left to its EPS. */
function isAnnualRunSettled(
  period: CurrentPeriod,
  paydays: readonly Day[],
  isDeclared: Excuses["isDeclared"],
  today: Day,
): boolean {
  return period.end < today || isPaidIn(period, paydays) || isDeclared(period.end);
}

async function readPayGroups(companies: readonly CompanyRow[], today: Day): Promise<PayGroup[]> {
  const ids = companies.map(({ _id }) => _id);
  const [employeeGroups, paydaysOf, excusesOf] = await Promise.all([
    readEmployeeGroups(ids),
    readLastPaydays(ids, today),
    readExcuses(companies, today),
  ]);
  const employees = groupBy(employeeGroups, ({ _id }) => String(_id.company));
  return companies.flatMap((company) => {
    const id = String(company._id);
    const groups = (employees.get(id) ?? []).map(({ _id, ...group }) => ({ ..._id, ...group }));
    const employeeCount = groups.reduce((sum, { count }) => sum + count, 0);
    const annualPayMonth = company.rtiSettings?.annualScheme?.payMonth ?? null;
    const byFrequency = countsByFrequency(
      groups.filter(({ leaver }) => leaver !== true),
      annualPayMonth !== null,
    );
    const excuses = excusesOf(company);
    const { isDeclared } = excuses;
    const isStaffed = staffedPaydays(
      groups.map(({ leaver, dateOfLeaving, ...group }) => ({
        ...group,
        ...(leaver && { dateOfLeaving }),
      })),
    );
    const paydaysOfFreq = paydaysOfGroups(byFrequency, paydaysOf.get(id) ?? {}, today, isStaffed);
    return Object.entries(paydaysOfFreq).flatMap(([freq, paydays]) => {
      const period =
        annualPayMonth === null ? currentPeriod(today, freq) : annualPeriod(today, annualPayMonth);
      if (!period) return [];
      const settled = withDeclared(paydays, period.freq, isDeclared);
      const next = nextPaydayOf(settled, period.freq, today)?.payday ?? null;
      const dueDate = nextRunDate(period, settled, today);
      if (excuses.hasCeasedBefore(dueDate)) return [];
      const isAnnual = annualPayMonth !== null;
      if (isAnnual && isAnnualRunSettled(period, paydays, isDeclared, today)) return [];
      return [{ company, employeeCount, period, paydays, ...excuses, settled, next, dueDate }];
    });
  });
}

/**
 * As far back as missed paydays count: an older run would hide the coming deadlines, and the inbox still names it. A rejected run
 * is left out once other runs have paid its people, which takes reading all their payments since. The worker sends the
 * corrections of closed years, and an FPS that reports only a leaver pays nobody.
 */
async function readUnsentRuns(companies: readonly CompanyRow[], today: Day): Promise<UnsentRun[]> {
  const runs = await PayrollBatches.find({
    company: { $in: companies.map(({ _id }) => _id) },
    payDate: { $gte: addDays(today, -MISSED_PAYDAY_DAYS) },
    $or: [
      { submissionStatus: { $in: CHECKABLE } },
      { submissionStatus: { $in: IN_FLIGHT }, payDate: { $lte: today } },
    ],
    "closedYearCorrection.sourceBatchId": null,
    batchId: { $not: new RegExp(`^${LEAVER_RUN}`, "u") },
  })
    .sort({ payDate: 1 })
    .select("company payDate submissionStatus")
    .lean<UnsentRun[]>();
  const rejected = runs.filter(({ submissionStatus }) => submissionStatus === "rejected");
  const replaced = await replacedRuns(
    { $in: rejected.map(({ company }) => idText(company)) },
    rejected.map(({ _id }) => _id),
  );
  return runs.filter(({ _id }) => !replaced.has(idText(_id)));
}

export function companyData(
  { companyFilter }: { companyFilter: Scope["companyFilter"] | { _id: Types.ObjectId } },
  today = clock.today(),
): CompanyData {
  const companies = memoised<CompanyRow[]>(() =>
    Companies.find({ ...companyFilter, status: "active" })
      .select(
        "companyName companyType agentId teamID rtiSettings.hmrcPaymentFrequency rtiSettings.payePaymentFrequency rtiSettings.frequencyChanges rtiSettings.annualScheme schemeCeased",
      )
      .lean()
      .exec(),
  );
  return {
    companies,
    payGroups: memoised(async () => readPayGroups(await companies(), today)),
    unsentRuns: memoised(async () => readUnsentRuns(await companies(), today)),
  };
}
