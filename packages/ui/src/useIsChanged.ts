import { useState } from "react";

/**
 * True while the values differ from those of the first render. For the `isChanged` of a `Dialog` or `Form` whose
 * values aren't in `useForm`.
 */
export function useIsChanged(values: unknown): boolean {
  const current = JSON.stringify(values);
  const [opening] = useState(current);
  return current !== opening;
}
