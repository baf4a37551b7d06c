/** Whose form it is, and which of their payrolls it is made from. */
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { checkCompanyAccess, getUserType } from "../../core/access/companyAccess.ts";
import {
  findPayrollsWithBatch,
  type StoredPayroll,
} from "../../workforce/payrollHistory/payrollOccupancy.ts";
import { type AnyId, isRecordId } from "../../platform/database/recordId.ts";
import { refusedInWords } from "../../platform/requests/refused.ts";
import { Companies, type CompanyRecord } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";

export interface FormSubject {
  employee: EmployeeRecord;
  company: CompanyRecord;
}

export const employeeNotFound = refusedInWords(404, "Çalışan bulunamadı / Employee not found");

export async function findSubject(
  employeeId: unknown,
): Promise<{ employee: EmployeeRecord; company: CompanyRecord | null } | null> {
  const employee = isRecordId(String(employeeId)) ? await Employees.findById(employeeId) : null;
  return employee && { employee, company: await Companies.findById(employee.companyId) };
}

export async function mayUse(company: CompanyRecord, userId: unknown): Promise<boolean> {
  const caller = await getUserType(userId);
  return caller !== null && checkCompanyAccess(company, caller.user._id, caller.userType);
}

const FORM_FIELDS = [
  "payment",
  "figuresToDate",
  "NIlettersAndValues",
  "niLetterBlocks",
  "leavingDetails",
] as const;

/** The payrolls whose run is in one of the states; a run without a state doesn't count. */
export async function countingPayrolls(
  { employee, company }: { employee: { _id: AnyId }; company: { _id: AnyId } },
  statuses: readonly (SubmissionStatus | null)[],
): Promise<StoredPayroll<(typeof FORM_FIELDS)[number]>[]> {
  const pairs = await findPayrollsWithBatch({
    companyId: company._id,
    employeeIds: [employee._id],
    statuses,
    select: FORM_FIELDS,
  });
  return pairs.flatMap(({ payroll, batch }) => (batch.submissionStatus ? payroll : []));
}
