/** The two small building blocks of state that lives outside React and outside the store. */
import { useSyncExternalStore } from "react";

export type Unsubscribe = () => void;

export interface Signal<Value> {
  subscribe: (listener: (value: Value) => void) => Unsubscribe;
  emit: (value: Value) => void;
}

/** A listener may unsubscribe while it is called, and one that throws doesn't stop the others. */
export function createSignal<Value = void>(errorTag = "[signal] listener error:"): Signal<Value> {
  const listeners = new Set<(value: Value) => void>();
  return {
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    emit(value) {
      for (const listener of Array.from(listeners)) {
        try {
          listener(value);
        } catch (error) {
          console.error(errorTag, error);
        }
      }
    },
  };
}

export interface Observable<Value> {
  get: () => Value;
  /** Listeners are called only if the value changes. */
  set: (value: Value) => void;
  subscribe: Signal<Value>["subscribe"];
}

export function createObservable<Value>(initial: Value): Observable<Value> {
  const changed = createSignal<Value>();
  let current = initial;
  return {
    get: () => current,
    set(value) {
      if (Object.is(value, current)) return;
      current = value;
      changed.emit(value);
    },
    subscribe: changed.subscribe,
  };
}

export function useObservable<Value>({ get, subscribe }: Omit<Observable<Value>, "set">): Value {
  return useSyncExternalStore(subscribe, get);
}

/** One function that calls all of the given ones. */
export function combine(...stops: Unsubscribe[]): Unsubscribe {
  return () => stops.forEach((stop) => stop());
}

export function every(intervalMs: number, run: () => void): Unsubscribe {
  const timer = setInterval(run, intervalMs);
  return () => clearInterval(timer);
}

export function listen(target: EventTarget, event: string, listener: () => void): Unsubscribe {
  target.addEventListener(event, listener, { passive: true });
  return () => target.removeEventListener(event, listener);
}
