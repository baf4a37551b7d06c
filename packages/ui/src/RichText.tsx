/** What the rich text editors share. The editor library itself belongs to the apps that use it. */
import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { IconButton } from "./Button.tsx";
import { cn } from "./cn.ts";
import type { ControlProps } from "./Field.tsx";

const CONTENT = cn(
  "min-h-36 space-y-1.5 px-3 py-2 wrap-anywhere whitespace-pre-wrap outline-none",
  "[&_:is(h2,h3)]:font-bold [&_a]:text-accent-ink [&_a]:underline [&_h2]:text-lg",
  "[&_:is(ol,ul)]:pl-5 [&_blockquote]:border-l-2 [&_blockquote]:pl-3 [&_ol]:list-decimal [&_ul]:list-disc",
);

/** The attributes of the editable element, so that its `Field` names and describes it. */
export function richTextAttributes(control: ControlProps): Record<string, string> {
  const given = Object.entries(control).filter(([, value]) => value !== undefined);
  return {
    ...Object.fromEntries(given.map(([name, value]) => [name, String(value)])),
    role: "textbox",
    "aria-multiline": "true",
    class: CONTENT,
  };
}

type FrameProps = { toolbar: ReactNode; children: ReactNode };

/** The toolbar above the editable element, in one border. */
export function RichTextFrame({ toolbar, children }: FrameProps) {
  return (
    <div className="rounded-md border border-control bg-surface -outline-offset-1 outline-focus has-aria-invalid:border-danger has-[[role=textbox]:focus]:outline-2">
      <div className="flex flex-wrap items-center gap-0.5 border-b p-1">{toolbar}</div>
      {children}
    </div>
  );
}

type ToolProps = {
  label: string;
  icon: LucideIcon;
  /** The format is on at the caret. */
  isActive: boolean;
  onClick: () => unknown;
  className?: string;
};

/** A toolbar button that leaves the caret in the text, so that the next key isn't lost. */
export function FormatButton({ isActive, className, ...button }: ToolProps) {
  return (
    <IconButton
      {...button}
      size="sm"
      aria-pressed={isActive}
      className={cn("aria-pressed:bg-accent-soft aria-pressed:text-accent-ink", className)}
      onMouseDown={(event) => event.preventDefault()}
    />
  );
}
