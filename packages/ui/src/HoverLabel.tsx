import { Tooltip } from "@base-ui/react/tooltip";
import type { ReactElement, ReactNode } from "react";

type Props = {
  label: ReactNode;
  side?: "top" | "right" | "bottom" | "left";
  disabled?: boolean;
  /** One focusable element. It needs its own accessible name. */
  children: ReactElement;
};

/** A short label on hover and keyboard focus. For an explanation, use `Tooltip`. */
export function HoverLabel({ label, side = "top", disabled, children }: Props) {
  return (
    <Tooltip.Root disabled={disabled} disableHoverablePopup>
      <Tooltip.Trigger delay={300} render={children} />
      <Tooltip.Portal>
        <Tooltip.Positioner side={side} sideOffset={8} className="pointer-events-none z-999999">
          <Tooltip.Popup className="max-w-64 animate-fade-in rounded-md bg-ink px-2 py-1 text-xs font-medium text-surface shadow-popup">
            {label}
          </Tooltip.Popup>
        </Tooltip.Positioner>
      </Tooltip.Portal>
    </Tooltip.Root>
  );
}
