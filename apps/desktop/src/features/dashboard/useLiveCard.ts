import { useEffect, useEffectEvent } from "react";
import type { Unsubscribe } from "../../shared/observable.ts";
import { afterEachBurst } from "../../shared/realtime/useLive.ts";

const PAUSE_MS = 10_000;

/**
 * Reloads a card after the changes that `subscribe` listens to, at most every ten seconds: every save of a colleague is
 * such a change.
 */
export function useLiveCard(
  reload: () => void,
  subscribe: (trigger: () => void) => Unsubscribe,
): void {
  const onChanges = useEffectEvent(reload);
  useEffect(() => afterEachBurst(() => onChanges(), subscribe, PAUSE_MS), [subscribe]);
}
