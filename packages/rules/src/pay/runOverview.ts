/*
 * Condenses the payrolls of one run into the total owed to HMRC, the distinct pay periods, a flag
 * for absent employer costs and a short list of employees. `runOverview` passes over the same list
 * once for each figure and changes nothing in it.
 */
import type { BikSummary } from "@quorvex/contracts/benefitInKind";
import type { Payroll } from "@quorvex/contracts/payroll";
import type { RunOverview, RunPeriod } from "@quorvex/contracts/payRun";
import { type PayrollWithPeriod, periodOfPayroll } from "../calendar/periodLabels.ts";
import { sumPounds } from "../money/pounds.ts";
import { idText } from "../rti/fieldText.ts";

/**
 * Limits only the listed employees; the total and the periods still take in every payroll.
 */
const NAMED_EMPLOYEES = 20;

type RunPayroll = PayrollWithPeriod &
  Pick<Payroll, "employee" | "deductions" | "employerNIC" | "totalEmployerCost"> & {
    payment?: { bik?: Pick<BikSummary, "class1A"> | null } | null;
  };

function owedToHmrc({ deductions = {}, employerNIC, payment }: RunPayroll): number {
  const { incomeTax, priorYearTax, nino, studentLoan, pgLoan } = deductions;
  // Employer NICs and Class 1A are added to what was deducted from the employee.
  const ofEmployer = [employerNIC, payment?.bik?.class1A.period];
  return sumPounds([incomeTax, priorYearTax, nino, studentLoan, pgLoan, ...ofEmployer]);
}

function distinctPeriods(payrolls: readonly RunPayroll[]): RunPeriod[] {
  const periods = new Map<string, RunPeriod>();
  for (const payroll of payrolls) {
    const { basis, number, start, end, taxYearStart } = periodOfPayroll(payroll) ?? {};
    // A payroll without a period number adds no period. Payrolls with equal basis, number and
    // start share one entry, kept in order of first appearance.
    if (number)
      periods.set(`${basis} ${number} ${start}`, { basis, number, start, end, taxYearStart });
  }
  return [...periods.values()];
}

export function runOverview(payrolls: readonly RunPayroll[]): RunOverview {
  return {
    hmrc: sumPounds(payrolls.map(owedToHmrc)),
    employerMissing: payrolls.some(
      ({ employerNIC, totalEmployerCost }) =>
        typeof employerNIC !== "number" || typeof totalEmployerCost !== "number",
    ),
    periods: distinctPeriods(payrolls),
    employeeIds: payrolls.slice(0, NAMED_EMPLOYEES).map(({ employee }) => idText(employee)),
  };
}
