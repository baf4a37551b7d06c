/** Tells the open page that a removal request was decided in this window, for example in the bell. */
import { useEffect, useEffectEvent } from "react";
import { listen } from "../observable.ts";

const REMOVAL_DECIDED_EVENT = "qv:removal-decided";

export function announceRemovalDecision(): void {
  window.dispatchEvent(new Event(REMOVAL_DECIDED_EVENT));
}

export function useReloadOnRemovalDecision(reload: () => void): void {
  const onDecision = useEffectEvent(reload);
  useEffect(() => listen(window, REMOVAL_DECIDED_EVENT, () => onDecision()), []);
}
