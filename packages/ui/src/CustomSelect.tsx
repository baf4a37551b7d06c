import { Select } from "@base-ui/react/select";
import { Check, ChevronDown, type LucideIcon } from "lucide-react";
import { type ReactNode, useCallback, useState } from "react";
import { cn } from "./cn.ts";
import { Field, type FieldProps, splitFieldProps } from "./Field.tsx";
import { OptionBadge } from "./OptionBadge.tsx";
import { controlClass, type ControlSize, POPUP, POPUP_ITEM, POPUP_LAYER } from "./styles.ts";
import { useWords } from "./words.ts";

export type SelectOption<Value extends string = string> = {
  value: Value;
  label: string;
  description?: string;
  icon?: LucideIcon;
  disabled?: boolean;
  className?: string;
};

type Props<Value extends string> = FieldProps & {
  /** Empty entries are skipped, so `condition && option` works. */
  options: readonly (SelectOption<Value> | false | null | undefined)[] | undefined;
  /** "" or a value that no option has shows the placeholder. */
  value: Value | "" | null | undefined;
  onChange: (value: NoInfer<Value>) => void;
  placeholder?: string;
  /** Shown for an option with an empty label. */
  unnamedLabel?: string;
  icon?: LucideIcon;
  /** A shorter list with the tick at the left. */
  compact?: boolean;
  size?: ControlSize;
  disabled?: boolean;
};

export function CustomSelect<Value extends string>(props: Props<Value>) {
  const words = useWords();
  const [field] = splitFieldProps(props);
  const { value, icon: Icon, compact } = props;
  const options = (props.options ?? []).filter((option) => !!option);
  const chosen = options.find((option) => option.value === value);
  const labelOf = (option: SelectOption) => option.label || props.unnamedLabel;

  return (
    <Field {...field}>
      {(control) => (
        <Select.Root<Value>
          value={chosen?.value ?? null}
          onValueChange={(next, { reason }) => {
            // When the options change, Base UI may go back to the first value that it was given.
            // Like typing on the closed control, that has no reason; unlike typing, it needs no focus.
            const isByUser = reason !== "none" || document.activeElement?.id === control.id;
            if (next !== null && isByUser) props.onChange(next);
          }}
          disabled={props.disabled}
        >
          <Select.Trigger
            {...control}
            className={cn(controlClass(props.size), "group flex items-center gap-2 pr-2")}
          >
            {Icon && <Icon className="text-subtle" />}
            {!Icon && chosen?.icon && (
              <OptionBadge icon={chosen.icon} value={chosen.value} chosen />
            )}
            <span className={cn("flex-1 truncate", !chosen && !value && "text-subtle")}>
              {chosen ? labelOf(chosen) : (props.placeholder ?? words.select)}
            </span>
            <ChevronDown className="text-subtle transition-transform group-data-popup-open:rotate-180" />
          </Select.Trigger>
          <Select.Portal>
            <Select.Positioner
              alignItemWithTrigger={false}
              align="start"
              sideOffset={4}
              className={POPUP_LAYER}
            >
              <OptionList label={field.label} compact={compact}>
                {options.map((option) => (
                  <Select.Item
                    key={option.value}
                    value={option.value}
                    disabled={option.disabled}
                    className={cn(
                      POPUP_ITEM,
                      "data-selected:bg-accent-soft data-selected:font-semibold",
                      option.className,
                    )}
                  >
                    {option.icon && (
                      <OptionBadge
                        icon={option.icon}
                        value={option.value}
                        chosen={option === chosen}
                      />
                    )}
                    <OptionText label={labelOf(option)} description={option.description} />
                    <Check
                      className={cn(
                        "text-accent-ink",
                        option !== chosen && "invisible",
                        compact && "order-first",
                      )}
                    />
                  </Select.Item>
                ))}
              </OptionList>
            </Select.Positioner>
          </Select.Portal>
        </Select.Root>
      )}
    </Field>
  );
}

export function OptionText({ label, description }: { label?: string; description?: string }) {
  return (
    <span className="min-w-0 flex-1">
      {label}
      {description && <span className="block text-xs font-normal text-muted">{description}</span>}
    </span>
  );
}

/** The scrolling list. While it is at its top and has more below, an arrow at its foot says so. */
function OptionList(props: { label: string; compact?: boolean; children: ReactNode }) {
  const [hint, setHint] = useState(false);
  const watch = useCallback((list: HTMLDivElement | null) => {
    if (!list) return;
    const update = () => setHint(list.scrollTop === 0 && list.scrollHeight > list.clientHeight);
    const observer = new ResizeObserver(update);
    observer.observe(list);
    list.addEventListener("scroll", update, { passive: true });
    return () => {
      observer.disconnect();
      list.removeEventListener("scroll", update);
    };
  }, []);

  return (
    <Select.Popup className={cn(POPUP, "relative w-(--anchor-width) min-w-32 overflow-hidden")}>
      <Select.List
        ref={watch}
        aria-label={props.label}
        className={cn(
          "scroll-py-1 overflow-y-auto p-1 outline-none",
          props.compact
            ? "max-h-[min(180px,var(--available-height))]"
            : "max-h-[min(240px,var(--available-height))]",
        )}
      >
        {props.children}
      </Select.List>
      {hint && (
        <div
          data-scroll-hint
          className="pointer-events-none absolute inset-x-0 bottom-0 flex h-7 items-end justify-center bg-linear-to-t from-raised"
        >
          <ChevronDown className="animate-bounce text-muted" />
        </div>
      )}
    </Select.Popup>
  );
}
