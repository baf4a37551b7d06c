/** Links that let somebody who has lost the password choose a new one. */
import type { Types } from "mongoose";
import { sendSystem } from "../../core/mail/mailService.ts";
import { accountOf } from "../../core/mail/sender.ts";
import {
  type PasswordResetToken,
  PasswordResetTokens,
} from "../../records/accounts/passwordResetTokens.ts";
import type { TeamMemberRecord } from "../../records/accounts/teams.ts";
import { type Account, accountById, identityOf, isEnabled } from "../accountLookup.ts";
import { linkTo, hashToken, newToken, OPEN, plausibleToken, usableRow } from "../oneTimeLinks.ts";

const TOKEN_MINUTES = 30;
/** As long as an invitation to the phone app. */
const MEMBER_DAYS = 7;
const PER_ADDRESS_HOUR = 3;
const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;
const KEPT_AFTER_EXPIRY_MS = DAY_MS;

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

/** Whether the mailbox has a link from the last minutes that still works. */
export async function hasFreshResetLink(account: Account): Promise<boolean> {
  const createdAt = { $gt: new Date(Date.now() - TOKEN_MINUTES * MINUTE_MS) };
  return (await PasswordResetTokens.exists({ ...rowsOf(account), ...OPEN, createdAt })) !== null;
}

/**
 * A new link invalidates the older ones, except those that stay valid for longer: anybody can ask for a link to any
 * address, and a new member's first link has to last for days.
 */
async function createLink(account: Account, requestIp: string, lifeMs: number): Promise<string> {
  const now = new Date();
  const expiresAt = new Date(now.getTime() + lifeMs);
  const token = newToken();
  await PasswordResetTokens.updateMany(
    { ...rowsOf(account), ...OPEN, expiresAt: { $lte: expiresAt } },
    { invalidatedAt: now },
  );
  await PasswordResetTokens.create({
    ...rowsOf(account),
    tokenHash: hashToken(token),
    expiresAt,
    requestIp,
    createdAt: now,
  });
  return linkTo("reset-password", token);
}

export async function sendResetLink(
  account: Account,
  requestIp: string,
  template: "password-reset" | "address-taken" = "password-reset",
): Promise<void> {
  const resetUrl = await createLink(account, requestIp, TOKEN_MINUTES * MINUTE_MS);
  const { email, firstName } = await identityOf(account);
  await sendSystem({
    template,
    to: email,
    vars: { firstName, resetUrl, expiresMinutes: TOKEN_MINUTES },
    account: { model: account.model, id: account.record._id },
    source: `auth.${template}`,
  });
}

/** A new member chooses the first password through it, perhaps only after the weekend. */
export async function sendMemberLink(
  record: TeamMemberRecord,
  ownerId: Types.ObjectId,
  requestIp: string,
): Promise<void> {
  const account = { model: "Teams", record } as const;
  const resetUrl = await createLink(account, requestIp, MEMBER_DAYS * DAY_MS);
  const [{ email, firstName }, office] = await Promise.all([
    identityOf(account),
    accountOf(ownerId),
  ]);
  await sendSystem({
    template: "member-added",
    to: email,
    vars: { firstName, officeName: office.name, resetUrl, expiresDays: MEMBER_DAYS },
    account: { model: "Teams", id: record._id },
    source: "team.member-added",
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
