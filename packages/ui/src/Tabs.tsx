/*
 * Shows a tab bar with one panel under it, and offers a wrapper that keeps a tab's content alive.
 * The caller owns the current value and passes the matching content as children. The panel takes
 * that same value, so it is the active one whichever tab is chosen, and a KeptTab inside it can
 * outlive a switch as long as the caller goes on rendering it.
 */
import { Tabs as Base } from "@base-ui/react/tabs";
import type { LucideIcon } from "lucide-react";
import { type ReactNode, useState } from "react";
import { CountBadge } from "./Badge.tsx";
import { cn } from "./cn.ts";

export type Tab<Value extends string> = {
  value: Value;
  label: string;
  icon?: LucideIcon;
  count?: number;
  disabled?: boolean;
};

type Props<Value extends string> = {
  label: string;
  /**
   * False entries are dropped, so a caller can write a condition in front of a tab.
   */
  tabs: readonly (Tab<Value> | false)[];
  value: Value;
  onChange: (value: NoInfer<Value>) => void;
  className?: string;
  /** The content of the current tab. */
  children: ReactNode;
};

export function Tabs<Value extends string>(props: Props<Value>) {
  return (
    <Base.Root
      value={props.value}
      onValueChange={(value) => props.onChange(value as Value)}
      className={cn("flex min-w-0 flex-col gap-5", props.className)}
    >
      <Base.List
        aria-label={props.label}
        className="flex shrink-0 gap-5 overflow-x-auto shadow-[inset_0_-1px_var(--line)]"
      >
        {props.tabs
          .filter((tab) => !!tab)
          .map(({ value, label, icon: Icon, count, disabled }) => (
            <Base.Tab
              key={value}
              value={value}
              disabled={disabled}
              className="flex h-10 shrink-0 items-center gap-1.5 border-b-2 border-transparent text-sm font-semibold text-muted -outline-offset-2 transition-colors hover:text-ink aria-selected:border-accent aria-selected:text-ink data-disabled:opacity-50"
            >
              {Icon && <Icon />}
              {label}
              {count !== undefined && <CountBadge count={count} tone="neutral" />}
            </Base.Tab>
          ))}
      </Base.List>
      <Base.Panel value={props.value} className="flex min-h-0 flex-1 flex-col gap-5">
        {props.children}
      </Base.Panel>
    </Base.Root>
  );
}

/** A tab's content that stays mounted once it was shown, so that unsaved input survives a look at another tab. */
export function KeptTab({ isShown, children }: { isShown: boolean; children: ReactNode }) {
  // Starts as isShown, so a tab that is open at first counts as shown from the first render.
  const [wasShown, setWasShown] = useState(isShown);
  // Set during render, which makes React render again at once; the wasShown check ends that after
  // one extra pass. It never goes back to false.
  if (isShown && !wasShown) setWasShown(true);
  // A tab that was never opened costs nothing: its children mount on the first visit and are only
  // hidden after that.
  if (!isShown && !wasShown) return null;
  return (
    <div hidden={!isShown} className="flex min-h-0 flex-1 flex-col gap-5">
      {children}
    </div>
  );
}
