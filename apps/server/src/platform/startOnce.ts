/**
 * Returns a function that starts `work` on its first call. Every call returns the same promise. A failure is
 * not reported as unhandled if nobody awaits it yet.
 */
export function startOnce<T>(work: () => Promise<T>): () => Promise<T> {
  let started: Promise<T> | undefined;
  return () => {
    if (!started) {
      started = work();
      started.catch(() => {});
    }
    return started;
  };
}
