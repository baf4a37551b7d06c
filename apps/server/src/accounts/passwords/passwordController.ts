/** Getting a new password: with a link from a mail, or with the old one. */
import type { authApi } from "@quorvex/contracts/api/auth";
import type { SuccessMessage } from "@quorvex/contracts/api/route";
import type { Refusal } from "@quorvex/contracts/refusal";
import { textOf } from "@quorvex/rules/rti/fieldText";
import type { Request } from "express";
import { callerId } from "../../core/access/signedInRequest.ts";
import { generateToken } from "../../core/access/signInToken.ts";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { afterAnswer } from "../../platform/afterAnswer.ts";
import { clientIp } from "../../platform/requests/clientAddress.ts";
import { logFor } from "../../platform/log.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import {
  type Account,
  accountByAddress,
  accountById,
  auditEntityOf,
  identityOf,
  isEnabled,
} from "../accountLookup.ts";
import { confirmedByReset } from "../emailVerification/confirmationLinks.ts";
import { answering } from "../outcome.ts";
import { refused } from "../../platform/requests/refused.ts";
import { applyNewPassword, notifyChanged } from "./newPassword.ts";
import { checkPassword } from "./passwordPolicy.ts";
import {
  accountOfLink,
  claimLink,
  deleteOldResetLinks,
  hadEnoughResetLinks,
  reopenLink,
  sendResetLink,
} from "./resetLinks.ts";

const log = logFor("password");
const forgotLog = logFor("password/forgot");

/**
 * The wording has to stay conditional, because forgot sends this object before any account has
 * been looked up.
 */
const SAME_ANSWER: SuccessMessage = {
  success: true,
  message:
    "Bu adrese ait bir hesap varsa sıfırlama bağlantısı gönderildi / If an account exists for this address, we have sent a link to reset the password",
};
/**
 * Sent both for a link that accountOfLink rejects and for one that another request claims while
 * reset is running.
 */
const INVALID: Refusal = {
  code: "RESET_TOKEN_INVALID",
  tr: "Bu bağlantı geçersiz ya da süresi dolmuş; yeni bir bağlantı isteyin",
  en: "This link is invalid or has expired; ask for a new one",
};
const REUSED: Refusal = {
  code: "PASSWORD_REUSED",
  tr: "Yeni şifre eskisiyle aynı olamaz",
  en: "The new password cannot be the same as the old one",
};
const CURRENT_WRONG: Refusal = {
  code: "CURRENT_PASSWORD_WRONG",
  tr: "Mevcut şifre hatalı",
  en: "The current password is incorrect",
};
const NOT_FOUND: Refusal = {
  code: "ACCOUNT_NOT_FOUND",
  tr: "Hesap bulunamadı",
  en: "Account not found",
};

/**
 * Runs after forgot has answered, so stopping early is silent: an unknown address, a disabled
 * account and one that has reached its hourly limit all end here without a mail.
 */
async function mailResetLink(req: Request, address: string, requestIp: string): Promise<void> {
  // The cleanup can't lower the hourly count below: a link that lives 30 minutes is deleted no
  // sooner than 24.5 hours after it was created, and the count looks back one hour.
  await deleteOldResetLinks();
  const account = await accountByAddress(address);
  // Three links created in the past hour stop a fourth mail. Used and invalidated links count too,
  // because the count looks only at the account and the creation time.
  if (!account || !isEnabled(account) || (await hadEnoughResetLinks(account))) return;
  await auditLog({
    req,
    action: ACTIONS.AUTH_PASSWORD_RESET_REQUESTED,
    actorIdOverride: account.record._id,
    entity: auditEntityOf(account),
    meta: { userType: account.record.type },
  });
  await sendResetLink(account, requestIp);
}

/** Neither the response nor its timing reveals whether the address has an account. */
export const forgot = routeHandler<typeof authApi.forgotPassword>("auth forgot", (req, res) => {
  const email = textOf(req.body.email);
  // Read before the answer goes out, because Node may no longer report a socket's remote address
  // once the connection is closed.
  const requestIp = clientIp(req);
  res.json(SAME_ANSWER);
  afterAnswer(forgotLog, "not completed:", () => mailResetLink(req, email, requestIp));
});

