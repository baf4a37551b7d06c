/** Employee and pay run fixtures. They are stored as given, without any business rule being checked. */
import type { Employee } from "@quorvex/contracts/employee";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { Payroll, PayrollPayment } from "@quorvex/contracts/payroll";
import { buildPeriodIdentity } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { Types } from "mongoose";
import type { CompanyRecord } from "../src/records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../src/records/workforce/employees.ts";
import { PayrollBatches } from "../src/records/payRuns/payrollBatches.ts";
import { Payrolls } from "../src/records/payRuns/payrolls.ts";

/**
 * Writes employees and pay runs straight to the database through the Mongoose models. `makePayRun`
 * derives the run's tax year and month from its pay date, stores the run first, and then passes it
 * to `payrollOf` so that each payroll can refer to it. Values given by the test are spread over
 * most defaults, so a test states only what matters to it.
 */
type WithId = { _id: Types.ObjectId };

/**
 * Shared by employees and runs, so names and batch ids don't repeat within a process, but have
 * gaps: `Baker 1` may be followed by `PR-2`.
 */
let made = 0;

export function makeEmployee(
  company: Pick<CompanyRecord, "_id">,
  fields: Partial<Employee> = {},
): Promise<EmployeeRecord> {
  made += 1;
  return Employees.create({
    companyId: company._id,
    firstName: "Joan",
    lastName: `Baker ${made}`,
    dateOfBirth: new Date("1990-01-01"),
    payrollType: "M1",
    ...fields,
  });
}

export interface TestPayroll extends Omit<Partial<Payroll>, "payment" | "employee"> {
  employee: WithId;
  payment?: Partial<PayrollPayment>;
}

export interface TestPayRun extends Partial<PayrollBatch> {
  payDate: string;
  payrolls: readonly TestPayroll[];
}

function payrollOf(
  { employee, payment, ...fields }: TestPayroll,
  { _id, batchId, payDate = "" }: WithId & Pick<PayrollBatch, "batchId" | "payDate">,
) {
  const payFreq = payment?.payFreq ?? "M1";
  // `fields` can replace the values above it, but `employee` comes later and is always reduced to
  // its id. The period follows the run's pay date even if `payment` gives another `paymentDate`;
  // such a test must pass its own `period`.
  return {
    batchId: _id,
    multiPayrollId: batchId,
    year: Number(payDate.slice(0, 4)),
    month: Number(payDate.slice(5, 7)),
    grossSalary: 0,
    ...fields,
    employee: employee._id,
    payment: {
      paymentDate: payDate,
      payFreq,
      period: buildPeriodIdentity(payDate, payFreq, { source: "create" }),
      ...payment,
    },
  };
}

/** Stores a run, accepted by default, with its payrolls in the given order. */
export async function makePayRun(
  company: Pick<CompanyRecord, "_id">,
  { payrolls, ...fields }: TestPayRun,
) {
  made += 1;
  const { startYear, label } = taxYearOf(fields.payDate);
  const run = await PayrollBatches.create({
    batchId: `PR-${made}`,
    company: company._id,
    month: Number(fields.payDate.slice(5, 7)),
    year: Number(fields.payDate.slice(0, 4)),
    taxYear: label,
    taxYearStart: startYear,
    totalEmployees: payrolls.length,
    createdBy: new Types.ObjectId(),
    submissionStatus: "accepted",
    ...fields,
  });
  // `ordered` makes Mongoose save the payrolls one after another instead of in parallel.
  const stored = await Payrolls.create(
    payrolls.map((payroll) => ({ company: company._id, ...payrollOf(payroll, run) })),
    { ordered: true },
  );
  return { run, payrolls: stored };
}
