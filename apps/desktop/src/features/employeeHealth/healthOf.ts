import { ukToday } from "@quorvex/rules/calendar/days";
import {
  checkEmployeeHealth,
  type HealthCompany,
  type HealthIssue,
  type HealthSubject,
} from "@quorvex/rules/employment/employeeHealth";

/** The issues of a record today. Without its company, a company-wide pension relief method is missed. */
export function healthOf(employee: HealthSubject, company?: HealthCompany | null): HealthIssue[] {
  return checkEmployeeHealth(employee, { company, today: ukToday() });
}
