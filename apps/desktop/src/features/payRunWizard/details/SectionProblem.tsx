import { cn } from "@quorvex/ui/cn.ts";

/** A section's status line: the problem in red, or else a quiet note. */
export function SectionProblem({
  text,
  otherwise,
}: {
  text: string | undefined;
  otherwise?: string;
}) {
  if (!text && !otherwise) return null;
  return (
    <p className={cn("text-sm", text ? "font-medium text-danger" : "text-muted")}>
      {text ?? otherwise}
    </p>
  );
}
