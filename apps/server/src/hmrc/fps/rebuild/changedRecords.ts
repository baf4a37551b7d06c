/** Employees' records and tax years that have changed in a value that an unsent payroll was calculated from. */
import type { ChangedEmployee, FpsValidation } from "@quorvex/contracts/fpsValidation";
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { employeeChanges } from "@quorvex/rules/pay/payrollSnapshot";
import { idText } from "@quorvex/rules/rti/fieldText";
import { changedYearOf } from "@quorvex/rules/pay/yearFigures";
import { P11_MSG } from "@quorvex/rules/rti/recordMessages";
import { stoppedWith } from "./gateCodes.ts";
import { namesOn, paidEmployees, type RunEmployee, type RunPayroll } from "./runFacts.ts";

/**
 * Pairs each unsent payroll with its employee's present record and returns those with differences.
 * An empty list means that nothing has to be recreated.
 */
export function changedEmployees(
  payrolls: readonly RunPayroll[],
  employees: readonly RunEmployee[],
): ChangedEmployee[] {
  // Payrolls without an hmrc record count as unsent. A submitted one is left out, because a later
  // change to the employee can't alter what was reported.
  const unsent = payrolls.filter(({ hmrc }) => hmrc?.submitted !== true);
  return paidEmployees({ payrolls: unsent, employees }).flatMap(({ payroll, employee }) => {
    const fields = employeeChanges(payroll, employee);
    // The name is looked up only if something changed.
    const [name = ""] = fields.length > 0 ? namesOn([payroll], { employees: [employee] }) : [];
    return fields.length > 0 ? [{ employeeId: idText(employee._id), name, fields }] : [];
  });
}

/** The run must be recreated for these employees. Clients recognise this failure by its code. */
export function changedValidation(employees: ChangedEmployee[]): FpsValidation {
  const code = "PAYROLL_EMPLOYEE_CHANGED";
  const texts = employees.map(({ name, fields }) => P11_MSG[code](name, fields));
  const reasons = {
    tr: texts.map(({ message }) => message).join(" "),
    en: texts.map(({ messageEn }) => messageEn).join(" "),
  };
  // With two employees the detail reads "A: x, y; B: z", using the raw field names, while the
  // reasons carry the readable texts.
  const detail = employees.map(({ name, fields }) => `${name}: ${fields.join(", ")}`).join("; ");
  return { ...stoppedWith(reasons, detail), valid: false, code, employees };
}

export function changedYear(
  payrolls: readonly RunPayroll[],
  rates: TaxYearRates,
): TaxYearLabel | null {
  // Stops at the first changed year, so a run is reported with one year even if its payrolls span
  // two.
  for (const { hmrc, payment } of payrolls) {
    const year = hmrc?.submitted === true ? null : changedYearOf(payment, rates);
    if (year) return year;
  }
  return null;
}

export function changedYearValidation(year: TaxYearLabel): FpsValidation {
  // The label follows a literal 20 in both texts, so it has to begin with the two-digit year.
  const reasons = {
    tr: `Bu bordro hesaplandıktan sonra 20${year} oranları değişti.`,
    en: `The rates of 20${year} have changed since this pay run was worked out.`,
  };
  // The same code as for changed employees. Here `changedYear` is set instead of `employees`,
  // which tells the two cases apart.
  const code = "PAYROLL_EMPLOYEE_CHANGED";
  return { ...stoppedWith(reasons, `rates: ${year}`), valid: false, code, changedYear: year };
}
