import { ukToday } from "@quorvex/rules/calendar/days";
import {
  checkEmployeeHealth,
  type HealthCompany,
  type HealthIssue,
  type HealthSubject,
  sortBySeverity,
} from "@quorvex/rules/employment/employeeHealth";

/** The issues of a record today. Without its company, a company-wide pension relief method is missed. */
export function healthOf(employee: HealthSubject, company?: HealthCompany | null): HealthIssue[] {
  return checkEmployeeHealth(employee, { company, today: ukToday() });
}

/** Those with an issue, the worst first, so that one warning doesn't hide among notes. */
export function withIssues<Employee extends HealthSubject>(employees: readonly Employee[]) {
  const found = employees.flatMap((employee) => {
    const issues = sortBySeverity(healthOf(employee));
    return issues[0] ? [{ employee, issues, severity: issues[0].severity }] : [];
  });
  return sortBySeverity(found);
}
