import { Combobox as Base } from "@base-ui/react/combobox";
import { Check, ChevronDown } from "lucide-react";
import { cn } from "./cn.ts";
import { OptionText, type SelectOption } from "./CustomSelect.tsx";
import { Field, type FieldProps, splitFieldProps } from "./Field.tsx";
import { controlClass, type ControlSize, POPUP, POPUP_ITEM, POPUP_LAYER } from "./styles.ts";
import { useWords } from "./words.ts";

type Props = FieldProps & {
  options: readonly SelectOption[];
  /** "" while nothing is chosen. */
  value: string;
  onChange: (value: string) => void;
  placeholder?: string;
  size?: ControlSize;
  disabled?: boolean;
};

const MAX_SHOWN = 200;

/** A select for long lists: typing narrows the options. */
export function Combobox(props: Props) {
  const words = useWords();
  const [field] = splitFieldProps(props);
  const byValue = new Map(props.options.map((option) => [option.value, option]));

  return (
    <Field {...field}>
      {(control) => (
        <Base.Root<string>
          items={[...byValue.keys()]}
          itemToStringLabel={(value) => byValue.get(value)?.label ?? ""}
          value={byValue.has(props.value) ? props.value : null}
          onValueChange={(value) => props.onChange(value ?? "")}
          disabled={props.disabled}
          limit={MAX_SHOWN}
          autoHighlight
        >
          <div className="relative">
            <Base.Input
              {...control}
              placeholder={props.placeholder ?? words.select}
              className={cn(controlClass(props.size), "block pr-8")}
            />
            <Base.Trigger
              aria-label={words.showOptions}
              className="absolute inset-y-0 right-0 grid w-8 place-items-center text-subtle"
            >
              <ChevronDown />
            </Base.Trigger>
          </div>
          <Base.Portal>
            <Base.Positioner align="start" sideOffset={4} className={POPUP_LAYER}>
              <Base.Popup className={cn(POPUP, "w-(--anchor-width) min-w-48")}>
                <Base.Empty className="text-sm text-muted not-empty:p-3">
                  {words.noMatches}
                </Base.Empty>
                <Base.List
                  aria-label={field.label}
                  className="max-h-[min(240px,var(--available-height))] scroll-py-1 overflow-y-auto not-empty:p-1"
                >
                  {(value: string) => (
                    <Base.Item
                      key={value}
                      value={value}
                      disabled={byValue.get(value)?.disabled}
                      className={cn(POPUP_ITEM, "data-selected:font-semibold")}
                    >
                      <OptionText {...byValue.get(value)} />
                      {value === props.value && <Check className="text-accent-ink" />}
                    </Base.Item>
                  )}
                </Base.List>
              </Base.Popup>
            </Base.Positioner>
          </Base.Portal>
        </Base.Root>
      )}
    </Field>
  );
}
