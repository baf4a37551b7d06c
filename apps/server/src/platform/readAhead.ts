/**
 * Yields what `read` gives for each item, in order. The next item is read meanwhile, so that the database works while
 * this process does. Waits for every read it has started, also when the caller stops early.
 */
export async function* readAhead<T, R>(
  items: readonly T[],
  read: (item: T) => Promise<R>,
): AsyncGenerator<R> {
  const reading: Promise<R>[] = [];
  try {
    for (const item of items) {
      const next = read(item);
      // A failure is thrown when its turn comes.
      next.catch(() => {});
      reading.push(next);
      const [first] = reading;
      if (first && reading.length > 1) {
        yield await first;
        void reading.shift();
      }
    }
    for (const last of reading) yield await last;
  } finally {
    await Promise.allSettled(reading);
  }
}
