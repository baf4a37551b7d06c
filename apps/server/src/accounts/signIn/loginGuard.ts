/**
 * Sign-in lockout per e-mail address. Too many failures in a window lock the address until the window ends,
 * even for the right password. The window starts at its first failure, so a lock is never permanent. Desktop
 * and phone sign-ins count together.
 */
import { databaseIsReady, retryDuplicate } from "../../platform/database/connection.ts";
import { keepingTry } from "../../platform/limits/accountTaskLimit.ts";
import { logFor } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";
import { LoginAttempts } from "../../records/accounts/loginAttempts.ts";

const log = logFor("loginGuard");
const MINUTE_MS = 60_000;
/** The maximum length of an e-mail address. Limits the size of an id built from user input. */
const LONGEST_ADDRESS = 254;

export const LOCKED_ANSWER = {
  status: "error",
  message: "auth.login_locked",
  code: "LOGIN_LOCKED",
} as const;

function atLeastOne(setting: string, byDefault: number): number {
  const value = Number(setting);
  return value && Number.isFinite(value) ? Math.max(1, value) : byDefault;
}

const maxFails = (): number => atLeastOne(settings().LOGIN_MAX_FAILS, 10);
const windowMs = (): number => atLeastOne(settings().LOGIN_LOCK_MINUTES, 15) * MINUTE_MS;

export function keyOf(address: string): string {
  return address.trim().toLowerCase().slice(0, LONGEST_ADDRESS);
}

/** Fails open on a database error; the rate limits per IP address still apply. */
export async function isLocked(address: string): Promise<boolean> {
  // The database is known to be down: don't wait here as well, since the sign-in will fail anyway.
  if (!databaseIsReady()) return false;
  try {
    const attempt = await LoginAttempts.findById(keyOf(address)).lean();
    if (!attempt) return false;
    const now = Date.now();
    const locked = (attempt.lockedUntil?.getTime() ?? 0) > now;
    return locked || (attempt.fails >= maxFails() && attempt.firstAt.getTime() > now - windowMs());
  } catch (error) {
    log.error("lock not read:", error);
    return false;
  }
}

async function startOverWhenEnded(_id: string, now: number): Promise<void> {
  const window = windowMs();
  await LoginAttempts.updateOne(
    { _id, firstAt: { $lte: new Date(now - window) } },
    { fails: 0, firstAt: new Date(now), lockedUntil: null, expiresAt: new Date(now + window) },
  );
}

function countOne(_id: string, now: number): Promise<{ fails: number; firstAt: Date }> {
  return LoginAttempts.findOneAndUpdate(
    { _id },
    {
      $inc: { fails: 1 },
      $setOnInsert: {
        firstAt: new Date(now),
        lockedUntil: null,
        expiresAt: new Date(now + windowMs()),
      },
    },
    { upsert: true, returnDocument: "after", lean: true },
  ).orFail();
}

/** Returns the failures in the window, this one included; 0 if it could not be counted. */
export async function recordFail(address: string): Promise<number> {
  const _id = keyOf(address);
  const now = Date.now();
  try {
    await startOverWhenEnded(_id, now);
    const { fails, firstAt } = await retryDuplicate(() => countOne(_id, now));
    if (fails < maxFails()) return fails;
    const lockedUntil = new Date(firstAt.getTime() + windowMs());
    await LoginAttempts.updateOne({ _id, lockedUntil: null }, { lockedUntil });
    return fails;
  } catch (error) {
    log.error("failure not counted:", error);
    return 0;
  }
}

/**
 * Counts a failure before the secret is compared, so that parallel guesses can't exceed the limit. False when
 * the address is locked. Call `clear` after a right answer, or `uncountTry` if it must not lift the other failures.
 */
export async function takeTry(address: string): Promise<boolean> {
  return !(await isLocked(address)) && (await recordFail(address)) <= maxFails();
}

/** Takes back the failure that `takeTry` counted, and the lock if that failure completed it. */
export async function uncountTry(address: string): Promise<void> {
  try {
    await LoginAttempts.updateOne(
      { _id: keyOf(address), fails: { $gt: 0 } },
      { $inc: { fails: -1 }, $set: { lockedUntil: null } },
    );
  } catch (error) {
    log.error("failure not taken back:", error);
  }
}

/** Runs the check of a try that `takeTry` has counted. */
export function checkTry(address: string, check: () => Promise<boolean>): Promise<boolean> {
  return keepingTry(check, () => uncountTry(address));
}

export async function clear(address: string): Promise<void> {
  try {
    await LoginAttempts.deleteOne({ _id: keyOf(address) });
  } catch (error) {
    log.error("lock not cleared:", error);
  }
}
