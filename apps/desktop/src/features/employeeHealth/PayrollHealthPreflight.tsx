import type { RecordId } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import {
  editTargetOf,
  type HealthIssue,
  type HealthSubject,
} from "@quorvex/rules/employment/employeeHealth";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Button } from "@quorvex/ui/Button";
import { Scroller } from "@quorvex/ui/Scroller";
import { Pencil } from "lucide-react";
import { useMemo, useState } from "react";
import { fullName } from "../../shared/formats/names.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { firstFix, shortcutOf } from "./firstFix.ts";
import { saidOnce, withIssues } from "./healthOf.ts";
import { HealthPanel, IssueLine } from "./HealthPanel.tsx";
import { texts } from "./texts.ts";

type Checked = HealthSubject & { _id: RecordId };

type Props<Employee> = {
  employees: readonly Employee[];
  payday: Day;
  noteKey?: "healthCheck.noBlockPayroll" | "healthCheck.noBlockSave";
  /** Without it there are no edit buttons and no all-fixed line. */
  onEdit?: (employee: Employee, issue: HealthIssue) => unknown;
};

/** The data problems of the employees of a pay run, with a shortcut to the dialog that fixes each. */
export function PayrollHealthPreflight<Employee extends Checked>(props: Props<Employee>) {
  const { employees, payday, noteKey = "healthCheck.noBlockPayroll", onEdit } = props;
  const t = useT(texts);
  const found = useMemo(() => withIssues(employees, payday), [employees, payday]);
  const { rows, shared } = useMemo(() => saidOnce(found), [found]);
  const count = found.length;
  const hasIssues = count > 0;
  const [hadIssues, setHadIssues] = useState(false);
  if (hasIssues && !hadIssues) setHadIssues(true);

  if (!hasIssues) {
    return hadIssues && onEdit ? (
      <output className="block rounded-xl bg-success-soft px-5 py-2.5 text-sm font-medium text-success">
        ✓ {t("healthCheck.allFixed")}
      </output>
    ) : null;
  }
  return (
    <HealthPanel
      issues={found.flatMap(({ issues }) => issues)}
      lead={`${count} ${t("healthCheck.employees", { count })}`}
      note={t(noteKey)}
    >
      <Scroller className="max-h-64">
        <ul className="divide-y">
          {rows.map(({ employee, issues }) => (
            <EmployeeIssues
              key={idText(employee._id)}
              employee={employee}
              issues={issues}
              onEdit={onEdit && ((issue) => onEdit(employee, issue))}
            />
          ))}
        </ul>
      </Scroller>
      {shared.map((one) => (
        <SharedIssue key={one.issue.code} {...one} onEdit={onEdit} />
      ))}
    </HealthPanel>
  );
}

const OWN_BUTTONS = {
  director: "healthCheck.editDirector",
  company: "healthCheck.editCompany",
} as const;

function EmployeeIssues(props: {
  employee: Checked;
  issues: HealthIssue[];
  onEdit?: (issue: HealthIssue) => unknown;
}) {
  const { employee, issues, onEdit } = props;
  const t = useT(texts);
  const first = firstFix(employee, issues);

  return (
    <li className="flex items-start gap-3 px-5 py-3">
      <div className="min-w-0 flex-1">
        <p className="mb-1.5 font-semibold">{fullName(employee) || t("healthCheck.employee")}</p>
        <ul className="flex flex-col gap-1.5">
          {issues.map((issue) => {
            const target = shortcutOf(employee, issue);
            return (
              <IssueLine key={issue.code} issue={issue}>
                {onEdit && target && target !== "employee" && (
                  <Button variant="link" size="sm" onClick={() => onEdit(issue)}>
                    {t(OWN_BUTTONS[target])}
                  </Button>
                )}
              </IssueLine>
            );
          })}
        </ul>
      </div>
      {onEdit && first && (
        <Button
          size="sm"
          icon={Pencil}
          title={t("healthCheck.editTitle")}
          onClick={() => onEdit(first)}
        >
          {t("healthCheck.edit")}
        </Button>
      )}
    </li>
  );
}

function SharedIssue<Employee extends Checked>(props: {
  employees: Employee[];
  issue: HealthIssue;
  onEdit?: (employee: Employee, issue: HealthIssue) => unknown;
}) {
  const { employees, issue, onEdit } = props;
  const t = useT(texts);
  const [first] = employees;
  const isOfCompany = editTargetOf(issue) === "company";
  return (
    <div className="-mt-px border-t px-5 py-3">
      <Scroller className="mb-1.5 max-h-16">
        <ul className="flex flex-wrap gap-x-4 font-semibold">
          {employees.map((employee) => {
            const name = fullName(employee) || t("healthCheck.employee");
            return (
              <li key={idText(employee._id)}>
                {onEdit && !isOfCompany ? (
                  <Button
                    variant="link"
                    size="sm"
                    title={t("healthCheck.editTitle")}
                    onClick={() => onEdit(employee, issue)}
                  >
                    {name}
                  </Button>
                ) : (
                  name
                )}
              </li>
            );
          })}
        </ul>
      </Scroller>
      <ul>
        <IssueLine issue={issue}>
          {onEdit && first && isOfCompany && (
            <Button variant="link" size="sm" onClick={() => onEdit(first, issue)}>
              {t("healthCheck.editCompany")}
            </Button>
          )}
        </IssueLine>
      </ul>
    </div>
  );
}
