/** Background work that a request starts without delaying its response. A process that stops finishes it first. */
import { setImmediate as nextTurn } from "node:timers/promises";
import { codeOf, type Log } from "./log.ts";

const underWay = new Set<Promise<void>>();

/** Starts `work` once the caller has gone on. */
export function inBackground(work: () => Promise<unknown>, failed: (error: unknown) => void): void {
  async function run(): Promise<void> {
    await nextTurn();
    await work().catch(failed);
    underWay.delete(running);
  }
  const running = run();
  underWay.add(running);
}

/** A failure is logged by its code only, since no caller is left to catch it. */
export function afterAnswer(log: Log, failure: string, work: () => Promise<unknown>): void {
  inBackground(work, (error) => log.error(`${failure} ${codeOf(error)}`));
}

/**
 * Resolves when no such work is left, and `requests`, which may start more of it, have ended. `hurry` is called
 * now and whenever some work has ended, to start what would wait for a timer.
 */
export async function finishBackgroundWork(
  requests: Promise<unknown>,
  hurry: () => void,
): Promise<void> {
  inBackground(
    () => requests,
    () => {},
  );
  for (hurry(); underWay.size > 0; hurry()) await Promise.race(underWay);
}
