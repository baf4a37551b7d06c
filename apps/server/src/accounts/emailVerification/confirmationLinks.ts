/**
 * Links that confirm a new account owner's sign-in address. `emailVerifiedAt: null` means unconfirmed. Legacy
 * accounts lack the field and are never asked to confirm.
 */
import type { Request } from "express";
import type { Types } from "mongoose";
import { forgetAccountState } from "../../core/access/accountState.ts";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { sendSystem, sendSystemLater } from "../../core/mail/mailService.ts";
import { clientIp } from "../../platform/requests/clientAddress.ts";
import { codeOf, logFor, logged } from "../../platform/log.ts";
import { sameText } from "../../records/accounts/accountFields.ts";
import { EmailVerifyTokens } from "../../records/accounts/emailVerifyTokens.ts";
import { type UserRecord, Users } from "../../records/accounts/users.ts";
import { auditEntityOf, isEnabled } from "../accountLookup.ts";
import { hashToken, linkTo, newToken, OPEN, plausibleToken, usableRow } from "../oneTimeLinks.ts";
import { hadEnoughResetLinks, sendResetLink } from "../passwords/resetLinks.ts";

const TOKEN_HOURS = 24;
const PER_ADDRESS_HOUR = 3;
const HOUR_MS = 60 * 60_000;
const KEPT_AFTER_EXPIRY_MS = 7 * 24 * HOUR_MS;
const log = logFor("email-verify");

/** Matches unconfirmed accounts. A plain null would also match those without the field. */
export const WAITING = { emailVerifiedAt: { $type: "null" } } as const;

export function isPending({ emailVerifiedAt }: Pick<UserRecord, "emailVerifiedAt">): boolean {
  return emailVerifiedAt === null;
}

async function endOpenLinks(userId: Types.ObjectId): Promise<void> {
  await EmailVerifyTokens.updateMany({ userId, ...OPEN }, { invalidatedAt: new Date() });
}

/** Creates a link and mails it. Throws if the mail isn't sent; the link stays valid. */
export async function sendLink(account: UserRecord, { req }: { req?: Request }): Promise<void> {
  const now = new Date();
  const token = newToken();
  await endOpenLinks(account._id);
  const row = await EmailVerifyTokens.create({
    userId: account._id,
    tokenHash: hashToken(token),
    expiresAt: new Date(now.getTime() + TOKEN_HOURS * HOUR_MS),
    requestIp: req ? clientIp(req) : "",
    createdAt: now,
  });
  try {
    await sendSystem({
      template: "email-verify",
      to: account.email,
      vars: {
        firstName: account.firstName ?? "",
        verifyUrl: linkTo("verify-email", token),
        expiresHours: TOKEN_HOURS,
      },
      account: { model: "Users", id: account._id },
      source: "auth.email-verify",
    });
  } catch (error) {
    await EmailVerifyTokens.updateOne({ _id: row._id }, { mailFailed: true }).catch(
      logged("email verification", "failed mail not noted:"),
    );
    throw error;
  }
  await auditLog({
    req,
    action: ACTIONS.AUTH_EMAIL_VERIFY_SENT,
    actorIdOverride: account._id,
    entity: auditEntityOf({ model: "Users", record: account }),
    meta: { userType: account.type },
  });
}

async function hadEnoughLinks(userId: Types.ObjectId): Promise<boolean> {
  const sent = await EmailVerifyTokens.countDocuments({
    userId,
    createdAt: { $gt: new Date(Date.now() - HOUR_MS) },
    mailFailed: { $ne: true },
  });
  return sent >= PER_ADDRESS_HOUR;
}

/** For an account whose password was cleared: sends a reset link, which also confirms the address. */
async function sendPasswordLink(record: UserRecord, { req }: { req?: Request }): Promise<void> {
  const account = { model: "Users", record } as const;
  await endOpenLinks(record._id);
  if (await hadEnoughResetLinks(account)) return;
  await sendResetLink(account, req ? clientIp(req) : "");
}

/**
 * Sends another link to an unconfirmed account. Does nothing if there is none or its hourly limit is reached.
 */
export async function resendLink(email: string, context: { req?: Request }): Promise<void> {
  if (!email) return;
  const cutOff = new Date(Date.now() - KEPT_AFTER_EXPIRY_MS);
  await EmailVerifyTokens.deleteMany({ expiresAt: { $lt: cutOff } });
  const account = await Users.findOne({ email: sameText(email), ...WAITING });
  if (!account || !isEnabled({ model: "Users", record: account })) return;
  if (!account.password) await sendPasswordLink(account, context);
  else if (!(await hadEnoughLinks(account._id))) await sendLink(account, context);
}

/** Whether a link would confirm an address now. */
export async function linkWorks(token: string): Promise<boolean> {
  if (!plausibleToken(token)) return false;
  const row = await EmailVerifyTokens.findOne(usableRow(token)).lean();
  return row !== null && (await Users.exists({ _id: row.userId, ...WAITING })) !== null;
}

/** Compare-and-set: of two concurrent confirmations, only the first gets the account. */
async function confirmWaiting(_id: Types.ObjectId): Promise<UserRecord | null> {
  const emailVerifiedAt = new Date();
  return Users.findOneAndUpdate({ _id, ...WAITING }, { emailVerifiedAt }).setOptions({
    returnDocument: "after",
  });
}

/** Consumes the link. Null if it is invalid or the account is already confirmed. */
export async function confirmThroughLink(token: string): Promise<UserRecord | null> {
  if (!plausibleToken(token)) return null;
  const usedAt = new Date();
  const claimed = await EmailVerifyTokens.findOneAndUpdate(usableRow(token), { usedAt }).lean();
  if (!claimed) return null;
  try {
    return await confirmWaiting(claimed.userId);
  } catch (error) {
    await EmailVerifyTokens.updateOne({ _id: claimed._id }, { usedAt: null });
    throw error;
  }
}

/** Follow-up steps. The confirmation is already stored, so errors here must not fail the request. */
export async function afterConfirmation(account: UserRecord): Promise<void> {
  forgetAccountState(account._id);
  try {
    await endOpenLinks(account._id);
  } catch (error) {
    log.error(`open links not ended: ${codeOf(error)}`);
  }
  sendSystemLater({
    template: "welcome-account",
    to: account.email,
    vars: {
      firstName: account.firstName ?? "",
      accountType: account.type,
      loginEmail: account.email ?? "",
    },
    account: { model: "Users", id: account._id },
    source: "auth.welcome",
  });
}

/** Using a password reset link also confirms the address. Never throws. */
export async function confirmedByReset({ _id }: UserRecord): Promise<void> {
  try {
    const confirmed = await confirmWaiting(_id);
    if (confirmed) await afterConfirmation(confirmed);
  } catch (error) {
    log.error(`not confirmed by the reset: ${codeOf(error)}`);
  }
}
