import { type ReactNode, useId } from "react";
import { cn } from "./cn.ts";

type Props = {
  title?: ReactNode;
  description?: ReactNode;
  /** Controls at the right of the title. */
  actions?: ReactNode;
  footer?: ReactNode;
  /** No padding around the body: for a table or a list. */
  flush?: boolean;
  className?: string;
  children?: ReactNode;
};

export function Card({ title, description, actions, footer, flush, className, children }: Props) {
  const titleId = useId();
  return (
    <section
      aria-labelledby={title ? titleId : undefined}
      className={cn(
        "flex min-w-0 flex-col overflow-clip rounded-xl border bg-surface shadow-card",
        className,
      )}
    >
      {(title || actions) && (
        <div className="flex min-h-13 flex-wrap items-center justify-between gap-x-4 gap-y-2 border-b px-5 py-2.5">
          {title && (
            <div className="min-w-0 flex-1 basis-40">
              <h2 id={titleId} className="font-semibold">
                {title}
              </h2>
              {description && <p className="text-sm text-muted">{description}</p>}
            </div>
          )}
          {actions && (
            <div className={cn("flex flex-wrap items-center gap-2", !title && "flex-1")}>
              {actions}
            </div>
          )}
        </div>
      )}
      <div className={cn("flex min-h-0 flex-1 flex-col", !flush && "gap-4 p-5")}>{children}</div>
      {footer && (
        <div className="flex flex-wrap items-center justify-end gap-2 border-t bg-sunken px-5 py-3">
          {footer}
        </div>
      )}
    </section>
  );
}
