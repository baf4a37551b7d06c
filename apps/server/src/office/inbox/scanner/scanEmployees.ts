/** The employee scan. It covers the active companies that had a pay run in this tax year or the last. */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { taxYearFromStart, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import {
  type CheckedEmployee,
  employeeRules,
  type PaymentFacts,
} from "@quorvex/rules/notifications/employeeRules";
import { EMP_FAMILIES } from "@quorvex/rules/notifications/ruleItem";
import { isMarkOver } from "@quorvex/rules/paye/basisMark";
import { idText } from "@quorvex/rules/rti/fieldText";
import { leaveRange } from "@quorvex/rules/statutory/leaveDays";
import { type LeaveType, STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import type { Types } from "mongoose";
import { clock } from "../../../platform/clock.ts";
import { type Picked, pick } from "../../../platform/database/pick.ts";
import { groupBy } from "../../../platform/groupBy.ts";
import { P45Documents } from "../../../records/documents/p45Documents.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { employeeName } from "../../../workforce/employees/employeeName.ts";
import { byId, CURRENT_EMPLOYEE } from "./companyRecords.ts";
import { type Judge, runScan, type ScanResult } from "./ruleScan.ts";

/** How long a leaver is still checked for a missing P45. */
const LEAVER_DAYS = 120;

/**
 * Sick pay is kept apart: `sicknessOf` handles it, and its two fields are listed by hand below.
 */
const LEAVES = Object.values(STAT_TYPES);
const LEAVE_FIELDS = ["status", "startDate", "endDate", "totalWeeks", "finishDate"] as const;
/**
 * Both the database projection and the source of `ScannedEmployee`. A field that the functions
 * below come to read has to be added here first, or it isn't loaded.
 */
const FIELDS = [
  "companyId",
  "firstName",
  "lastName",
  "dateOfBirth",
  "paymentToANonIndividual",
  "pensionPayee",
  "nicCategory",
  "nicNumber",
  "taxCode",
  "basisNonCumulative",
  "basisNonCumulativeSetAt",
  "createdAt",
  "dateStarted",
  "starterType.source",
  "payrollType",
  "irregularPayment",
  "leavingDetails",
  "workplacePension",
  "openingYtd.lastPayDate",
  "statutorySickPay.status",
  "statutorySickPay.endDate",
  ...LEAVES.flatMap(({ record }) => LEAVE_FIELDS.map((field) => `${record}.${field}` as const)),
] as const;

type Id = Types.ObjectId;
type ScannedEmployee = Picked<Employee, (typeof FIELDS)[number]>;

/**
 * An active leave ends where `leaveRange` puts it. If that gives no end, or the leave isn't
 * active, the stored `finishDate` counts, and `endDate` only when there is no `finishDate`.
 */
function leaveOf(employee: ScannedEmployee, { key, record: type }: LeaveType) {
  const record = employee[type];
  const active = record?.status === true;
  const computedEnd = active ? leaveRange(key, record)?.end : undefined;
  return { type, active, end: computedEnd ?? toYmd(record?.finishDate ?? record?.endDate) };
}

/**
 * Has the same shape as the result of `leaveOf`, so that both fit in one list, but the end is
 * always the stored one.
 */
function sicknessOf({ statutorySickPay: record }: ScannedEmployee) {
  const active = record?.status === true;
  return { type: "statutorySickPay", active, end: toYmd(record?.endDate) } as const;
}

/**
 * Turns a stored record into the plain values that the rules take: dates become days, and a leaver
 * is null unless the leaving status is set.
 */
function checkedEmployee(employee: ScannedEmployee): CheckedEmployee {
  const { nicCategory, taxCode, workplacePension, leavingDetails: leaving } = employee;
  // Stays undefined if the employee has no such field, which is why `lacksPapers` compares it with
  // true.
  const isMarked = employee.basisNonCumulative && !isMarkOver(employee, clock.today());
  const payrollType = normaliseFreq(employee.payrollType);
  return {
    _id: String(employee._id),
    name: employeeName(employee),
    dob: toYmd(employee.dateOfBirth),
    nicCategory,
    nino: employee.nicNumber,
    taxCode,
    basisNonCumulative: isMarked,
    lacksPapers:
      isMarked === true && payrollType !== "IO" && employee.starterType?.source === "none",
    payrollType,
    irregularPayment: employee.irregularPayment,
    paymentToANonIndividual: employee.paymentToANonIndividual,
    pensionPayee: employee.pensionPayee,
    workplacePension,
    leaver: leaving?.status
      ? { date: toYmd(leaving.dateOfLeaving), reason: leaving.reasonForLeaving }
      : null,
    statutory: [...LEAVES.map((leave) => leaveOf(employee, leave)), sicknessOf(employee)],
  };
}

function readEmployees(companyIds: Id[], today: Day): Promise<ScannedEmployee[]> {
  // The limit is inclusive: on 2025-06-30 it reaches back 120 days, to leavers of 2025-03-02. A
  // leaver without a leaving date doesn't match this branch.
  const leftRecently = {
    "leavingDetails.status": true,
    "leavingDetails.dateOfLeaving": { $gte: new Date(addDays(today, -LEAVER_DAYS)) },
  };
  return pick(Employees, FIELDS).find({
    companyId: { $in: companyIds },
    $or: [CURRENT_EMPLOYEE, leftRecently],
  });
}

/** By employee: the number of their payrolls in these runs, and their last payday among them. */
async function payrollsIn(runs: readonly { batchId: string }[]) {
  // With no runs the `$in` list is empty and matches nothing, so every lookup finds no entry.
  return byId(
    await Payrolls.aggregate<{ _id: Id; count: number; last: Day }>([
      { $match: { multiPayrollId: { $in: runs.map(({ batchId }) => batchId) } } },
      { $group: { _id: "$employee", count: { $sum: 1 }, last: { $max: "$payment.paymentDate" } } },
    ]),
  );
}

/**
 * Reads the runs once, from the start of the last tax year, and derives the paying companies and
 * both payroll counts from them. For 2025-06-30 that start is 2024-04-06.
 */
async function readPayments(companyIds: Id[], today: Day) {
  const company = { $in: companyIds };
  const { startYear, start, end } = taxYearOf(today);
  const since = taxYearFromStart(startYear - 1).start;
  const runs = await PayrollBatches.find({ company, payDate: { $gte: since } })
    .select("company batchId submissionStatus payDate")
    // Otherwise the database may read the runs of all years.
    .sort({ company: 1, payDate: -1 })
    .allowDiskUse(true)
    .lean();
  // A run without a pay date becomes "" here, which sorts before any day and so drops out. A
  // payday still to come in this tax year is kept.
  const thisYear = runs.filter(({ payDate = "" }) => payDate >= start && payDate <= end);
  // The two sets answer different questions. Accepted runs of both years show whether and when
  // someone was paid; this year's runs count unless rejected, drafts included. An accepted payday
  // on 2025-02-28 and a draft for 2025-06-30 give `paidHere` true, `lastPaid` 2025-02-28 and
  // `payrollCount` 1.
  const [accepted, counted, p45s] = await Promise.all([
    payrollsIn(runs.filter(({ submissionStatus }) => submissionStatus === "accepted")),
    payrollsIn(thisYear.filter(({ submissionStatus }) => submissionStatus !== "rejected")),
    P45Documents.distinct("employee", { company }),
  ]);
  const withP45 = new Set(p45s.map(String));
  const factsOf = ({ _id, openingYtd }: ScannedEmployee): PaymentFacts => {
    const id = String(_id);
    // The later of the two counts, and days as text sort by date: 2025-05-30 here and 2025-04-30
    // in the opening figures give 2025-05-30. With neither, `lastPaid` is undefined.
    const paydays = [accepted.get(id)?.last, toYmd(openingYtd?.lastPayDate)];
    return {
      paidHere: accepted.has(id),
      lastPaid: paydays
        .filter((day) => typeof day === "string")
        .toSorted()
        .at(-1),
      payrollCount: counted.get(id)?.count ?? 0,
      hasP45: withP45.has(id),
    };
  };
  // A run of any status makes a company a paying one, even a draft or a rejected run.
  return { payingCompanies: new Set(runs.map((run) => idText(run.company))), factsOf };
}

/**
 * All reading is done here, so the judge it returns works from memory and needs no query per
 * employee.
 */
async function prepare(companyIds: Id[], today: Day): Promise<Judge> {
  const [employees, { payingCompanies, factsOf }] = await Promise.all([
    readEmployees(companyIds, today),
    readPayments(companyIds, today),
  ]);
  const staff = groupBy(employees, ({ companyId }) => idText(companyId));
  return ({ _id, companyName = "" }) => {
    const companyId = String(_id);
    // Null differs from an empty list: `runScan` then drops the company from those covered, and
    // its items are left to `resolveOutOfScope`. A paying company without staff gets an empty list
    // instead, and `applyVerdict` resolves what it still has open.
    if (!payingCompanies.has(companyId)) return null;
    const items = (staff.get(companyId) ?? []).flatMap((employee) => {
      const emp = checkedEmployee(employee);
      return employeeRules({ today, companyId, companyName, emp, facts: factsOf(employee) });
    });
    // No undecided keys: an open item of these families that the rules no longer return is
    // resolved.
    return { items };
  };
}

/**
 * Passes no `only`, so each run takes in every active company and ends with `resolveOutOfScope`.
 */
export function scanEmployees({ today = clock.today() } = {}): Promise<ScanResult> {
  return runScan({
    name: "employees",
    families: EMP_FAMILIES,
    prepare: (companyIds) => prepare(companyIds, today),
  });
}
