import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "./cn.ts";
import { type Tone, TONE_TEXT } from "./tone.ts";

type Props = {
  label: string;
  value: ReactNode;
  hint?: ReactNode;
  icon?: LucideIcon;
  /** Colours the figure. */
  tone?: Tone;
  onClick?: () => unknown;
  /** For a tile that sets a filter: whether that filter is in force. */
  selected?: boolean;
};

export function StatTile({ label, value, hint, icon: Icon, tone, onClick, selected }: Props) {
  const Box = onClick ? "button" : "div";
  return (
    <Box
      {...(onClick && { type: "button", onClick: () => void onClick() })}
      aria-pressed={selected}
      className={cn(
        "flex min-w-0 flex-col rounded-xl border bg-surface px-4 py-3.5 text-left shadow-card",
        onClick && "transition-colors hover:border-control",
        selected && "border-accent ring-1 ring-accent hover:border-accent",
      )}
    >
      <span className="flex w-full items-center justify-between gap-2 text-sm font-medium text-muted">
        {label}
        {Icon && <Icon className="text-subtle" />}
      </span>
      <span
        className={cn(
          "mt-1 text-xl font-bold tracking-tight tabular-nums",
          tone && TONE_TEXT[tone],
        )}
      >
        {value}
      </span>
      {hint && <span className="mt-0.5 text-xs text-muted">{hint}</span>}
    </Box>
  );
}

/** As many tiles in a row as fit. Four that don't fit make two rows of two, not three and one. */
export function StatGrid({ children }: { children: ReactNode }) {
  return (
    <div className="@container">
      <div className="grid grid-cols-[repeat(auto-fit,minmax(10rem,1fr))] gap-3 @max-[42.25rem]:has-[>:nth-child(4):last-child]:grid-cols-2">
        {children}
      </div>
    </div>
  );
}
