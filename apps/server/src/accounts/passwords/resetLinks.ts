/** Links that let somebody who has lost the password choose a new one. */
import { sendSystem } from "../../core/mail/mailService.ts";
import {
  type PasswordResetToken,
  PasswordResetTokens,
} from "../../records/accounts/passwordResetTokens.ts";
import { type Account, accountById, identityOf, isEnabled } from "../accountLookup.ts";
import { linkTo, hashToken, newToken, OPEN, plausibleToken, usableRow } from "../oneTimeLinks.ts";

const TOKEN_MINUTES = 30;
const PER_ADDRESS_HOUR = 3;
const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const KEPT_AFTER_EXPIRY_MS = 24 * HOUR_MS;

const rowsOf = ({ model, record }: Account) => ({ accountModel: model, accountId: record._id });

export async function deleteOldResetLinks(): Promise<void> {
  const cutOff = new Date(Date.now() - KEPT_AFTER_EXPIRY_MS);
  await PasswordResetTokens.deleteMany({ expiresAt: { $lt: cutOff } });
}

export async function hadEnoughResetLinks(account: Account): Promise<boolean> {
  const lastHour = { createdAt: { $gt: new Date(Date.now() - HOUR_MS) } };
  const sent = await PasswordResetTokens.countDocuments({ ...rowsOf(account), ...lastHour });
  return sent >= PER_ADDRESS_HOUR;
}

/** A new link invalidates the older ones. */
export async function sendResetLink(account: Account, requestIp: string): Promise<void> {
  const now = new Date();
  const token = newToken();
  await PasswordResetTokens.updateMany({ ...rowsOf(account), ...OPEN }, { invalidatedAt: now });
  await PasswordResetTokens.create({
    ...rowsOf(account),
    tokenHash: hashToken(token),
    expiresAt: new Date(now.getTime() + TOKEN_MINUTES * MINUTE_MS),
    requestIp,
    createdAt: now,
  });
  const { email, firstName } = await identityOf(account);
  await sendSystem({
    template: "password-reset",
    to: email,
    vars: { firstName, resetUrl: linkTo("reset-password", token), expiresMinutes: TOKEN_MINUTES },
    account: { model: account.model, id: account.record._id },
    source: "auth.password-reset",
  });
}

/** The link's account; null if the link is invalid or the account is disabled. */
export async function accountOfLink(token: unknown): Promise<Account | null> {
  if (!plausibleToken(token)) return null;
  const row = await PasswordResetTokens.findOne(usableRow(token)).lean();
  const account = row && (await accountById(row.accountId));
  return account && account.model === row.accountModel && isEnabled(account) ? account : null;
}

type Claim = Pick<PasswordResetToken, "tokenHash">;

/** Atomically consumes the link: of two concurrent requests, only one gets it. */
export async function claimLink(token: string): Promise<Claim | null> {
  return PasswordResetTokens.findOneAndUpdate(usableRow(token), { usedAt: new Date() }).lean();
}

/** Makes the link valid again after the password failed to save. */
export async function reopenLink({ tokenHash }: Claim): Promise<void> {
  await PasswordResetTokens.updateOne({ tokenHash }, { usedAt: null });
}
