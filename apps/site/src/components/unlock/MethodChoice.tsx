/*
 * Offers the unlock methods as tabs that are really radio buttons, so the browser supplies the
 * arrow keys and the single selection. The inputs are transparent and stretched over their labels,
 * which take their look from the checked and focused state through `has-*` classes. The selection
 * itself belongs to the caller.
 */
import type { UnlockMethod } from "@quorvex/contracts/publicLink";
import type { Messages } from "../../lib/i18n/catalogue.ts";

interface MethodChoiceProps {
  /**
   * Any method other than "dob" is labelled with `niTab`.
   */
  methods: UnlockMethod[];
  value: UnlockMethod;
  onChange: (method: UnlockMethod) => void;
  texts: Messages["unlock"];
}

export function MethodChoice({ methods, value, onChange, texts }: MethodChoiceProps) {
  return (
    <div role="radiogroup" aria-label={texts.title} className="flex gap-1 rounded-lg bg-hover p-1">
      {methods.map((method) => (
        <label
          key={method}
          className="relative flex h-9 flex-1 items-center justify-center rounded-md font-medium text-muted outline-focus has-checked:bg-surface has-checked:text-ink has-checked:shadow-sm has-focus-visible:outline-2"
        >
          <input
            type="radio"
            name="method"
            className="absolute inset-0 size-full cursor-pointer opacity-0"
            checked={method === value}
            onChange={() => onChange(method)}
          />
          {method === "dob" ? texts.dobTab : texts.niTab}
        </label>
      ))}
    </div>
  );
}
