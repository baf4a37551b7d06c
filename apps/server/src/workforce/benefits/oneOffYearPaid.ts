/** Refuses a one-off allowance that no pay run would pay any more. */
import type { EmployeeBenefit as BenefitFields } from "@quorvex/contracts/employeeBenefit";
import { recordDay } from "@quorvex/rules/benefits/benefitYear";
import { nextOpenYear, yearPaidRefusal } from "@quorvex/rules/benefits/oneOffYear";
import type { RecordRefusal } from "@quorvex/rules/benefits/recordRefusals";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { LOCKED } from "../../records/payRuns/payrollBatches.ts";
import type { EmployeeBenefitRecord } from "../../records/workforce/employeeBenefits.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { findPayrollsWithBatch } from "../payrollHistory/payrollOccupancy.ts";
import { paidInYears } from "../payrollHistory/priorPayrolls.ts";

type Flags = Pick<
  BenefitFields,
  "paymentFrequency" | "includeInPayroll" | "paidToEmployee" | "isActive"
>;

function isOneOffToPay(benefit: Flags): boolean {
  const { paymentFrequency, includeInPayroll, paidToEmployee, isActive } = benefit;
  return paymentFrequency === "one-time" && includeInPayroll && paidToEmployee && isActive;
}

/**
 * Null means that nothing speaks against the allowance. The checks that need no query come first;
 * the employee and the payrolls are read only for a dated one-off that is still to be paid.
 */
export async function oneOffYearPaid(
  benefit: EmployeeBenefitRecord,
): Promise<RecordRefusal | null> {
  const day = recordDay(benefit.effectiveDate);
  if (day === null || !isOneOffToPay(benefit)) return null;
  const employee = await Employees.findById(benefit.employee).select("leavingDetails").lean();
  // An employee with a leaving day is exempt, whatever has been paid.
  if (leavingDayOf(employee) !== null) return null;
  // Looks only at this employee's payrolls in batches with a LOCKED status, selected by the tax
  // year of the allowance's day and not by its calendar year: 5 April 2026 belongs to the year
  // that starts in 2025.
  const paid = await findPayrollsWithBatch({
    companyId: benefit.company,
    employeeIds: [benefit.employee],
    statuses: LOCKED,
    filter: paidInYears(taxYearOf(day).startYear),
  });
  const openFrom = nextOpenYear(
    day,
    paid.map(({ payroll }) => payroll.payment),
  );
  return openFrom === null ? null : yearPaidRefusal(openFrom);
}
