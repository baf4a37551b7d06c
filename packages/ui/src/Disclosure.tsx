import { ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "./cn.ts";

type Props = { title: ReactNode; defaultOpen?: boolean; className?: string; children: ReactNode };

/** Details that most users don't need. */
export function Disclosure({ title, defaultOpen, className, children }: Props) {
  return (
    <details open={defaultOpen} className={cn("[&[open]>summary>svg]:rotate-90", className)}>
      <summary className="flex min-h-6 list-none items-center gap-1.5 rounded-sm text-sm font-semibold">
        <ChevronRight className="text-muted transition-transform" />
        {title}
      </summary>
      <div className="mt-3 flex flex-col gap-4">{children}</div>
    </details>
  );
}
