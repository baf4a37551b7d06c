/** A link's lockout. It locks the link, not the visitor, and holds across processes. */
import { type PublicLink, PublicLinks } from "../../records/documents/publicLinks.ts";

const MAX_FAILS = 5;
const FAIL_WINDOW_MS = 15 * 60_000;
const LOCK_MS = 15 * 60_000;
const MAX_DOUBLINGS = 6;

const orZero = (field: string) => ({ $ifNull: [field, 0] });

function countFailure(now: Date) {
  const windowStart = "$attempts.windowStart";
  const isFresh = {
    $lt: [{ $ifNull: [windowStart, new Date(0)] }, new Date(now.getTime() - FAIL_WINDOW_MS)],
  };
  return {
    "attempts.failCount": { $cond: [isFresh, 1, { $add: [orZero("$attempts.failCount"), 1] }] },
    "attempts.windowStart": { $cond: [isFresh, now, windowStart] },
  };
}

function lockAtLimit(now: Date) {
  const lockCount = orZero("$attempts.lockCount");
  const endAfter = (locks: number) => new Date(now.getTime() + LOCK_MS * 2 ** locks);
  const ends = Array.from({ length: MAX_DOUBLINGS }, (_, locks) => endAfter(locks));
  const lockEnd = { $ifNull: [{ $arrayElemAt: [ends, lockCount] }, endAfter(MAX_DOUBLINGS)] };
  const locked = { failCount: 0, windowStart: null, lockedUntil: lockEnd };
  return {
    attempts: {
      $cond: [
        { $gte: ["$attempts.failCount", MAX_FAILS] },
        { ...locked, lockCount: { $add: [lockCount, 1] } },
        "$attempts",
      ],
    },
  };
}

/**
 * Counts an attempt as a failure before its answer is checked, in one atomic update, so that parallel
 * answers can't get past the limit. Returns the updated link, or null if it is locked or revoked.
 */
export function reserveAttempt({ _id }: PublicLink, now = new Date()): Promise<PublicLink | null> {
  const unlocked = [{ "attempts.lockedUntil": null }, { "attempts.lockedUntil": { $lte: now } }];
  return PublicLinks.findOneAndUpdate(
    { _id, revokedAt: null, $or: unlocked },
    [{ $set: countFailure(now) }, { $set: lockAtLimit(now) }],
    { updatePipeline: true, returnDocument: "after" },
  ).lean();
}

export async function recordSuccess({ _id }: PublicLink): Promise<void> {
  const attempts = { failCount: 0, windowStart: null, lockedUntil: null, lockCount: 0 };
  await PublicLinks.updateOne({ _id }, { $set: { attempts } });
}

export function isLocked({ attempts: { lockedUntil } }: PublicLink): boolean {
  return lockedUntil !== null && lockedUntil > new Date();
}

export function remainingTries({ attempts }: PublicLink): number {
  return Math.max(MAX_FAILS - attempts.failCount, 0);
}
