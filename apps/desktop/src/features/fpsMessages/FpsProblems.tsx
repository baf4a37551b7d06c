/*
 * Shows the problems found by an FPS check as a scrolling list, each with a category badge, the
 * employee's name if there is one, and a button that leads to the record to mend. `fpsProblems`
 * does the wording, the removal of repeats and the ordering; this component only decides which
 * buttons a row gets.
 */
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Scroller } from "@quorvex/ui/Scroller";
import { useT } from "../../shared/i18n/language.tsx";
import { categoryLabel, type FpsProblem, fpsProblems, isCompanyReference } from "./fpsMessages.ts";
import { texts } from "./texts.ts";

/**
 * Without its handler a button is not shown, so a caller that can't open a form simply leaves the
 * handler out.
 */
type Props = {
  validation: FpsValidation | null | undefined;
  /** Offered for a problem in an employee's record. */
  onEdit?: (problem: FpsProblem) => unknown;
  /** Offered for a reference that the company lacks. */
  onEditCompany?: () => unknown;
};

/** What keeps a run's FPS from being sent; nothing for a valid one. */
export function FpsProblems({ validation, onEdit, onEditCompany }: Props) {
  const t = useT(texts);
  // A missing validation gives an empty list, so nothing is shown before a check has run.
  const problems = fpsProblems(validation, t.language);
  if (problems.length === 0) return null;
  // Rows are keyed by position, because two problems can share a text and have no id of their own.
  return (
    <Scroller className="max-h-64 rounded-lg border bg-surface">
      <ul aria-label={t("fps.problems")} className="divide-y text-sm">
        {[...problems.entries()].map(([position, problem]) => (
          <li key={position} className="flex items-start gap-3 px-3 py-2">
            <Badge tone={problem.category === "data" ? "warning" : "danger"}>
              {categoryLabel(problem.category, t.language)}
            </Badge>
            <p className="min-w-0 flex-1 wrap-break-word">
              {problem.employeeName && (
                <span className="font-semibold">{problem.employeeName}: </span>
              )}
              {problem.text}
            </p>
            {onEdit && problem.employeeName && (
              <Button size="sm" variant="link" onClick={() => onEdit(problem)}>
                {t("fps.editEmployee")}
              </Button>
            )}
            {onEditCompany && isCompanyReference(problem) && (
              <Button size="sm" variant="link" onClick={() => onEditCompany()}>
                {t("fps.editCompany")}
              </Button>
            )}
          </li>
        ))}
      </ul>
    </Scroller>
  );
}
