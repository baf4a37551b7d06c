import { useIsFocused, useUnstableGlobalHref } from "expo-router";
import { useEffect, useState, useSyncExternalStore } from "react";
import { rememberDestination } from "../session/destination";
import { keep, peekKept, subscribe } from "../session/keptWork";
import * as lock from "../session/lock";
import { getEpoch } from "../session/session";

/** A state that outlives its screen, until `forgetKept(key)` or a sign-out. */
export function useKept<Value>(
  key: string,
  start: Value,
): [value: Value, change: (update: (before: Value) => Value) => void] {
  const [initial] = useState(start);
  const [epoch] = useState(getEpoch);
  function read(): Value {
    const value = peekKept(key) as Value | undefined;
    return value === undefined ? initial : value;
  }
  // Also works after the screen has gone: a send can end later.
  return [useSyncExternalStore(subscribe, read), (update) => keep(key, update(read()), epoch)];
}

/** While there is typed work on the screen, the lock leads back to it and not only to the home. */
export function useReopensAfterLock(hasWork: boolean): void {
  const href = useUnstableGlobalHref();
  const applies = useIsFocused() && hasWork;
  useEffect(
    () =>
      applies ? lock.subscribe(() => lock.isLocked() && rememberDestination(href)) : undefined,
    [applies, href],
  );
}
