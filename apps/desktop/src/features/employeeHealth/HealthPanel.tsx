import type { HealthIssue } from "@quorvex/rules/employment/employeeHealth";
import { Dot } from "@quorvex/ui/Badge";
import { Stethoscope } from "lucide-react";
import { type ReactNode, useId } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

const TONES = { error: "danger", warning: "warning", info: "info" } as const;

type PanelProps = {
  issues: readonly HealthIssue[];
  /** Stands before the counts of errors and warnings. */
  lead?: string;
  /** What errors and warnings stop. */
  note: string;
  children: ReactNode;
};

export function HealthPanel({ issues, lead, note, children }: PanelProps) {
  const t = useT(texts);
  const titleId = useId();
  const counts = (["error", "warning"] as const).map((severity) => {
    const count = issues.filter((issue) => issue.severity === severity).length;
    return count > 0 && `${count} ${t(`healthCheck.${severity}`, { count })}`;
  });

  return (
    <section aria-labelledby={titleId} className="overflow-hidden rounded-xl border bg-surface">
      <div className="flex flex-wrap items-center gap-x-2 border-b bg-sunken px-5 py-2.5">
        <Stethoscope className="text-subtle" />
        <h3 id={titleId} className="font-semibold">
          {t("healthCheck.title")}
        </h3>
        <span className="text-sm text-muted">{[lead, ...counts].filter(Boolean).join(" · ")}</span>
      </div>
      {children}
      {issues.some(({ severity }) => severity !== "info") && (
        <p className="border-t px-5 py-2 text-xs text-muted">{note}</p>
      )}
    </section>
  );
}

export function IssueLine({ issue, children }: { issue: HealthIssue; children?: ReactNode }) {
  const t = useT(texts);
  return (
    <li className="flex items-start gap-2.5 text-sm">
      <span className="flex h-5 shrink-0 items-center">
        <Dot tone={TONES[issue.severity]} />
      </span>
      <span className="min-w-0 leading-5">
        <span className="font-semibold">{t(`healthCheck.severity.${issue.severity}`)}:</span>{" "}
        {issue[t.language]} {children}
      </span>
    </li>
  );
}
