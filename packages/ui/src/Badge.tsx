import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "./cn.ts";
import { type Tone, TONE_FILL, TONE_TEXT, TONE_TINT } from "./tone.ts";

type Props = {
  tone?: Tone;
  icon?: LucideIcon;
  dot?: boolean;
  className?: string;
  children: ReactNode;
};

export function Badge({ tone = "neutral", icon: Icon, dot, className, children }: Props) {
  return (
    <span
      className={cn(
        "inline-flex h-5.5 w-fit shrink-0 items-center gap-1.5 rounded-md px-2 align-middle text-xs font-semibold whitespace-nowrap",
        TONE_TINT[tone],
        TONE_TEXT[tone],
        className,
      )}
    >
      {dot && <span className="size-1.5 rounded-full bg-current" />}
      {Icon && <Icon className="-ml-0.5 size-3.5" />}
      {children}
    </span>
  );
}

const COUNT_TONES = {
  accent: "bg-accent text-white",
  danger: "bg-danger-solid text-white",
  neutral: "bg-ink/8 text-muted",
};

type CountProps = { count: number; tone?: keyof typeof COUNT_TONES; className?: string };

/** Nothing at 0, "99+" above 99. */
export function CountBadge({ count, tone = "accent", className }: CountProps) {
  if (count <= 0) return null;
  return (
    <span
      className={cn(
        "inline-flex h-4.5 min-w-4.5 shrink-0 items-center justify-center rounded-full px-1.25 text-2xs font-bold tabular-nums",
        COUNT_TONES[tone],
        className,
      )}
    >
      {count > 99 ? "99+" : count}
    </span>
  );
}

/** A status mark. Put a word beside it: colour alone says nothing to some users. */
export function Dot({ tone, className }: { tone: Tone; className?: string }) {
  return (
    <span className={cn("inline-block size-2 shrink-0 rounded-full", TONE_FILL[tone], className)} />
  );
}
