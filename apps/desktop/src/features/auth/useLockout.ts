import { useEffect, useState } from "react";
import { every } from "../../shared/observable.ts";
import { getItem, setItem } from "../../shared/storage.ts";
import { LOCKOUT_MS, secondsLeft } from "./lockout.ts";

const storedSecondsLeft = () => secondsLeft(getItem("rateLimitUntil", 0), Date.now());

/** The wait after the server has refused a sign-in as too frequent. It outlasts a restart. */
export function useLockout() {
  const [seconds, setSeconds] = useState(storedSecondsLeft);
  const isLocked = seconds > 0;
  useEffect(
    () => (isLocked ? every(1000, () => setSeconds(storedSecondsLeft())) : undefined),
    [isLocked],
  );

  function start(): void {
    setItem("rateLimitUntil", Date.now() + LOCKOUT_MS);
    setSeconds(LOCKOUT_MS / 1000);
  }
  return { isLocked, seconds, start };
}
