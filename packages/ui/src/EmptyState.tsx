import { CircleAlert, Inbox, type LucideIcon, RotateCw } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "./Button.tsx";
import { cn } from "./cn.ts";
import { IconTile } from "./IconTile.tsx";
import type { Tone } from "./tone.ts";
import { useWords } from "./words.ts";

type Props = {
  title: string;
  description?: ReactNode;
  icon?: LucideIcon;
  tone?: Tone;
  /** The button that fills the view. */
  action?: ReactNode;
  compact?: boolean;
};

export function EmptyState({ title, description, icon = Inbox, tone, action, compact }: Props) {
  return (
    <div
      className={cn(
        "flex flex-1 flex-col items-center justify-center px-6 text-center",
        compact ? "py-6" : "py-14",
      )}
    >
      <IconTile
        icon={icon}
        tone={tone ?? "neutral"}
        className={cn("mb-3", !compact && "size-11")}
      />
      <p className="font-semibold">{title}</p>
      {description && (
        <div className="mt-1 max-w-sm text-sm text-balance text-muted">{description}</div>
      )}
      {action && <div className="mt-4 flex flex-wrap justify-center gap-2">{action}</div>}
    </div>
  );
}

type FailedProps = { title?: string; message?: string; onRetry?: () => unknown; compact?: boolean };

export function FailedState({ title, message, onRetry, compact }: FailedProps) {
  const words = useWords();
  const retry = onRetry && (
    <Button icon={RotateCw} onClick={() => onRetry()}>
      {words.retry}
    </Button>
  );
  return (
    <div role="alert" className="flex flex-1">
      <EmptyState
        icon={CircleAlert}
        tone="danger"
        title={title ?? words.failed}
        description={message}
        action={retry}
        compact={compact}
      />
    </div>
  );
}
