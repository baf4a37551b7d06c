import { useEffect, useState } from "react";

/** The time in milliseconds, renewed at an interval: for views that change as time passes. */
export function useNow(intervalMs = 30_000): number {
  const [nowMs, setNowMs] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNowMs(Date.now()), intervalMs);
    return () => clearInterval(timer);
  }, [intervalMs]);
  return nowMs;
}
