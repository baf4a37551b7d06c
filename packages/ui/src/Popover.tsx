import { Popover as Base } from "@base-ui/react/popover";
import type { ReactElement, ReactNode } from "react";
import { cn } from "./cn.ts";
import { POPUP, POPUP_LAYER } from "./styles.ts";

type Props = {
  /** A `Button` or an `IconButton`. */
  trigger: ReactElement;
  label: string;
  side?: "top" | "right" | "bottom" | "left";
  align?: "start" | "center" | "end";
  /** Where there is no room above or below, it scrolls instead of moving beside the trigger. */
  keepClearOfRow?: boolean;
  /** A small pointer towards a trigger that is above or below. */
  arrow?: boolean;
  /** Also opens while the pointer is on the trigger. */
  openOnHover?: boolean;
  open?: boolean;
  onOpenChange?: (open: boolean) => void;
  className?: string;
  children: ReactNode;
};

export function Popover({ trigger, label, side, align = "start", ...props }: Props) {
  return (
    <Base.Root open={props.open} onOpenChange={(open) => props.onOpenChange?.(open)}>
      <Base.Trigger render={trigger} openOnHover={props.openOnHover} />
      <Base.Portal>
        <Base.Positioner
          side={side}
          align={align}
          sideOffset={props.arrow ? 8 : 6}
          collisionAvoidance={props.keepClearOfRow ? { fallbackAxisSide: "none" } : undefined}
          className={POPUP_LAYER}
        >
          <Base.Popup
            aria-label={label}
            className={cn(
              POPUP,
              "max-h-(--available-height) w-72 overflow-y-auto p-4",
              props.className,
            )}
          >
            {props.children}
          </Base.Popup>
          {props.arrow && (
            <Base.Arrow className="size-2.5 rotate-45 bg-raised data-closed:hidden data-[side=bottom]:-top-[4px] data-[side=bottom]:border-t data-[side=bottom]:border-l data-[side=top]:-bottom-[4px] data-[side=top]:border-r data-[side=top]:border-b" />
          )}
        </Base.Positioner>
      </Base.Portal>
    </Base.Root>
  );
}
