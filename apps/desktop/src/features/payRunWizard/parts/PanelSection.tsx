import { Tooltip } from "@quorvex/ui/Tooltip";
import type { ReactNode } from "react";

interface Props {
  title: string;
  /** What is typed on the help goes into the section's first field. */
  help?: string;
  /** Small text or buttons after the title. */
  aside?: ReactNode;
  children: ReactNode;
}

export function PanelSection({ title, help, aside, children }: Props) {
  return (
    <section aria-label={title} className="flex flex-col gap-2">
      <div className="flex min-h-6 flex-wrap items-center gap-x-2 text-sm">
        <span className="font-semibold">{title}</span>
        {help && (
          <Tooltip
            content={help}
            fieldOf={(trigger) => trigger.closest("section")?.querySelector("input")}
          />
        )}
        {aside}
      </div>
      {children}
    </section>
  );
}
