/*
 * Draws one labelled set of native radio inputs inside a Field and reports the picked option's
 * value. The caller owns the selection: props.value decides which input is checked, and a click
 * only calls onChange. The Field hands its render function a control object, whose id becomes the
 * inputs' shared name and the stem of each option's label and description ids.
 */
import { Badge } from "./Badge.tsx";
import { cn } from "./cn.ts";
import type { SelectOption } from "./CustomSelect.tsx";
import { Field, type FieldProps, splitFieldProps } from "./Field.tsx";

type Props<Value extends string> = FieldProps & {
  options: readonly (SelectOption<Value> & { badge?: string })[];
  /**
   * Compared with === against each option, so "", null or undefined leaves the group without a
   * choice unless an option has that very value.
   */
  value: Value | "" | null | undefined;
  /**
   * NoInfer keeps the handler's parameter from widening Value, which is inferred from options and
   * value.
   */
  onChange: (value: NoInfer<Value>) => void;
  /** "cards" are bordered boxes that share a row when there is room. */
  layout?: "column" | "row" | "cards";
  disabled?: boolean;
};

/**
 * In cards, min(12rem,100%) stops a column from being wider than a box narrower than 12rem. At
 * 40rem, three columns and two 0.75rem gaps need 37.5rem and fit; a fourth would need 50.25rem.
 */
const LAYOUTS = {
  column: "flex flex-col gap-2.5",
  row: "flex flex-wrap gap-x-5 gap-y-2",
  cards: "grid grid-cols-[repeat(auto-fit,minmax(min(12rem,100%),1fr))] gap-3",
};

/**
 * The input comes first in the label, so the reversed row puts it at the right edge of the card.
 */
const CARD =
  "flex-row-reverse justify-between rounded-lg border border-line-strong bg-surface p-3.5 transition-colors hover:border-control has-checked:border-accent has-checked:bg-accent-soft/60 has-checked:ring-1 has-checked:ring-accent";

export function RadioGroup<Value extends string>(props: Props<Value>) {
  const [field] = splitFieldProps(props);
  const { layout = "column" } = props;
  const cards = layout === "cards";

  return (
    <Field {...field}>
      {(control) => (
        <div {...control} role="radiogroup" className={LAYOUTS[layout]}>
          {props.options.map(
            ({ value, label, description, icon: Icon, disabled, badge }, index) => (
              <label
                key={value}
                className={cn(
                  "flex cursor-pointer items-start gap-2.5 has-disabled:cursor-not-allowed has-disabled:opacity-60",
                  cards && CARD,
                )}
              >
                <input
                  type="radio"
                  name={control.id}
                  aria-labelledby={`${control.id}-${index}`}
                  aria-describedby={description && `${control.id}-${index}-description`}
                  checked={value === props.value}
                  disabled={props.disabled || disabled}
                  onChange={() => props.onChange(value)}
                  className="mt-0.5 size-4 shrink-0 cursor-[inherit] appearance-none rounded-full border border-control bg-surface checked:border-5 checked:border-accent checked:bg-white"
                />
                <span className="min-w-0">
                  {cards && Icon && <Icon className="mb-2.5 size-5 text-accent-ink" />}
                  <span id={`${control.id}-${index}`} className={cn(cards && "font-semibold")}>
                    {label}
                  </span>
                  {badge && (
                    <span className="ml-2">
                      <Badge>{badge}</Badge>
                    </span>
                  )}
                  {description && (
                    <span
                      id={`${control.id}-${index}-description`}
                      className="mt-0.5 block text-xs leading-4.5 text-muted"
                    >
                      {description}
                    </span>
                  )}
                </span>
              </label>
            ),
          )}
        </div>
      )}
    </Field>
  );
}
