import type { LucideIcon } from "lucide-react";
import { cn } from "./cn.ts";
import { type Tone, TONE_TEXT, TONE_TINT } from "./tone.ts";

type Props = { icon: LucideIcon; tone?: Tone; className?: string };

export function IconTile({ icon: Icon, tone = "info", className }: Props) {
  return (
    <span
      className={cn(
        "grid size-9 shrink-0 place-items-center rounded-lg",
        TONE_TINT[tone],
        TONE_TEXT[tone],
        className,
      )}
    >
      <Icon className="size-1/2" />
    </span>
  );
}
