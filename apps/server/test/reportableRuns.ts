/** Company and pay run fixtures whose FPS passes every check, unless a test overrides a field. */
import type { Employee } from "@quorvex/contracts/employee";
import type { Company, CompanyRecord } from "../src/records/workforce/companies.ts";
import type { EmployeeRecord } from "../src/records/workforce/employees.ts";
import type { UserRecord } from "../src/records/accounts/users.ts";
import { fpsPayment, type TestPayment } from "./fpsRun.ts";
import { makeEmployee, makePayRun, type TestPayRun } from "./payRuns.ts";
import { makeCompany, makeUser } from "./people.ts";

let made = 0;

/** The references that identify an employer at HMRC. */
export const EMPLOYER_REFERENCES = {
  payeReference1: "123",
  payeReference2: "A246",
  accountOfficeReference: "123PA00012345",
} as const satisfies Partial<Company>;

/** Creates an agent, and a client company with all its HMRC references. */
export async function reportingCompany(
  fields: Partial<Company> = {},
): Promise<{ agent: UserRecord; company: CompanyRecord }> {
  const agent = await makeUser({ agentName: "Owner & Co", payeAgentIdCode: "AG-1" });
  const company = await makeCompany({
    agentId: agent._id,
    ...EMPLOYER_REFERENCES,
    ...fields,
  });
  return { agent, company };
}

/** The fields of a valid employee. `number` makes the NI number and the payroll ID unique. */
export function employeeFields(number: number): Partial<Employee> {
  const { _id: _made, ...employee } = fpsPayment("2026-10-30", number).employee;
  return {
    ...employee,
    payrollType: "M1",
    taxCode: "1257L",
    nicCategory: "A",
    starterType: { source: "existing" },
  };
}

export function reportableEmployee(
  company: CompanyRecord,
  fields: Partial<Employee> = {},
): Promise<EmployeeRecord> {
  made += 1;
  return makeEmployee(company, { ...employeeFields(made), ...fields });
}

export interface PaidPerson extends Omit<TestPayment, "employee"> {
  employee: EmployeeRecord;
}

/** A ready run that pays these people £3,000 each. */
export async function payReportably(
  company: CompanyRecord,
  payDate: string,
  people: readonly PaidPerson[],
  run: Partial<TestPayRun> = {},
) {
  const payrolls = people.map(({ employee, payroll, payment }) => {
    const {
      _id: _made,
      employee: _person,
      ...fields
    } = fpsPayment(payDate, 1, {
      payroll,
      payment,
    }).payroll;
    return { ...fields, employee };
  });
  return makePayRun(company, {
    payDate,
    createdBy: company.agentId,
    submissionStatus: "ready",
    ...run,
    payrolls,
  });
}
