import { useState } from "react";
import type { Parsed } from "./parsing.ts";

type Options<Value> = {
  value: Value;
  onChange?: (value: Value) => void;
  /** Reported while the text can't be read. */
  empty: Value;
  parse: (text: string) => Parsed<Value>;
  format: (value: Value) => string;
};

/**
 * Keeps the text of an input whose value is not text. What was typed stays as it is until the input
 * is left with readable text, or until the owner sets another value.
 */
export function useTypedValue<Value>({ value, onChange, empty, parse, format }: Options<Value>) {
  const [draft, setDraft] = useState<{ text: string; value: Value; left: boolean } | null>(null);
  const [lastValue, setLastValue] = useState(value);
  if (!Object.is(value, lastValue)) {
    setLastValue(value);
    // An owner may store an empty number as 0: that doesn't replace the text being typed.
    const echoesDraft = Object.is(value, draft?.value) || (draft?.value === empty && !value);
    if (!echoesDraft) setDraft(null);
  }
  const unreadable = draft !== null && !parse(draft.text).ok;

  return {
    showProblem: unreadable && draft.left,
    discardDraft: () => setDraft(null),
    input: {
      value: draft?.text ?? format(value),
      "data-unreadable": unreadable ? "" : undefined,
      onChange: (text: string) => {
        const parsed = parse(text);
        const next = parsed.ok ? parsed.value : empty;
        setDraft({ text, value: next, left: false });
        onChange?.(next);
      },
      onBlur: () => setDraft(unreadable ? { ...draft, left: true } : null),
    },
  };
}
