/** The platform's administrators look up a phone account, sign it out, suspend it and unlock it. */
import type { PhoneAccountView } from "@quorvex/contracts/phoneAccess";
import { isoOrNull } from "../../../platform/isoTime.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { sameText } from "../../../records/accounts/accountFields.ts";
import { MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import { MobileDevices } from "../../../records/phone/mobileDevices.ts";
import { MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { revokeAllForAccount } from "../../services/devices/revokeDevices.ts";
import { PhoneError, type PhoneRefusal } from "../../services/phoneError.ts";
import { trimmed } from "../../../platform/requests/texts.ts";

const EMAIL_REQUIRED: PhoneRefusal = [
  400,
  "MOBILE_BAD_REQUEST",
  "E-posta gerekli. / Email required.",
];
const BAD_ACCOUNT: PhoneRefusal = [400, "MOBILE_BAD_REQUEST", "Geçersiz hesap. / Invalid account."];
const ACCOUNT_NOT_FOUND: PhoneRefusal = [
  404,
  "MOBILE_NOT_FOUND",
  "Hesap bulunamadı. / Account not found.",
];
const ACCOUNT_DELETED: PhoneRefusal = [
  409,
  "MOBILE_ACCOUNT_DELETED",
  "Silinmiş hesap. / Account deleted.",
];

export async function findAccount(address: unknown): Promise<PhoneAccountView> {
  // The address can be of any type, as it comes straight from the query. A missing or blank one is
  // refused before the search.
  const email = trimmed(address)?.toLowerCase();
  if (!email) throw new PhoneError(EMAIL_REQUIRED);
  const account = await MobileAccounts.findOne({ email: sameText(email) }).lean();
  if (!account) throw new PhoneError(ACCOUNT_NOT_FOUND);
  const { _id: accountId, status, lockedReason = null, createdAt, lastLoginAt } = account;
  // Counts what is still in use: devices that aren't revoked, and links that are active or waiting
  // for an admin. Revoked links are left out.
  const [deviceCount, linkCount] = await Promise.all([
    MobileDevices.countDocuments({ accountId, revokedAt: null }),
    MobileLinks.countDocuments({ accountId, status: { $in: ["active", "pending_admin"] } }),
  ]);
  const times = { createdAt: createdAt.toISOString(), lastLoginAt: isoOrNull(lastLoginAt) };
  // The address returned is the one searched for, in lower case, not the stored spelling.
  return { id: String(accountId), email, status, lockedReason, deviceCount, linkCount, ...times };
}

/**
 * Tells a malformed id (400) from an unknown one (404). An account marked as deleted still has a
 * record and passes, so setAccountStatus has to deal with that case itself.
 */
async function assertAccountExists(accountId: string): Promise<void> {
  if (!isRecordId(accountId)) throw new PhoneError(BAD_ACCOUNT);
  if (!(await MobileAccounts.exists({ _id: accountId }))) throw new PhoneError(ACCOUNT_NOT_FOUND);
}

/**
 * Leaves the account's status as it is; suspending is what changes it. The answer carries the
 * result of the revocation.
 */
export async function signOutAll(accountId: string): Promise<{ revoked: number }> {
  await assertAccountExists(accountId);
  return { revoked: await revokeAllForAccount(accountId, { reason: "admin" }) };
}

/** Suspending also signs every device out. Unlocking doesn't sign them in again. */
export async function setAccountStatus(accountId: string, status: "locked" | "active") {
  await assertAccountExists(accountId);
  const isSuspension = status === "locked";
  // The deleted status is excluded in the update itself, so an account deleted just after the
  // check above can't be brought back by it. Unlocking also removes the reason, which would
  // otherwise show on an active account.
  const { matchedCount } = await MobileAccounts.updateOne(
    { _id: accountId, status: { $ne: "deleted" } },
    isSuspension
      ? { $set: { status, lockedReason: "admin" } }
      : { $set: { status }, $unset: { lockedReason: 1 } },
  );
  // The account existed a moment ago, so no match means that it is marked as deleted. Matches are
  // counted, not changes, so suspending a locked account again succeeds.
  if (matchedCount === 0) throw new PhoneError(ACCOUNT_DELETED);
  // Devices are signed out after the status is written, so a refused suspension touches none of
  // them. Unlocking reports 0.
  return {
    id: accountId,
    status,
    revoked: isSuspension ? await revokeAllForAccount(accountId, { reason: "admin" }) : 0,
  };
}
