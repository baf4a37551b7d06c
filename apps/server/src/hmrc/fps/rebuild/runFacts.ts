/** The data for building and validating a run's FPS: its payrolls and the current records. */
import type { Employee, RecordId } from "@quorvex/contracts/employee";
import type { Payroll } from "@quorvex/contracts/payroll";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { employeeName } from "../../../workforce/employees/employeeName.ts";
import { payrollsOfRun } from "../../../workforce/payrollHistory/runLink.ts";
import { owedToHmrc } from "../../../workforce/payrollHistory/yearToDateChain.ts";
import type { Company } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { pick } from "../../../platform/database/pick.ts";

export type FpsRun = Pick<
  PayrollBatch,
  | "company"
  | "batchId"
  | "createdBy"
  | "payDate"
  | "finalSubmissionChoice"
  | "closedYearCorrection"
  | "unfinished"
> & { _id: RecordId };

/** The ids by which payrolls reference the run. */
export type RunLinks = Pick<FpsRun, "_id" | "batchId">;

export type RunPayroll = Omit<Payroll, "payslipHtml" | "undo"> & { _id: Types.ObjectId };

const EMPLOYEE_FIELDS = [
  "title",
  "firstName",
  "middleName",
  "lastName",
  "gender",
  "dateOfBirth",
  "nicNumber",
  "passportNo",
  "passportSent",
  "fullAddress",
  "city",
  "postcode",
  "addressAbroad",
  "foreignCountry",
  "workplacePostcode",
  "jobTitle",
  "payrollType",
  "dateStarted",
  "irregularPayment",
  "taxCode",
  "basisNonCumulative",
  "nicCategory",
  "niLiable",
  "niAggregationOff",
  "aggregatedEarnings",
  "studentLoan",
  "studentLoanPlan",
  "pgLoan",
  "offPayrollWorker",
  "director",
  "starterType",
  "previousEmployment",
  "openingYtd",
  "pensionPayee",
  "occPension",
  "sharedParentalPay",
  "partnerDetails",
  "partnerDetailsSent",
  "leavingDetails",
  "payrollId",
  "payrollIdHmrc",
] as const satisfies readonly (keyof Employee)[];

export type RunEmployee = Pick<Employee, (typeof EMPLOYEE_FIELDS)[number]> & {
  _id: Types.ObjectId;
};

/** Large fields that the FPS doesn't need. */
const NOT_REPORTED = [
  "payslipHtml",
  "payment.hourLines",
  "payment.hoursByDate",
  "payment.hoursByWeek",
  "payment.holiday",
  "payment.benefitLines",
].map((field) => `-${field}`);

export interface RunFacts {
  run: FpsRun;
  company: Company;
  /** Oldest first. */
  payrolls: readonly RunPayroll[];
  employees: readonly RunEmployee[];
  rates: TaxYearRates;
}

export function payrollsOfFps(run: RunLinks): Promise<RunPayroll[]> {
  return Payrolls.find(payrollsOfRun(run))
    .select(NOT_REPORTED)
    .sort({ createdAt: 1, _id: 1 })
    .lean<RunPayroll[]>();
}

/** The ids of those whom the entries of the run's FPS are about, in the same order. */
export async function employeeIdsOfFps(run: RunLinks): Promise<string[]> {
  const payrolls = await pick(Payrolls, ["employee"])
    .find(payrollsOfRun(run))
    .sort({ createdAt: 1, _id: 1 });
  return payrolls.map(({ employee }) => idText(employee));
}

/** Returns only employees of this company. */
export function employeesOfFps(
  payrolls: readonly RunPayroll[],
  company: Company,
): Promise<RunEmployee[]> {
  const _id = { $in: payrolls.map(({ employee }) => employee) };
  return pick(Employees, EMPLOYEE_FIELDS).find({ _id, companyId: company._id });
}

type People = Pick<RunFacts, "employees">;

function byId({ employees }: People): ReadonlyMap<string, RunEmployee> {
  return new Map(employees.map((employee) => [idText(employee._id), employee]));
}

export interface PaidEmployee {
  payroll: RunPayroll;
  employee: RunEmployee;
}

/** The payrolls whose employee has a record. */
export function paidEmployees(facts: People & Pick<RunFacts, "payrolls">): PaidEmployee[] {
  const records = byId(facts);
  return facts.payrolls.flatMap((payroll) => {
    const employee = records.get(idText(payroll.employee));
    return employee ? [{ payroll, employee }] : [];
  });
}

/**
 * True if HMRC has a later run whose year to date includes this one. Then it can neither change nor be discarded, and has to
 * be sent as it was worked out.
 */
export async function isOwedToHmrc({
  run: { batchId },
  company,
}: {
  run: RunLinks;
  company: Pick<Company, "_id">;
}): Promise<boolean> {
  return (await owedToHmrc(company._id, [batchId])).has(batchId);
}

/** The display names of the payrolls' employees, or the id if the record is missing. */
export function namesOn(payrolls: readonly Pick<Payroll, "employee">[], people: People): string[] {
  if (payrolls.length === 0) return [];
  const records = byId(people);
  return payrolls.map((payroll) => {
    const id = idText(payroll.employee);
    return employeeName(records.get(id) ?? {}) || id;
  });
}

/** False for closed-year corrections and leaver-only payrolls, which only repeat accepted figures. */
export function isPayment({ payment }: Pick<Payroll, "payment">): boolean {
  return payment.leaverOnly !== true && !payment.ytdCorrection?.reason;
}
