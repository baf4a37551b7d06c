import { ContextMenu as BaseContextMenu } from "@base-ui/react/context-menu";
import { Menu as Base } from "@base-ui/react/menu";
import { Check, Ellipsis, type LucideIcon } from "lucide-react";
import type { ReactElement, ReactNode } from "react";
import { Button } from "./Button.tsx";
import { cn } from "./cn.ts";
import { POPUP, POPUP_ITEM, POPUP_LAYER } from "./styles.ts";

type MenuProps = {
  side?: "top" | "right" | "bottom";
  align?: "start" | "end";
  /** Where to go on once the menu is closed, such as the box that it has added. By default, to its button. */
  nextFocus?: (() => HTMLElement | null) | undefined;
  onOpen?: () => void;
  children: ReactNode;
} & ({ trigger: ReactElement; label?: never } | { label: string; trigger?: never });

type PopupProps = Pick<MenuProps, "side" | "align" | "nextFocus" | "children">;

function MenuPopup({ side, align, nextFocus, children }: PopupProps) {
  return (
    <Base.Portal>
      <Base.Positioner side={side} align={align} sideOffset={4} className={POPUP_LAYER}>
        <Base.Popup
          {...(nextFocus && { finalFocus: nextFocus })}
          onClick={(event) => event.stopPropagation()}
          className={cn(POPUP, "max-h-(--available-height) min-w-48 overflow-y-auto p-1")}
        >
          {children}
        </Base.Popup>
      </Base.Positioner>
    </Base.Portal>
  );
}

/** With `label` the trigger is a "…" button of that name; otherwise give your own `trigger`. */
export function Menu({ trigger, label, align = "end", onOpen, ...popup }: MenuProps) {
  const dots = (
    <Button aria-label={label} variant="ghost" size="sm" className="w-7 px-0">
      <Ellipsis />
    </Button>
  );
  return (
    <Base.Root onOpenChange={(isOpen) => isOpen && onOpen?.()}>
      <Base.Trigger render={trigger ?? dots} onClick={(event) => event.stopPropagation()} />
      <MenuPopup align={align} {...popup} />
    </Base.Root>
  );
}

/** Opens at the pointer on a right click on `trigger`. Offer its actions in a visible place too. */
export function ContextMenu({ trigger, children }: { trigger: ReactElement; children: ReactNode }) {
  return (
    <BaseContextMenu.Root>
      <BaseContextMenu.Trigger render={trigger} />
      <MenuPopup>{children}</MenuPopup>
    </BaseContextMenu.Root>
  );
}

type ItemProps = {
  onClick: () => unknown;
  icon?: LucideIcon;
  danger?: boolean;
  disabled?: boolean;
  /** Makes the item a ticked or unticked choice. */
  checked?: boolean;
  children: ReactNode;
};

export function MenuItem({ onClick, icon: Icon, danger, disabled, checked, children }: ItemProps) {
  const item = {
    disabled,
    onClick: () => void onClick(),
    className: cn(POPUP_ITEM, "pr-3", danger && "text-danger data-highlighted:bg-danger-soft"),
    children: (
      <>
        {Icon && <Icon className={danger ? undefined : "text-muted"} />}
        <span className="flex-1">{children}</span>
        {checked && <Check className="text-accent-ink" />}
      </>
    ),
  };
  if (checked === undefined) return <Base.Item {...item} />;
  return <Base.CheckboxItem checked={checked} closeOnClick {...item} />;
}

export function MenuSeparator() {
  return <Base.Separator className="-mx-1 my-1 h-px bg-line" />;
}

export function MenuGroup({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Base.Group>
      <Base.GroupLabel className="truncate px-2 py-1.5 text-xs font-medium text-subtle">
        {label}
      </Base.GroupLabel>
      {children}
    </Base.Group>
  );
}
