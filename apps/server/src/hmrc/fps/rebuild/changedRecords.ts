/** Employees whose record has changed in a value that their unsent payroll was calculated from. */
import type { ChangedEmployee, FpsValidation } from "@quorvex/contracts/fpsValidation";
import { employeeChanges } from "@quorvex/rules/pay/payrollSnapshot";
import { idText } from "@quorvex/rules/rti/fieldText";
import { P11_MSG } from "@quorvex/rules/rti/recordMessages";
import { stoppedWith } from "./gateCodes.ts";
import { namesOn, paidEmployees, type RunEmployee, type RunPayroll } from "./runFacts.ts";

export function changedEmployees(
  payrolls: readonly RunPayroll[],
  employees: readonly RunEmployee[],
): ChangedEmployee[] {
  const unsent = payrolls.filter(({ hmrc }) => hmrc?.submitted !== true);
  return paidEmployees({ payrolls: unsent, employees }).flatMap(({ payroll, employee }) => {
    const fields = employeeChanges(payroll, employee);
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
  const detail = employees.map(({ name, fields }) => `${name}: ${fields.join(", ")}`).join("; ");
  return { ...stoppedWith(reasons, detail), valid: false, code, employees };
}
