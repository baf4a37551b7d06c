/** Waits for something only as long as that is worth it. */
import { CodedError } from "./codedError.ts";

/**
 * Fails when the work takes longer. The work itself can't be stopped: what becomes of it later is dropped, so it has
 * to be harmless.
 */
export async function within<T>(limitMs: number, what: string, work: Promise<T>): Promise<T> {
  let timer: NodeJS.Timeout | undefined;
  const late = new Promise<never>((_resolve, reject) => {
    const error = new CodedError("TIMED_OUT", `${what} timed out after ${limitMs} ms`);
    // What has come while the process was busy is read before this, and counts.
    timer = setTimeout(() => setImmediate(reject, error), limitMs);
  });
  try {
    return await Promise.race([work, late]);
  } finally {
    clearTimeout(timer);
  }
}
