/*
 * Runs the shared employee rules on a record that needn't be stored, and turns the issues its
 * caller accepts into import problems with one bilingual message each.
 */
import type { ImportProblem } from "@quorvex/contracts/api/employees";
import { checkEmployeeHealth, type HealthIssue } from "@quorvex/rules/employment/employeeHealth";
import { inBothLanguages } from "@quorvex/rules/rti/fieldText";
import { clock } from "../../../platform/clock.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import type { EmployeeRecord } from "../../../records/workforce/employees.ts";

/** What the data check finds in the record, as the import tells it. */
export function importHealth(
  employee: EmployeeRecord,
  company: CompanyRecord,
  isTold: (issue: HealthIssue) => boolean,
): ImportProblem[] {
  const context = { company: company.toObject(), today: clock.today() };
  // Filtering comes before mapping because the mapped problem drops `severity`, which the import
  // preview's `isTold` reads to leave out "info" issues.
  return checkEmployeeHealth(employee.toObject(), context)
    .filter(isTold)
    .map(({ code, field, tr, en }) => ({ code, field, message: inBothLanguages({ tr, en }) }));
}
