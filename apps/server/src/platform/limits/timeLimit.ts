/** A timeout for a promise. */
import { CodedError } from "../codedError.ts";

/**
 * Rejects with `TIMED_OUT` after `limitMs`. The work isn't cancelled and its late result is ignored, so
 * it must be harmless to let it finish.
 */
export async function within<T>(limitMs: number, what: string, work: Promise<T>): Promise<T> {
  let timer: NodeJS.Timeout | undefined;
  const late = new Promise<never>((_resolve, reject) => {
    const error = new CodedError("TIMED_OUT", `${what} timed out after ${limitMs} ms`);
    // `setImmediate` lets I/O that arrived while the event loop was busy settle the work first.
    timer = setTimeout(() => setImmediate(reject, error), limitMs);
  });
  try {
    return await Promise.race([work, late]);
  } finally {
    clearTimeout(timer);
  }
}
