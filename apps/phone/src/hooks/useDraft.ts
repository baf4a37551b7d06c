import { useState } from "react";

export interface Draft<Values> {
  values: Values;
  /** The change handler of one value. */
  set: <Name extends keyof Values>(name: Name) => (value: Values[Name]) => void;
  /** Some value differs from the one that the form began with. */
  isDirty: boolean;
}

/** The answers of a form. */
export function useDraft<Values extends object>(start: Values): Draft<Values> {
  const [initial] = useState(start);
  const [values, setValues] = useState(start);
  return {
    values,
    set: (name) => (value) => setValues((before) => ({ ...before, [name]: value })),
    isDirty: (Object.keys(values) as (keyof Values)[]).some(
      (name) => values[name] !== initial[name],
    ),
  };
}
