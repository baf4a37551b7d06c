import { useEffect, useRef } from "react";

/**
 * Gives the value of the first render in which it is settled. For a click that comes before the checks of what
 * was typed: the caller must render again after asking, as `useAction` does.
 */
export function useSettled<Value>(value: Value, isSettled: boolean): () => Promise<Value> {
  const waiting = useRef<((value: Value) => void)[]>([]);
  useEffect(() => {
    if (!isSettled) return;
    for (const resolve of waiting.current.splice(0)) resolve(value);
  });
  return () =>
    new Promise((resolve) => {
      waiting.current.push(resolve);
    });
}
