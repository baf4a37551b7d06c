/*
 * Shows the number of an employee's health issues as a warning badge, with the issues themselves
 * in a popover.
 */
import type { HealthIssue } from "@quorvex/rules/employment/employeeHealth";
import { Badge } from "@quorvex/ui/Badge";
import { Popover } from "@quorvex/ui/Popover";
import { TriangleAlert } from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

export function HealthBadge({ issues }: { issues: readonly HealthIssue[] }) {
  const t = useT(texts);
  // An employee without issues gets no badge at all, not one with a zero.
  if (issues.length === 0) return null;
  const title = t("healthCheck.title");
  // The button's label joins title and count, as the visible badge holds only a number. Each issue
  // carries its text per language, and its key joins code and field so that one code can occur for
  // several fields.
  return (
    <Popover
      openOnHover
      label={title}
      className="text-sm"
      trigger={
        <button type="button" aria-label={`${title}: ${issues.length}`} className="rounded-full">
          <Badge tone="warning" icon={TriangleAlert}>
            {issues.length}
          </Badge>
        </button>
      }
    >
      <p className="mb-1 font-semibold">{title}</p>
      <ul className="space-y-1 text-muted">
        {issues.map((issue) => (
          <li key={`${issue.code} ${issue.field}`}>{`• ${issue[t.language]}`}</li>
        ))}
      </ul>
    </Popover>
  );
}
