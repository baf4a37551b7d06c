import { Progress as Base } from "@base-ui/react/progress";
import type { ReactNode } from "react";
import { cn } from "./cn.ts";
import { type Tone, TONE_FILL } from "./tone.ts";

type Props = {
  label: string;
  hideLabel?: boolean;
  /** Null while the amount of work is unknown. */
  value: number | null;
  max?: number;
  /** Shown at the right of the label: "3 of 12". */
  detail?: ReactNode;
  tone?: Tone;
  className?: string;
};

export function Progress({ label, value, max = 100, tone = "info", ...props }: Props) {
  return (
    <Base.Root
      // Rounded, because a tiny number is written as "7e-7", which is no valid `aria-valuenow`.
      value={value === null ? null : Number(Math.min(value, max).toFixed(2))}
      max={max || 1}
      aria-label={label}
      className={cn("w-full", props.className)}
    >
      {!props.hideLabel && (
        <div className="mb-1.5 flex justify-between gap-3 text-xs">
          <span className="truncate font-medium">{label}</span>
          <span className="shrink-0 text-muted tabular-nums">{props.detail}</span>
        </div>
      )}
      <Base.Track className="h-1.5 overflow-hidden rounded-full bg-ink/10">
        <Base.Indicator
          className={cn(
            "h-full rounded-full transition-[width] data-indeterminate:animate-pulse",
            TONE_FILL[tone],
          )}
        />
      </Base.Track>
    </Base.Root>
  );
}
