/** What an hours file is checked against: the company's employees, and where else the user has people. */
import { createHash } from "node:crypto";
import type { DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { overlaps } from "@quorvex/rules/calendar/payPeriods";
import type { ImportEmployee } from "@quorvex/rules/hoursImport/checkedHours";
import { ninoKey } from "@quorvex/rules/hoursImport/matchEmployees";
import type { ValidationFacts } from "@quorvex/rules/hoursImport/validateRecords";
import { nmwBlocks } from "@quorvex/rules/taxYear/taxYearConfig";
import type { Types } from "mongoose";
import { buildCompanyScopeFilter } from "../../../core/access/companyAccess.ts";
import { payableFilter } from "../../employees/payrollCreate/payableEmployees.ts";
import { findPayrollsWithBatch } from "../../payrollHistory/payrollOccupancy.ts";
import { rangeOfPayroll } from "../../payrollHistory/samePeriodGuard.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import type { ImportContext } from "../importContext.ts";

export type StoredImportEmployee = ImportEmployee & {
  _id: Types.ObjectId;
  includeExtrasInHoliday?: boolean;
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
 * A hash of the fields that the import depends on. `updatedAt` is excluded, because every pay run also
 * increments a counter in the record.
 */
export function recordKey({ updatedAt: _time, ...read }: StoredImportEmployee): string {
  const fields = Object.entries(read).toSorted(([a], [b]) => (a < b ? -1 : 1));
  return createHash("sha256").update(JSON.stringify(fields)).digest("base64");
}

/** Maps each given NI number to the name of another company of the user that employs the person. */
export async function otherCompanyNinos(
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

/**
 * The employees already in a pay run for these days. Among accepted runs, only one with hour lines shows for
 * certain which days it paid; importing a file twice would pay them again on the next payday.
 */
async function openPayrollIds(
  companyId: Types.ObjectId,
  employeeIds: readonly Types.ObjectId[],
  period: DayRange,
): Promise<Set<string>> {
  const payrollsIn = (path: string) =>
    findPayrollsWithBatch({
      companyId,
      employeeIds,
      select: ["payment.hoursPeriod", "payment.coveredRange", "payment.hourLines.kind"],
      filter: {
        "payment.leaverOnly": { $ne: true },
        [`${path}.start`]: { $lte: period.end },
        [`${path}.end`]: { $gte: period.start },
      },
    });
  // Each has an index. Asked for together, the database would read the company's whole history.
  const pairs = await Promise.all(["payment.hoursPeriod", "payment.period"].map(payrollsIn));
  const taken = pairs.flat().filter(({ payroll, batch }) => {
    const { hoursPeriod, hourLines = [] } = payroll.payment;
    const isSure = batch.submissionStatus !== "accepted" || hourLines.length > 0;
    return isSure && overlaps(hoursPeriod ?? rangeOfPayroll(payroll), period);
  });
  return new Set(taken.map(({ payroll }) => String(payroll.employee)));
}

export async function factsFor(
  ctx: ImportContext,
  employees: readonly StoredImportEmployee[],
  period: DayRange & { freq: PayFrequency },
  ninos: ReadonlySet<string>,
): Promise<ValidationFacts> {
  const ids = employees.map(({ _id }) => _id);
  const [otherCompanyByNino, open] = await Promise.all([
    otherCompanyNinos(ctx, ninos),
    openPayrollIds(ctx.company._id, ids, period),
  ]);
  return {
    period,
    employees,
    otherCompanyByNino,
    openPayrollIds: open,
    nmwBlocks: nmwBlocks(currentRates()),
  };
}
