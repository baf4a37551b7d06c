import { type Dispatch, type SetStateAction, useEffect, useState } from "react";
import { getItem, setItem } from "../storage.ts";

/** `useState` that survives a restart. `key` must not change while the component is mounted. */
export function usePersistedState<Value>(
  key: string,
  initial: Value,
): [Value, Dispatch<SetStateAction<Value>>] {
  const [value, setValue] = useState(() => getItem(key, initial));
  useEffect(() => setItem(key, value), [key, value]);
  return [value, setValue];
}
