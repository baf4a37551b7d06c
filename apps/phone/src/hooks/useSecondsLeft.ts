import { useEffect, useState } from "react";
import { onAppStateChange } from "./useAppState";

const TICK_MS = 500;

/** Computed from the end time, because timers stand still while the app is in the background. */
export function useSecondsLeft(endsAtMs: number): number {
  const [nowMs, setNowMs] = useState(Date.now);
  const secondsLeft = Math.max(0, Math.ceil((endsAtMs - nowMs) / 1000));
  const isRunning = secondsLeft > 0;
  useEffect(() => {
    if (!isRunning) return undefined;
    const tick = (): void => setNowMs(Date.now());
    const timer = setInterval(tick, TICK_MS);
    const stopFollowing = onAppStateChange(tick);
    tick();
    return () => {
      clearInterval(timer);
      stopFollowing();
    };
  }, [isRunning]);
  return secondsLeft;
}
