/** Blocks shared by several payroll responses. */
import { payslipCompany } from "@quorvex/rules/payslip/payslipCompany";
import type { StoredEmployee } from "../../workforce/employees/employeeToClient.ts";
import type { Company } from "../../records/workforce/companies.ts";

export function companyBlock(company: Company) {
  const { _id, companyType, status } = company;
  return { _id, ...payslipCompany(company), companyType, status };
}

export function employeeBlock(employee: StoredEmployee) {
  const { _id, firstName, lastName, email, jobTitle, payrollType, salaryType } = employee;
  const { fixedSalary, hourlyPrice: hourlyRate, status } = employee;
  const pay = { payrollType, salaryType, fixedSalary, hourlyRate };
  return { _id, firstName, lastName, email, jobTitle, ...pay, status };
}
