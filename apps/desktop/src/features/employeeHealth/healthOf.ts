import { ukToday } from "@quorvex/rules/calendar/days";
import {
  checkEmployeeHealth,
  type HealthCompany,
  type HealthIssue,
  type HealthSubject,
  sortBySeverity,
} from "@quorvex/rules/employment/employeeHealth";
import { nmwBlocks } from "@quorvex/rules/taxYear/taxYearConfig";
import { getTaxRates } from "../../shared/taxConfig/taxConfig.ts";

/** The issues of a record today. Without its company, a company-wide pension relief method is missed. */
export function healthOf(employee: HealthSubject, company?: HealthCompany | null): HealthIssue[] {
  const minimumWages = nmwBlocks(getTaxRates());
  return checkEmployeeHealth(employee, { company, today: ukToday(), minimumWages });
}

/** Those with an issue, the worst first, so that one warning doesn't hide among notes. */
export function withIssues<Employee extends HealthSubject>(employees: readonly Employee[]) {
  const found = employees.flatMap((employee) => {
    const issues = sortBySeverity(healthOf(employee));
    return issues[0] ? [{ employee, issues, severity: issues[0].severity }] : [];
  });
  return sortBySeverity(found);
}

interface Found<Employee> {
  employee: Employee;
  issues: HealthIssue[];
}

/**
 * Takes out the note that a whole staff can have, so that a list says it once and doesn't hide the rest. The notes of one person
 * stay together.
 */
export function saidOnce<Employee>(found: readonly Found<Employee>[]) {
  const isShared = ({ code }: HealthIssue) => code === "pension-undecided";
  const having = found.filter(({ issues }) => issues.some(isShared));
  const [first] = having;
  if (having.length === 1 && first && first.issues.length > 1) return { rows: found };
  const issue = first?.issues.find(isShared);
  const rows = found.flatMap((one) => {
    const issues = one.issues.filter((own) => !isShared(own));
    return issues.length > 0 ? [{ employee: one.employee, issues }] : [];
  });
  return { rows, shared: issue && { issue, employees: having.map(({ employee }) => employee) } };
}