/** Doesn't consume the link, because mail scanners open links too. */
export const check = answering<typeof authApi.checkResetLink>(log, async (req) => {
  const token = textOf(req.body.token);
  // A valid answer reserves nothing. The link can expire or be used before the form is sent, so
  // reset looks it up again.
  return (await accountOfLink(token)) ? { success: true, valid: true } : refused(400, INVALID);
});

/** False when another request has used the link first. */
async function saveThroughLink(
  account: Account,
  token: string,
  password: string,
): Promise<boolean> {
  // Claiming comes before saving. In the opposite order, two concurrent requests could both store
  // a password, and the later one would overwrite the first.
  const claimed = await claimLink(token);
  if (!claimed) return false;
  try {
    await applyNewPassword(account.model, account.record, password);
  } catch (error) {
    await reopenLink(claimed);
    // Thrown again so that reset stops here and neither audits nor reports a change. The same link
    // can be tried again until it expires.
    throw error;
  }
  return true;
}

/**
 * The checks that can refuse the password run before the link is claimed, so a password that is
 * too short or reused leaves the link open for another try.
 */
export const reset = answering<typeof authApi.resetPassword>(log, async (req) => {
  const token = textOf(req.body.token);
  const newPassword = textOf(req.body.newPassword);
  const account = await accountOfLink(token);
  if (!account) return refused(400, INVALID);
  const checked = checkPassword(newPassword, await identityOf(account));
  if (!checked.ok) return refused(400, checked);
  // Nobody types the old password here, so reuse can only be found by comparing with the stored
  // one.
  if (await account.record.comparePassword(newPassword)) return refused(400, REUSED);
  // The link was open when accountOfLink read it, but another request may have claimed it since.
  if (!(await saveThroughLink(account, token, newPassword))) return refused(400, INVALID);

  if (account.model === "Users") await confirmedByReset(account.record);
  await auditLog({
    req,
    action: ACTIONS.AUTH_PASSWORD_RESET,
    actorIdOverride: account.record._id,
    entity: auditEntityOf(account),
    meta: { via: "email-link" },
  });
  notifyChanged(account);
  return {
    success: true,
    message:
      "Şifreniz değişti; Quorvex uygulamasında yeni şifrenizle giriş yapın / Your password has been changed; sign in to Quorvex with the new password",
  };
});

/** The requesting device stays signed in with a new token; every other session ends. */
export const changeOwn = answering<typeof authApi.changePassword>(log, async (req) => {
  const currentPassword = textOf(req.body.currentPassword);
  const newPassword = textOf(req.body.newPassword);
  const account = await accountById(callerId(req));
  // A disabled member gets the same answer as a missing account.
  if (!account || (account.model === "Teams" && !isEnabled(account))) {
    return refused(404, NOT_FOUND);
  }
  const { model, record } = account;
  // Being signed in isn't enough to change the password; the caller has to know the old one as
  // well.
  if (!(await record.comparePassword(currentPassword))) return refused(400, CURRENT_WRONG);
  const checked = checkPassword(newPassword, await identityOf(account));
  if (!checked.ok) return refused(400, checked);
  // The current password has just been verified, so comparing the two typed texts is enough.
  if (newPassword === currentPassword) return refused(400, REUSED);

  // Also writes the raised tokenVersion onto record, the object that generateToken gets below. A
  // token made before this call would be built from the old version.
  await applyNewPassword(model, record, newPassword);
  await auditLog({
    req,
    action:
      model === "Teams" ? ACTIONS.TEAM_PASSWORD_CHANGED_BY_SELF : ACTIONS.AUTH_PASSWORD_CHANGED,
    entity: auditEntityOf(account),
    meta: { via: "settings" },
  });
  notifyChanged(account);
  return {
    success: true,
    token: await generateToken(record),
    message: "Şifre değişti / Password changed",
  };
});
