/** What an hours file is checked against: the company's employees, and where else the user has people. */
import { createHash } from "node:crypto";
import type { DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { areSameWeeks } from "@quorvex/rules/hours/sameWeeks";
import type { ImportEmployee, PaidHours } from "@quorvex/rules/hoursImport/people/checkedHours";
import { importIdsOf } from "@quorvex/rules/hoursImport/cells/importIds";
import { ninoKey } from "@quorvex/rules/hoursImport/people/matchEmployees";
import type { ValidationFacts } from "@quorvex/rules/hoursImport/totals/validateRecords";
import { nmwBlocks } from "@quorvex/rules/taxYear/taxYearConfig";
import type { Types } from "mongoose";
import { buildCompanyScopeFilter } from "../../../core/access/companyAccess.ts";
import { payableFilter } from "../../employees/payrollCreate/payableEmployees.ts";
import { withEndedSickness } from "../../payrollHistory/endedSickness.ts";
import { findPayrollsWithBatch } from "../../payrollHistory/payrollOccupancy.ts";
import { rangeOfPayroll } from "../../payrollHistory/samePeriodGuard.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import {
  type TimesheetImportRecord,
  TimesheetImports,
} from "../../../records/workforce/timesheetImports.ts";
import { pick } from "../../../platform/database/pick.ts";
import { groupBy } from "../../../platform/groupBy.ts";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import { type ImportContext, sheetOf } from "../importContext.ts";

export type StoredImportEmployee = ImportEmployee & {
  _id: Types.ObjectId;
  includeExtrasInHoliday?: boolean;
  createdAt: Date;
  updatedAt: Date;
};

const EMPLOYEE_FIELDS = [
  "firstName",
  "lastName",
  "payrollId",
  "nicNumber",
  "dateOfBirth",
  "apprenticeStart",
  "salaryType",
  "hourlyPrice",
  "fixedSalary",
  "holidayBasis",
  "dateStarted",
  "includeExtrasInHoliday",
  "leavingDetails",
  "status",
  "statutorySickPay.absences",
  "hoursBand",
  "hoursTotal",
  "payrollType",
  "director.code",
  "jobTitle",
  "offPayrollWorker",
  "pensionPayee",
  "nmwContract",
  "createdAt",
  "updatedAt",
].join(" ");

/** The company's payable employees, optionally limited to `ids`. */
export function importEmployees(
  companyId: Types.ObjectId,
  ids?: readonly Types.ObjectId[],
): Promise<StoredImportEmployee[]> {
  return Employees.find(payableFilter(companyId, ids))
    .select(EMPLOYEE_FIELDS)
    .sort({ _id: 1 })
    .batchSize(1_000)
    .lean<StoredImportEmployee[]>();
}

/**
 * A hash of the fields that the hours' pay depends on. `updatedAt` is excluded, because every pay run also
 * increments a counter in the record.
 */
export function recordKey({
  createdAt: _created,
  updatedAt: _time,
  dateStarted: _started,
  ...read
}: StoredImportEmployee): string {
  const fields = Object.entries(read).toSorted(([a], [b]) => (a < b ? -1 : 1));
  return createHash("sha256").update(JSON.stringify(fields)).digest("base64");
}

/** Maps each given NI number to the name of another company of the user that employs the person. */
async function otherCompanyNinos(
  { company, userId, userType }: ImportContext,
  ninos: ReadonlySet<string>,
): Promise<Map<string, string>> {
  const found = new Map<string, string>();
  if (ninos.size === 0) return found;
  const others = await Companies.find({
    ...buildCompanyScopeFilter(userId, userType),
    _id: { $ne: company._id },
  })
    .select("companyName")
    .lean<{ _id: Types.ObjectId; companyName?: string }[]>();
  const names = new Map(others.map(({ _id, companyName }) => [String(_id), companyName ?? ""]));
  const people = Employees.find({
    companyId: { $in: others.map(({ _id }) => _id) },
    nicNumber: { $gt: "" },
  })
    .select("companyId nicNumber")
    .lean<{ companyId: Types.ObjectId; nicNumber: string }>()
    .cursor({ batchSize: 1_000 });
  for await (const { companyId, nicNumber } of people) {
    const key = ninoKey(nicNumber);
    if (key === null || !ninos.has(key) || found.has(key)) continue;
    found.set(key, names.get(String(companyId)) ?? "");
  }
  return found;
}

interface PaidBefore extends PaidHours {
  employeeId: string;
}

const HOURS_FIELDS = [
  "payment.hoursPeriod",
  "payment.coveredRange",
  "payment.hourLines.kind",
  "payment.hoursByDate",
] as const;

