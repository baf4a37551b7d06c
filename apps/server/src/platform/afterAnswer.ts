/** Background work that a request starts without delaying its response. */
import { codeOf, type Log } from "./log.ts";

/** A failure is logged by its code only, since no caller is left to catch it. */
export function afterAnswer(log: Log, failure: string, work: () => Promise<unknown>): void {
  setImmediate(() => {
    work().catch((error: unknown) => log.error(`${failure} ${codeOf(error)}`));
  });
}
