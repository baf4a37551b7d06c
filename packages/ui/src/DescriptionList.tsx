import type { ReactNode } from "react";
import { cn } from "./cn.ts";

export type Description = {
  label: string;
  value: ReactNode;
  strong?: boolean;
  /** Takes a whole row of the columns. */
  wide?: boolean;
};

type Props = {
  /** Empty entries are skipped; an empty value shows a dash. */
  items: readonly (Description | false | null | undefined | "")[];
  /** Labels above their values, in this many columns. Without it: a line each, value at the right. */
  columns?: 1 | 2 | 3 | 4;
  className?: string;
};

const COLUMNS = {
  1: "",
  2: "@xs:grid-cols-2",
  3: "@xs:grid-cols-2 @lg:grid-cols-3",
  4: "@xs:grid-cols-2 @2xl:grid-cols-4",
};

export function DescriptionList({ items, columns, className }: Props) {
  return (
    <div className={cn("@container w-full", className)}>
      <dl className={columns ? cn("grid gap-x-6 gap-y-4", COLUMNS[columns]) : "-my-2 divide-y"}>
        {items
          .filter((item) => !!item)
          .map(({ label, value, strong, wide }) => (
            <div
              key={label}
              className={
                columns ? cn("min-w-0", wide && "col-span-full") : "flex justify-between gap-6 py-2"
              }
            >
              <dt
                className={cn(
                  columns ? "mb-0.5 text-xs" : "text-sm",
                  strong ? "font-semibold" : "text-muted",
                )}
              >
                {label}
              </dt>
              <dd
                className={cn(
                  "min-w-0 wrap-break-word",
                  !columns && "text-right text-sm tabular-nums",
                  strong ? "font-bold" : "font-medium",
                )}
              >
                {value === 0 ? value : value || <span className="text-subtle">—</span>}
              </dd>
            </div>
          ))}
      </dl>
    </div>
  );
}
