import type { Day } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import {
  checkEmployeeHealth,
  type HealthCompany,
  type HealthIssue,
  type HealthSubject,
  sortBySeverity,
} from "@quorvex/rules/employment/employeeHealth";
import type { HealthCode } from "@quorvex/rules/employment/healthIssues";
import { nmwBlocks } from "@quorvex/rules/taxYear/taxYearConfig";
import { getTaxRates } from "../../shared/taxConfig/taxConfig.ts";

/**
 * The issues of a record on a day: in a pay run on its payday, by which the NI letter is chosen, and elsewhere today. Without its
 * company, a company-wide pension relief method is missed.
 */
export function healthOf(
  employee: HealthSubject,
  company?: HealthCompany | null,
  day: Day = ukToday(),
): HealthIssue[] {
  const today = ukToday();
  return checkEmployeeHealth(employee, {
    company,
    today: day,
    workedOn: day < today ? day : today,
    minimumWages: nmwBlocks(getTaxRates()),
  });
}

/** Those with an issue, the worst first, so that one warning doesn't hide among notes. */
export function withIssues<Employee extends HealthSubject>(
  employees: readonly Employee[],
  day: Day,
) {
  const found = employees.flatMap((employee) => {
    const issues = sortBySeverity(healthOf(employee, undefined, day));
    return issues[0] ? [{ employee, issues, severity: issues[0].severity }] : [];
  });
  return sortBySeverity(found);
}

interface Found<Employee> {
  employee: Employee;
  issues: HealthIssue[];
}

/** What a whole staff can have: lists of staff often lack these columns, and a setting is the company's. */
const NOTES_OF_MANY: readonly HealthCode[] = [
  "pension-relief-missing",
  "pension-undecided",
  "starter-source-missing",
];

/**
 * Takes out the notes that a whole staff can have, so that a list says each once and doesn't hide the rest. The notes of one person
 * stay together.
 */
export function saidOnce<Employee>(found: readonly Found<Employee>[]) {
  const shared = NOTES_OF_MANY.flatMap((code) => {
    const having = found.filter(({ issues }) => issues.some((issue) => issue.code === code));
    const [first] = having;
    const issue = first?.issues.find((own) => own.code === code);
    if (!issue || (having.length === 1 && first && first.issues.length > 1)) return [];
    return [{ issue, employees: having.map(({ employee }) => employee) }];
  });
  const isShared = ({ code }: HealthIssue) => shared.some(({ issue }) => issue.code === code);
  const rows = found.flatMap(({ employee, issues }) => {
    const own = issues.filter((issue) => !isShared(issue));
    return own.length > 0 ? [{ employee, issues: own }] : [];
  });
  return { rows, shared };
}
