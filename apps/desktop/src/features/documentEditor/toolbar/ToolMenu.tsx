/*
 * Shared building blocks of the toolbar: a button with a popover, a menu row and a round colour
 * button. ToolMenu owns the open state and hands its content a `close` function, because a click
 * on a row doesn't close the menu by itself. The row and the colour button keep no state: the
 * caller says what is selected, and they show it by their look and through `aria-pressed`.
 */
import { Button, IconButton } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { Popover } from "@quorvex/ui/Popover";
import { Check, ChevronDown, type LucideIcon } from "lucide-react";
import { type ComponentProps, type ReactNode, useState } from "react";

interface ToolMenuProps {
  label: string;
  icon?: LucideIcon;
  /** Shown on the button. Without it the button is only its icon. */
  text?: ReactNode;
  /** The current choice that `text` shows. A screen reader gets it after the label. */
  value?: string;
  /** A centred menu has a pointer towards its button. */
  align?: "start" | "center" | "end";
  className?: string;
  /**
   * Runs on each render of ToolMenu, also while the menu is closed, so it should only build
   * elements and have no side effects.
   */
  children: (close: () => void) => ReactNode;
}

/** A toolbar button with a menu under it. */
export function ToolMenu({ label, icon, text, value, align, className, children }: ToolMenuProps) {
  const [isOpen, setOpen] = useState(false);
  // An icon without `text` gives the small square button. Otherwise `aria-label` replaces the
  // visible text for a screen reader, so the current choice has to be part of it: the label "Font"
  // with the value "Arial" is read as "Font: Arial".
  const trigger =
    icon && text === undefined ? (
      <IconButton icon={icon} label={label} className="size-8" />
    ) : (
      <Button
        variant="ghost"
        aria-label={value ? `${label}: ${value}` : label}
        icon={icon}
        iconEnd={ChevronDown}
        className="h-8 gap-1 px-2 font-medium"
      >
        {text}
      </Button>
    );
  return (
    <Popover
      trigger={trigger}
      label={label}
      align={align}
      arrow={align === "center"}
      keepClearOfRow
      open={isOpen}
      onOpenChange={setOpen}
      className={cn("w-auto p-1.5", className)}
    >
      {children(() => setOpen(false))}
    </Popover>
  );
}

type ChoiceProps = ComponentProps<"button"> & { icon?: LucideIcon; selected?: boolean };

/**
 * The other button props are spread after `type` and `aria-pressed`, so a caller can override
 * those two, but `className` is merged with the row's own. If `selected` is left out,
 * `aria-pressed` is absent and the row is a plain action instead of a toggle.
 */
export function Choice({ icon: Icon, selected, className, children, ...button }: ChoiceProps) {
  return (
    <button
      type="button"
      aria-pressed={selected}
      {...button}
      className={cn(
        "flex min-h-8 w-full items-center gap-2 rounded-md px-2 py-1 text-left text-sm -outline-offset-2 hover:bg-hover aria-pressed:bg-accent-soft",
        className,
      )}
    >
      {Icon && <Icon className="text-muted" />}
      <span className="min-w-0 flex-1">{children}</span>
      {selected && <Check className="text-accent-ink" />}
    </button>
  );
}

interface SwatchProps {
  color: string;
  label: string;
  selected: boolean;
  onClick: () => void;
}

/**
 * The button shows no text, so `label` serves as both its accessible name and its tooltip.
 */
export function Swatch({ color, label, selected, onClick }: SwatchProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      aria-pressed={selected}
      onClick={onClick}
      style={{ background: color }}
      className="grid size-7 place-items-center rounded-full border border-control text-white ring-accent ring-offset-2 ring-offset-raised aria-pressed:ring-2"
    >
      {selected && <Check />}
    </button>
  );
}
