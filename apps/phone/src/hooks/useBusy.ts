import { useRef, useState } from "react";

/** `run` ignores a second action while one is running. The action handles its own failure. */
export function useBusy(): [isBusy: boolean, run: (action: () => Promise<unknown>) => void] {
  const [isBusy, setIsBusy] = useState(false);
  // Two taps in one frame both see the old state, so the guard is a ref.
  const isRunning = useRef(false);
  function run(action: () => Promise<unknown>): void {
    if (isRunning.current) return;
    isRunning.current = true;
    setIsBusy(true);
    void action().finally(() => {
      isRunning.current = false;
      setIsBusy(false);
    });
  }
  return [isBusy, run];
}
