/** What a person has typed and not sent. It outlives its screen, but is only in memory, and a sign-out removes it. */
import { createListeners } from "../lib/listeners";
import { getEpoch } from "./session";

const kept = new Map<string, unknown>();
const listeners = createListeners();

export const subscribe = listeners.add;
export const peekKept = (key: string): unknown => kept.get(key);

/** Ignored if the session in which the work began, given by its epoch, has ended. */
export function keep(key: string, value: unknown, epoch: number): void {
  if (epoch !== getEpoch()) return;
  kept.set(key, value);
  listeners.emit();
}

/** Also forgets the parts of a form, whose keys are the form's with a colon and a name. */
export function forgetKept(key: string): void {
  for (const other of kept.keys())
    if (other === key || other.startsWith(`${key}:`)) kept.delete(other);
  listeners.emit();
}

export function forgetAllKept(): void {
  kept.clear();
  listeners.emit();
}
