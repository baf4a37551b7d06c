import {
  type EditTarget,
  editTargetOf,
  type HealthIssue,
  type HealthSubject,
  SAVE_BLOCKING,
} from "@quorvex/rules/employment/employeeHealth";

type Status = Pick<HealthSubject, "status">;

/** An inactive employee's record can't be edited; the company's settings still can. */
export function shortcutOf({ status }: Status, issue: HealthIssue): EditTarget | null {
  const target = editTargetOf(issue);
  return status === "inactive" && target !== "company" ? null : target;
}

/** The issue that an employee's Edit button opens. `issues` are sorted by severity. */
export function firstFix(employee: Status, issues: HealthIssue[]): HealthIssue | undefined {
  const fixable = issues.filter((issue) => shortcutOf(employee, issue) !== null);
  return (
    fixable.find(({ code }) => SAVE_BLOCKING.has(code)) ??
    fixable.find((issue) => editTargetOf(issue) === "employee") ??
    fixable[0]
  );
}
