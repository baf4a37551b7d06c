/** The live connection for components. */
import type { LiveEvents } from "@quorvex/contracts/live";
import { useEffect, useEffectEvent, useSyncExternalStore } from "react";
import { combine, type Unsubscribe } from "../observable.ts";
import { useAppSelector } from "../state/hooks.ts";
import { realtime, type RealtimeStatus, type RelayedEvent } from "./realtime.ts";

const BURST_MS = 600;
/** A connection that comes later may have missed a change since the view's first load. */
const PROMPT_CONNECTION_MS = 2000;

/** Keeps the connection open with the current token while somebody is signed in. For the layout. */
export function useLiveConnection(): void {
  const token = useAppSelector(({ auth }) => (auth.user?.mustChangePassword ? null : auth.token));
  useEffect(() => {
    realtime.start(token);
    return realtime.stop;
  }, [token]);
}

export function useRealtimeStatus(): RealtimeStatus {
  return useSyncExternalStore(realtime.onStatus, realtime.status);
}

/** Calls the latest `listener` for each event of that name. */
export function useLiveEvent<Event extends RelayedEvent>(
  event: Event,
  listener: (payload: LiveEvents[Event]) => void,
): void {
  const onEvent = useEffectEvent(listener);
  useEffect(() => realtime.on(event, (payload) => onEvent(payload)), [event]);
}

/**
 * Calls `run` once after a burst of triggers, and whenever events may have been lost (a reconnection,
 * a resync). `subscribe` adds the triggers. Two calls are at least `pauseMs` apart.
 */
export function afterEachBurst(
  run: () => void,
  subscribe: (trigger: () => void) => Unsubscribe,
  pauseMs = 0,
): Unsubscribe {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let pauseEndsAt = 0;
  function trigger(): void {
    clearTimeout(timer);
    const waitMs = Math.max(BURST_MS, pauseEndsAt - performance.now());
    timer = setTimeout(() => {
      pauseEndsAt = performance.now() + pauseMs;
      run();
    }, waitMs);
  }
  // Normally the first connection follows the first load so closely that a reload would be a waste.
  const startedAt = performance.now();
  let previous = realtime.status();
  const stopStatus = realtime.onStatus((status) => {
    const mayHaveMissed =
      previous === "offline" || performance.now() - startedAt > PROMPT_CONNECTION_MS;
    if (status === "connected" && mayHaveMissed) trigger();
    previous = status;
  });
  const stopResync = realtime.onNotification((item) => item === null && trigger());
  return combine(subscribe(trigger), stopStatus, stopResync, () => clearTimeout(timer));
}

/** Keeps a view current: `useLiveReload("submission:update", runs.reload, (e) => e.companyId === id)`. */
export function useLiveReload<Event extends RelayedEvent>(
  event: Event,
  reload: () => void,
  concernsView: (payload: LiveEvents[Event]) => boolean = () => true,
): void {
  const onBurst = useEffectEvent(reload);
  const concerns = useEffectEvent(concernsView);
  useEffect(
    () =>
      afterEachBurst(
        () => onBurst(),
        (trigger) => realtime.on(event, (payload) => concerns(payload) && trigger()),
      ),
    [event],
  );
}
