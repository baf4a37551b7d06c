/** Token buckets with continuous refill, for the limits of the socket servers. */

/** `max` tokens, refilled at `max` tokens every `per` milliseconds. */
export interface Limit {
  max: number;
  per: number;
}

export interface Bucket {
  /** False when no token is left. */
  take(): boolean;
}

export function bucket({ max, per }: Limit, now: () => number = () => Date.now()): Bucket {
  let tokens = max;
  let lastTakeAt = now();
  return {
    take() {
      const time = now();
      // A clock that goes backwards must not remove tokens.
      tokens = Math.min(max, tokens + (Math.max(0, time - lastTakeAt) * max) / per);
      lastTakeAt = time;
      if (tokens < 1) return false;
      tokens -= 1;
      return true;
    },
  };
}

/** One bucket a key. Memory is bounded by emptying the whole map when it holds `cap` keys. */
export function keyedBuckets(limit: Limit, { cap = 10_000, now = () => Date.now() } = {}) {
  const buckets = new Map<string, Bucket>();
  return {
    take(key: string): boolean {
      let own = buckets.get(key);
      if (!own) {
        if (buckets.size >= cap) buckets.clear();
        own = bucket(limit, now);
        buckets.set(key, own);
      }
      return own.take();
    },
  };
}
