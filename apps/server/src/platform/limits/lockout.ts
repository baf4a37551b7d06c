/**
 * The lockout after wrong answers: five within fifteen minutes lock, and each further lock lasts twice as long.
 * An attempt is counted before its answer is checked, so that parallel answers can't get past the limit.
 * `prefix` is the path of the counter's fields in the record, such as "attempts.".
 */
export const MAX_FAILS = 5;
export const FAIL_WINDOW_MS = 15 * 60_000;
export const LOCK_MS = 15 * 60_000;
const MAX_DOUBLINGS = 6;

/** The counter after a right answer. */
export const NO_ATTEMPTS = { failCount: 0, windowStart: null, lockedUntil: null, lockCount: 0 };

/** The filter for a counter that isn't locked. */
export function unlocked(prefix: string, now: Date) {
  const lockedUntil = `${prefix}lockedUntil`;
  return { $or: [{ [lockedUntil]: null }, { [lockedUntil]: { $lte: now } }] };
}

/** The update pipeline that counts one attempt, and locks at the limit. */
export function countAttempt(prefix: string, now: Date) {
  const stored = (field: keyof typeof NO_ATTEMPTS, fallback: unknown = NO_ATTEMPTS[field]) => ({
    $ifNull: [`$${prefix}${field}`, fallback],
  });
  const isFresh = {
    $lt: [stored("windowStart", new Date(0)), new Date(now.getTime() - FAIL_WINDOW_MS)],
  };
  const count = {
    [`${prefix}failCount`]: { $cond: [isFresh, 1, { $add: [stored("failCount"), 1] }] },
    [`${prefix}windowStart`]: { $cond: [isFresh, now, stored("windowStart")] },
  };

  const endAfter = (locks: number) => new Date(now.getTime() + LOCK_MS * 2 ** locks);
  const ends = Array.from({ length: MAX_DOUBLINGS }, (_, locks) => endAfter(locks));
  const atLimit = (field: keyof typeof NO_ATTEMPTS, value: unknown) => ({
    [`${prefix}${field}`]: {
      $cond: [{ $gte: [stored("failCount"), MAX_FAILS] }, value, stored(field)],
    },
  });
  const lock = {
    ...atLimit("failCount", 0),
    ...atLimit("windowStart", null),
    ...atLimit("lockedUntil", {
      $ifNull: [{ $arrayElemAt: [ends, stored("lockCount")] }, endAfter(MAX_DOUBLINGS)],
    }),
    ...atLimit("lockCount", { $add: [stored("lockCount"), 1] }),
  };
  return [{ $set: count }, { $set: lock }];
}

/** The end of the counter's lock; null when it isn't locked. */
export function lockEnd(counter: { lockedUntil?: Date | null } | null | undefined): Date | null {
  const lockedUntil = counter?.lockedUntil;
  return lockedUntil && lockedUntil > new Date() ? lockedUntil : null;
}

export function triesLeft({ failCount }: { failCount: number }): number {
  return Math.max(MAX_FAILS - failCount, 0);
}
