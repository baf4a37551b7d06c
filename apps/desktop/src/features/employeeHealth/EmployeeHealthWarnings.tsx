import type { HealthIssue } from "@quorvex/rules/employment/employeeHealth";
import { useT } from "../../shared/i18n/language.tsx";
import { HealthPanel, IssueLine } from "./HealthPanel.tsx";
import { texts } from "./texts.ts";

/** The issues of the record that a form is about to save. */
export function EmployeeHealthWarnings({ issues }: { issues: readonly HealthIssue[] }) {
  const t = useT(texts);
  if (issues.length === 0) return null;
  return (
    <HealthPanel issues={issues} note={t("healthCheck.noBlockSave")}>
      <ul className="flex flex-col gap-2 px-5 py-3">
        {issues.map((issue) => (
          <IssueLine key={issue.code} issue={issue} />
        ))}
      </ul>
    </HealthPanel>
  );
}
