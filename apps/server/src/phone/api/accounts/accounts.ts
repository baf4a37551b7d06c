/** Phone accounts and their passwords. */
import type { AccountView } from "@quorvex/contracts/api/mobile/auth";
import { checkPassword } from "../../../accounts/passwords/passwordPolicy.ts";
import { isDuplicateKey } from "../../../platform/database/connection.ts";
import { hashPassword, nobodysHash, passwordMatches } from "../../../platform/passwordHash.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { logged } from "../../../platform/log.ts";
import { sameText } from "../../../records/accounts/accountFields.ts";
import { type MobileAccount, MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import { looksLikeEmail } from "../../services/links/addresses.ts";
import { PhoneError } from "../../services/phoneError.ts";
import { languageOf } from "../../push/language.ts";
import { addressIn } from "../frame/input.ts";
import { refusal } from "../frame/refusals.ts";
import { forgetAccount } from "./accountState.ts";
import { rolesFor } from "./employments.ts";
import { textIn } from "../../../platform/requests/texts.ts";

/**
 * Looks up, creates and changes the records behind phone sign-in, and shapes the view of an
 * account that leaves the server. The lookups leave out deleted accounts but let locked ones
 * through, so a caller that must keep those out checks the status itself. They read the password
 * hash and authenticator secrets as well, which verifyPassword needs. A password change raises
 * tokenVersion, and mobileAuth compares that number with the one in each access token.
 */
const SECRETS = "+passwordHash +totp.secretSealed +totp.backupHashes";
const NOT_DELETED = { status: { $ne: "deleted" } } as const;

/** An account that isn't deleted, read with its secrets. */
export type Account = MobileAccount & { email: string };

/**
 * A sealed secret without enabledAt doesn't count, so an authenticator that was never switched on
 * isn't asked for.
 */
export function hasAuthenticator({ totp }: MobileAccount): boolean {
  return Boolean(totp?.enabledAt);
}

/** Finds a locked account too. */
export async function findActiveByEmail(email: string): Promise<Account | null> {
  return email
    ? MobileAccounts.findOne({ email: sameText(email), ...NOT_DELETED })
        .select(SECRETS)
        .lean<Account>()
    : null;
}

export async function findById(_id: AnyId | undefined): Promise<Account | null> {
  return _id
    ? MobileAccounts.findOne({ _id, ...NOT_DELETED })
        .select(SECRETS)
        .lean<Account>()
    : null;
}

export async function requireAccount(accountId: AnyId): Promise<Account> {
  const account = await findById(accountId);
  if (!account) throw refusal("accountNotFound");
  return account;
}

export function verifyPassword(account: Account | null, password: unknown): Promise<boolean> {
  // Without an account the password is compared with nobodysHash(), so that an unknown address
  // doesn't skip the comparison and give itself away by a quicker answer.
  return passwordMatches(textIn(password), account?.passwordHash ?? nobodysHash());
}

/** Refuses a password that breaks the password rule: with the rule's own code, unless `code` is given. */
export function acceptablePassword(password: unknown, email: string, code?: string): string {
  const check = checkPassword(password, { email });
  // A given code replaces only the code; the message still says which rule was broken.
  if (!check.ok) throw new PhoneError([400, code ?? check.code, check.message]);
  return textIn(password);
}

/** The address stays unverified until its first code is entered. */
export async function createAccount(input: {
  email?: unknown;
  password?: unknown;
  locale?: string;
}): Promise<Account> {
  const email = addressIn(input.email);
  if (!looksLikeEmail(email)) throw refusal("emailInvalid");
  const password = acceptablePassword(input.password, email, "MOBILE_PASSWORD_WEAK");
  if (await findActiveByEmail(email)) throw refusal("accountExists");
  try {
    const created = await MobileAccounts.create({
      email,
      passwordHash: await hashPassword(password),
      locale: languageOf(input.locale),
    });
    return { ...created.toObject(), email };
  } catch (error) {
    // Two sign-ups with one address can both pass the lookup above. The second insert then hits
    // the duplicate key and gets the same refusal as a late sign-up.
    throw isDuplicateKey(error) ? refusal("accountExists") : error;
  }
}

/** Ends every access token of the account. Returns the new token version; the caller revokes the devices. */
export async function setPassword(
  { _id, tokenVersion }: Account,
  passwordHash: string,
): Promise<number> {
  // The hash and the version change in one write, so no new password is stored while old tokens
  // still match. If the version goes from 3 to 4, a token with tv 3 is judged revoked.
  const updated = await MobileAccounts.findOneAndUpdate(
    { _id, ...NOT_DELETED },
    {
      passwordHash,
      passwordChangedAt: new Date(),
      $inc: { tokenVersion: 1 },
    },
    { returnDocument: "after" },
  ).lean();
  // Must follow the write: cleared earlier, the cache could be refilled with the old version.
  // Other processes may keep theirs for up to 30 s.
  forgetAccount(_id);
  return updated?.tokenVersion ?? tokenVersion + 1;
}

export async function markEmailVerified(_id: AnyId): Promise<void> {
  // The null filter keeps the first confirmation date when a later code is entered. A failed write
  // is only logged.
  await MobileAccounts.updateOne(
    { _id, emailVerifiedAt: null },
    { emailVerifiedAt: new Date() },
  ).catch(logged("mobile account", "confirmed address not noted:"));
}

export async function touchLastLogin(_id: AnyId): Promise<void> {
  await MobileAccounts.updateOne({ _id }, { lastLoginAt: new Date() }).catch(
    logged("mobile account", "last sign-in not noted:"),
  );
}

export async function publicAccount(account: Account): Promise<AccountView> {
  // Fields are picked by name because the account carries its secrets; spreading it here would
  // send them out.
  return {
    id: String(account._id),
    email: account.email,
    locale: account.locale ?? "en",
    notificationPrefs: account.notificationPrefs ?? {},
    roles: await rolesFor(account._id),
    mfaEnabled: hasAuthenticator(account),
  };
}
