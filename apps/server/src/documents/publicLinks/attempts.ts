/** A link's lockout. It locks the link, not the visitor, and holds across processes. */
import {
  countAttempt,
  lockEnd,
  NO_ATTEMPTS,
  triesLeft,
  unlocked,
} from "../../platform/limits/lockout.ts";
import { type PublicLink, PublicLinks } from "../../records/documents/publicLinks.ts";

/** Counts an attempt before its answer is checked. Returns the updated link, or null if it is locked or revoked. */
export function reserveAttempt({ _id }: PublicLink, now = new Date()): Promise<PublicLink | null> {
  return PublicLinks.findOneAndUpdate(
    { _id, revokedAt: null, ...unlocked("attempts.", now) },
    countAttempt("attempts.", now),
    { updatePipeline: true, returnDocument: "after" },
  ).lean();
}

export async function recordSuccess({ _id }: PublicLink): Promise<void> {
  await PublicLinks.updateOne({ _id }, { $set: { attempts: NO_ATTEMPTS } });
}

export function isLocked({ attempts }: PublicLink): boolean {
  return lockEnd(attempts) !== null;
}

export function remainingTries({ attempts }: PublicLink): number {
  return triesLeft(attempts);
}
