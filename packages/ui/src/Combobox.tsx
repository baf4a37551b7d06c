import { Combobox as Base } from "@base-ui/react/combobox";
import { Check, ChevronDown } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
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

const names = new Intl.Collator("en-GB", { usage: "search", sensitivity: "base" });
const trimmed = (text: string) => text.trim().replaceAll(/\s+/gu, " ");

/** The option with this name. None if several have it: only the list tells them apart. */
function optionNamed(options: readonly SelectOption[], text: string): SelectOption | undefined {
  const found = options.filter(
    ({ label, disabled }) => !disabled && names.compare(trimmed(label), trimmed(text)) === 0,
  );
  return found.length === 1 ? found[0] : undefined;
}

/**
 * A select for long lists: typing narrows the options. A name that was typed in full is taken when the input is left.
 * Other text stays until somebody changes it: the value is still the last choice, and the form around can't be submitted.
 */
export function Combobox(props: Props) {
  const words = useWords();
  const [field] = splitFieldProps(props);
  const byValue = new Map(props.options.map((option) => [option.value, option]));
  const [draft, setDraft] = useState<{ text: string; left: boolean } | null>(null);
  const [lastValue, setLastValue] = useState(props.value);
  if (props.value !== lastValue) {
    setLastValue(props.value);
    // Emptying the input changes the value, too, and then the user goes on typing.
    if (draft?.left) setDraft(null);
  }
  const typed = props.disabled ? null : draft;
  const isUnfinished = typed !== null && typed.text.trim() !== "";

  const named = isUnfinished ? optionNamed(props.options, typed.text) : undefined;

  function leave() {
    if (!typed) return;
    setDraft(isUnfinished && !named ? { ...typed, left: true } : null);
    if (named && named.value !== props.value) props.onChange(named.value);
  }

  // Somebody who types quickly has left the input before its options have loaded.
  const late = typed?.left ? named?.value : undefined;
  if (late !== undefined && late === props.value) setDraft(null);
  const takeLate = useEffectEvent((value: string) => props.onChange(value));
  useEffect(() => {
    if (late !== undefined) takeLate(late);
  }, [late]);

  return (
    <Field {...field} error={isUnfinished && typed.left ? words.choiceInvalid : field.error}>
      {(control) => (
        <Base.Root<string>
          // Enter takes the first one shown. "Mill Ltd" must not choose "Acme Mill Ltd", which would stand above it.
          items={[...new Set([...(named ? [named.value] : []), ...byValue.keys()])]}
          itemToStringLabel={(value) => byValue.get(value)?.label ?? ""}
          value={byValue.has(props.value) ? props.value : null}
          onValueChange={(value) => props.onChange(value ?? "")}
          inputValue={typed?.text ?? byValue.get(props.value)?.label ?? ""}
          onInputValueChange={(text, { reason }) => {
            if (reason === "input-change") setDraft({ text, left: false });
            else if (reason === "item-press") setDraft(null);
          }}
          disabled={props.disabled}
          limit={MAX_SHOWN}
          autoHighlight
        >
          <div className="relative">
            <Base.Input
              {...control}
              placeholder={props.placeholder ?? words.select}
              data-unreadable={isUnfinished ? "" : undefined}
              onBlur={leave}
              // A chosen name is replaced as a whole, and unfinished text is corrected.
              onClick={({ currentTarget }) => !typed && currentTarget.select()}
              onKeyDown={(event) => {
                // Before the focus moves: the next input can be disabled until something is chosen here.
                if (event.key === "Tab") leave();
                if (event.key !== "Escape" || !isUnfinished) return;
                // The text is emptied, and the dialog around stays.
                event.stopPropagation();
                setDraft(null);
                if (props.value !== "") props.onChange("");
              }}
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
