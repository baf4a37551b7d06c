/** Signing in with a password, the lock-out after wrong ones, and changing it. */
import type { Types } from "mongoose";
import { nobodysHash, passwordMatches } from "../../platform/passwordHash.ts";
import { settings } from "../../platform/settings.ts";
import { AdminUsers } from "../../records/admin/adminUsers.ts";
import type { ClientMeta } from "../audit/auditWriter.ts";
import { ApiError } from "../pipeline/ApiError.ts";
import {
  accountLocked,
  assertEnabled,
  assertExists,
  assertNotLocked,
  hashAdminPassword,
} from "./account.ts";
import { issueTokens, type Session, signOutEverywhere, type Tokens } from "./refreshTokens.ts";

export const UNLOCKED = { failedLoginCount: 0, lockedUntil: null };

const badCredentials = () => ApiError.unauthorized("Invalid email or password", "BAD_CREDENTIALS");

async function countFailure(_id: Types.ObjectId): Promise<void> {
  const { MAX_FAILED_LOGINS, ACCOUNT_LOCK_MINUTES } = settings();
  const now = new Date();
  // Once a lock has run out, the count starts again.
  await AdminUsers.updateOne({ _id, lockedUntil: { $lte: now } }, UNLOCKED);
  await AdminUsers.updateOne({ _id }, { $inc: { failedLoginCount: 1 } });
  await AdminUsers.updateOne(
    { _id, lockedUntil: null, failedLoginCount: { $gte: MAX_FAILED_LOGINS } },
    { lockedUntil: new Date(now.getTime() + ACCOUNT_LOCK_MINUTES * 60_000) },
  );
}

export async function login(email: string, password: string, meta: ClientMeta): Promise<Session> {
  const account = await AdminUsers.findOne({ email }).select("+passwordHash").lean();
  if (!account) {
    await passwordMatches(password, nobodysHash(settings().BCRYPT_ROUNDS));
    throw badCredentials();
  }
  assertNotLocked(account);
  if (!(await passwordMatches(password, account.passwordHash))) {
    await countFailure(account._id);
    throw badCredentials();
  }
  assertEnabled(account);

  // Parallel guesses may have locked the account while this password was being checked.
  const now = new Date();
  const user = await AdminUsers.findOneAndUpdate(
    { _id: account._id, $or: [{ lockedUntil: null }, { lockedUntil: { $lte: now } }] },
    { ...UNLOCKED, lastLoginAt: now },
    { returnDocument: "after" },
  ).lean();
  if (!user) throw accountLocked();
  return { user, ...(await issueTokens(user._id, meta)) };
}

/** Signs the account out everywhere, and returns new tokens for the caller. */
export async function changePassword(
  _id: Types.ObjectId,
  currentPassword: string,
  newPassword: string,
  meta: ClientMeta,
): Promise<Tokens> {
  const account = await AdminUsers.findById(_id).select("+passwordHash").lean();
  assertExists(account);
  // Not a 401: the panel would refresh and send the wrong password a second time.
  if (!(await passwordMatches(currentPassword, account.passwordHash))) {
    throw ApiError.badRequest("Current password is incorrect", "BAD_PASSWORD");
  }
  await AdminUsers.updateOne({ _id }, { passwordHash: await hashAdminPassword(newPassword) });
  await signOutEverywhere(_id);
  return issueTokens(_id, meta);
}
