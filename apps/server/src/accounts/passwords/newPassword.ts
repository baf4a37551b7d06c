/**
 * The only code that stores a new password: for a user's own change, a reset, or an owner's change for a
 * member.
 */
import type { Types } from "mongoose";
import { forgetAccountState } from "../../core/access/accountState.ts";
import { signIns } from "../../core/access/rateLimits.ts";
import { sendSystem } from "../../core/mail/mailService.ts";
import { afterAnswer } from "../../platform/afterAnswer.ts";
import { logFor } from "../../platform/log.ts";
import { hashPassword } from "../../platform/passwordHash.ts";
import { PasswordResetTokens } from "../../records/accounts/passwordResetTokens.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { type Account, type AccountModel, identityOf } from "../accountLookup.ts";
import { OPEN } from "../oneTimeLinks.ts";
import { clear } from "../signIn/loginGuard.ts";

const log = logFor("password");
const TEMPORARY_MS = 7 * 24 * 60 * 60_000;

/** A password that somebody else set works for a week and has to be changed at the first sign-in. */
export function temporaryUntil(temporary: boolean): {
  mustChangePassword: boolean;
  tempPasswordExpiresAt: Date | null;
} {
  return {
    mustChangePassword: temporary,
    tempPasswordExpiresAt: temporary ? new Date(Date.now() + TEMPORARY_MS) : null,
  };
}

interface Changed {
  _id: Types.ObjectId;
  email?: string;
  tokenVersion?: number;
}

/** Uses an update instead of save(): legacy records may lack required fields. */
async function store(
  model: AccountModel,
  _id: Types.ObjectId,
  password: string,
  temporary: boolean,
): Promise<number | undefined> {
  const fields = { password, passwordChangedAt: new Date() };
  const next = { $inc: { tokenVersion: 1 } };
  const options = { returnDocument: "after", projection: { tokenVersion: 1 } } as const;
  const stored =
    model === "Users"
      ? await Users.findOneAndUpdate({ _id }, { $set: fields, ...next }, options)
      : await Teams.findOneAndUpdate(
          { _id },
          { $set: { ...fields, ...temporaryUntil(temporary) }, ...next },
          options,
        );
  return stored?.tokenVersion;
}

/** Also ends the account's sessions, its sign-in lock, its counted sign-ins and its open reset links. */
export async function applyNewPassword(
  model: AccountModel,
  account: Changed,
  newPassword: string,
  { temporary = false } = {},
): Promise<void> {
  const hash = await hashPassword(newPassword);
  const version = await store(model, account._id, hash, temporary);
  account.tokenVersion = version ?? (account.tokenVersion ?? 0) + 1;
  forgetAccountState(account._id);
  await Promise.all([clear(account.email ?? ""), signIns.forgetTries(account.email ?? "")]);
  await PasswordResetTokens.updateMany(
    { accountModel: model, accountId: account._id, ...OPEN },
    { invalidatedAt: new Date() },
  );
}

/** Mails the user after the response is sent. `agentName` is given if the account owner made the change. */
export function notifyChanged(
  account: Account,
  by: { byAgent: boolean; agentName?: string } = { byAgent: false },
): void {
  const changedAt = new Date();
  afterAnswer(log, "change not reported:", async () => {
    const { email, firstName } = await identityOf(account);
    await sendSystem({
      template: "password-changed",
      to: email,
      vars: { firstName, changedAt, ...by },
      account: { model: account.model, id: account.record._id },
      source: by.byAgent ? "team.password-changed" : "auth.password-changed",
    });
  });
}
