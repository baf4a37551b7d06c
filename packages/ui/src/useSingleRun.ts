import { useRef, useState } from "react";

/**
 * Runs one action at a time. `busy` is true while the promise returned by the action is pending,
 * and calls made meanwhile are ignored, so a double click sends once.
 */
export function useSingleRun(): [busy: boolean, run: (action: () => unknown) => void] {
  const [busy, setBusy] = useState(false);
  const running = useRef(false);

  function run(action: () => unknown) {
    if (running.current) return;
    const result = action();
    if (!(result instanceof Promise)) return;
    running.current = true;
    setBusy(true);
    void result.finally(() => {
      running.current = false;
      setBusy(false);
    });
  }

  return [busy, run];
}
