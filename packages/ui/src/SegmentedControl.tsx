/*
 * Offers a row of labels that look like buttons, each with an invisible native radio stretched
 * over it. The radio takes the clicks and the arrow keys, and the label's has-checked and
 * has-focus-visible classes draw its state. Selection lives with the caller, so the highlight
 * moves only when a new value comes back in.
 */
import type { LucideIcon } from "lucide-react";
import { useId } from "react";
import { cn } from "./cn.ts";
import type { ControlSize } from "./styles.ts";

type Props<Value extends string> = {
  label: string;
  options: readonly { value: Value; label: string; icon?: LucideIcon; count?: number }[];
  value: Value;
  onChange: (value: NoInfer<Value>) => void;
  /**
   * The text moves to a tooltip and stays as the radio's aria-label, so each option then needs an
   * icon to be recognisable.
   */
  iconsOnly?: boolean;
  size?: ControlSize;
  className?: string;
};

/** Two to five views or filters of the same thing. */
export function SegmentedControl<Value extends string>(props: Props<Value>) {
  // Radios with the same name exclude each other, so each control on a page needs a name of its
  // own.
  const name = useId();
  return (
    <div
      role="radiogroup"
      aria-label={props.label}
      className={cn(
        "inline-flex w-fit shrink-0 rounded-md bg-ink/6 p-0.5",
        props.size === "sm" ? "h-7 text-xs" : "h-9 text-sm",
        props.className,
      )}
    >
      {props.options.map(({ value, label, icon: Icon, count }) => (
        <label
          key={value}
          title={props.iconsOnly ? label : undefined}
          className="relative flex flex-1 items-center justify-center gap-1.5 rounded-[5px] px-2.5 font-medium whitespace-nowrap text-muted outline-focus hover:text-ink has-checked:bg-surface has-checked:text-ink has-checked:shadow-card has-checked:ring-1 has-checked:ring-line-strong has-focus-visible:outline-2"
        >
          <input
            type="radio"
            name={name}
            aria-label={label}
            checked={value === props.value}
            onChange={() => props.onChange(value)}
            className="absolute inset-0 cursor-pointer appearance-none outline-none"
          />
          {Icon && <Icon />}
          {!props.iconsOnly && label}
          {count !== undefined && <span className="text-xs text-muted tabular-nums">{count}</span>}
        </label>
      ))}
    </div>
  );
}
