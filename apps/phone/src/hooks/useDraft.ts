import { useState } from "react";
import { useKept } from "./useKept";

export interface Draft<Values> {
  values: Values;
  /** The change handler of one value. */
  set: <Name extends keyof Values>(name: Name) => (value: Values[Name]) => void;
  /** Some value differs from the one that the form began with. */
  isDirty: boolean;
}

/** The answers of a form. They are kept under the key until they are sent or discarded. */
export function useDraft<Values extends object>(key: string, start: Values): Draft<Values> {
  const [initial] = useState(start);
  const [values, change] = useKept(key, start);
  return {
    values,
    set: (name) => (value) => change((before) => ({ ...before, [name]: value })),
    isDirty: (Object.keys(values) as (keyof Values)[]).some(
      (name) => values[name] !== initial[name],
    ),
  };
}
