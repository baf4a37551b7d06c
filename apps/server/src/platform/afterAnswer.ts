/** Work that a request starts and its answer doesn't wait for. */
import { codeOf, type Log } from "./log.ts";

/** Whatever goes wrong ends in the log, by its code alone: nobody is left to catch it. */
export function afterAnswer(log: Log, failure: string, work: () => Promise<unknown>): void {
  setImmediate(() => {
    work().catch((error: unknown) => log.error(`${failure} ${codeOf(error)}`));
  });
}