/** The payments of imported hours that were worked in these days. Nobody knows the days of typed ones. */
async function importedHoursIn(
  companyId: Types.ObjectId,
  employeeIds: readonly Types.ObjectId[],
  period: DayRange,
) {
  const payrollsIn = (path: string) =>
    findPayrollsWithBatch({
      companyId,
      employeeIds,
      select: HOURS_FIELDS,
      filter: {
        "payment.leaverOnly": { $ne: true },
        [`${path}.start`]: { $lte: period.end },
        [`${path}.end`]: { $gte: period.start },
      },
    });
  // Each has an index. Asked for together, the database would read the company's whole history.
  const pairs = await Promise.all(["payment.hoursPeriod", "payment.period"].map(payrollsIn));
  return pairs.flat().filter(({ payroll }) => payroll.payment.hourLines?.length);
}

interface ImportedFile extends Pick<TimesheetImportRecord, "_id" | "file" | "period"> {
  /** Its rows don't say on which days the hours were worked. */
  isUndated: boolean;
}

/**
 * Whom a run has paid from the same sheet of the same file: without dates, nothing else shows that hours are paid again. With dates,
 * it can have had another week.
 */
async function paidFromFile(
  companyId: Types.ObjectId,
  employeeIds: readonly Types.ObjectId[],
  period: DayRange,
  { _id, file, isUndated }: ImportedFile,
): Promise<PaidBefore[]> {
  const { sha256, name } = file ?? {};
  if (!sha256) return [];
  const imports = await pick(TimesheetImports, ["appliedBatchId", "file.sheet"]).find({
    companyId,
    _id: { $ne: _id },
    ...(!isUndated && {
      "period.start": { $lte: period.end },
      "period.end": { $gte: period.start },
    }),
    status: "applied",
    "file.sha256": sha256,
    "file.name": name,
  });
  const earlier = imports.filter((imp) => sheetOf(imp) === sheetOf({ file }));
  const ids = new Set(earlier.map((imp) => String(imp._id)));
  if (ids.size === 0) return [];
  const pairs = await findPayrollsWithBatch({
    companyId,
    employeeIds,
    select: ["payment.hourLines", "payment.timesheetImportId"],
    filter: { batchId: { $in: earlier.flatMap(({ appliedBatchId }) => appliedBatchId ?? []) } },
  });
  const paid = pairs.flatMap(({ payroll: { employee, payment }, batch }) => {
    const own = importIdsOf(payment);
    const isSame = own.length === 0 || own.some((id) => ids.has(id));
    return payment.hourLines?.length && isSame
      ? { employeeId: String(employee), run: batch.batchId, isSameFile: true as const }
      : [];
  });
  // Whoever was paid from it twice has the same hours each time.
  return [...groupBy(paid, ({ employeeId }) => employeeId).values()].flatMap((own) =>
    own.length === 1 ? own : [],
  );
}

type WorkPeriod = DayRange & { freq: PayFrequency };

/** Without dates, the payday's own period is only a guess. Another one is what the file or the clerk says. */
function isPeriodKnown({ isUndated, period }: ImportedFile, { start, freq }: WorkPeriod): boolean {
  const payDate = period?.payDate;
  return isUndated && payDate !== undefined && periodRange(payDate, freq).start !== start;
}

async function paidBefore(
  companyId: Types.ObjectId,
  employeeIds: readonly Types.ObjectId[],
  period: WorkPeriod,
  imp: ImportedFile,
): Promise<PaidBefore[]> {
  const [fromFile, inPeriod] = await Promise.all([
    paidFromFile(companyId, employeeIds, period, imp),
    importedHoursIn(companyId, employeeIds, period),
  ]);
  const ofDays = inPeriod.flatMap(({ payroll, batch }) => {
    const { hoursByDate = [], hoursPeriod = rangeOfPayroll(payroll) } = payroll.payment;
    const paid = { employeeId: String(payroll.employee), run: batch.batchId };
    if (isPeriodKnown(imp, period)) return areSameWeeks(hoursPeriod, period) ? paid : [];
    return {
      ...paid,
      days: new Set(hoursByDate.flatMap((day) => (day.centi > 0 ? day.date : []))),
    };
  });
  return [...fromFile, ...ofDays];
}

/** `imp` is missing for hours from the phone: `checkedPhoneTotals` has left out those of days that were paid before. */
export async function factsFor(
  ctx: ImportContext,
  employees: readonly StoredImportEmployee[],
  period: WorkPeriod,
  ninos: ReadonlySet<string>,
  imp?: ImportedFile,
): Promise<ValidationFacts> {
  const ids = employees.map(({ _id }) => _id);
  const [otherCompanyByNino, paid, current] = await Promise.all([
    otherCompanyNinos(ctx, ninos),
    imp ? paidBefore(ctx.company._id, ids, period, imp) : [],
    withEndedSickness(ctx.company._id, employees),
  ]);
  return {
    period,
    employees: current,
    otherCompanyByNino,
    paidHours: groupBy(paid, ({ employeeId }) => employeeId),
    nmwBlocks: nmwBlocks(currentRates()),
  };
}
