import { CircleAlert, CircleCheck, Info, type LucideIcon, TriangleAlert, X } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "./Button.tsx";
import { cn } from "./cn.ts";
import { type Tone, TONE_TEXT, TONE_TINT } from "./tone.ts";
import { useWords } from "./words.ts";

const TONE_ICONS = {
  neutral: Info,
  info: Info,
  success: CircleCheck,
  warning: TriangleAlert,
  danger: CircleAlert,
} satisfies Record<Tone, LucideIcon>;

type Props = {
  tone?: Tone;
  title?: ReactNode;
  icon?: LucideIcon;
  /** Small buttons at the right. */
  actions?: ReactNode;
  onClose?: () => void;
  className?: string;
  children?: ReactNode;
};

export function Banner({ tone = "info", title, actions, onClose, children, ...props }: Props) {
  const words = useWords();
  const Icon = props.icon ?? TONE_ICONS[tone];
  return (
    <div
      role={tone === "danger" ? "alert" : "status"}
      className={cn(
        "flex items-start gap-2.5 rounded-lg border border-current/18 px-3.5 py-2.5 text-sm",
        TONE_TINT[tone],
        TONE_TEXT[tone],
        props.className,
      )}
    >
      <Icon className="mt-0.5" />
      <div className="flex min-w-0 flex-1 flex-wrap items-start gap-x-4 gap-y-3">
        <div className="min-w-0 flex-1 basis-56 wrap-break-word text-ink">
          {title && <p className="font-semibold">{title}</p>}
          {children}
        </div>
        {actions && <div className="-my-1 flex flex-wrap gap-2 self-center">{actions}</div>}
      </div>
      {onClose && (
        <Button
          variant="ghost"
          size="sm"
          icon={X}
          aria-label={words.close}
          onClick={onClose}
          className="-my-1 -mr-1.5 w-7 px-0"
        />
      )}
    </div>
  );
}
