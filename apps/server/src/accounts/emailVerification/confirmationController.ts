/** Confirming the sign-in address of a new account. */
import type { authApi } from "@quorvex/contracts/api/auth";
import type { SuccessMessage } from "@quorvex/contracts/api/route";
import type { Refusal } from "@quorvex/contracts/refusal";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { afterAnswer } from "../../platform/afterAnswer.ts";
import { logFor } from "../../platform/log.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { auditEntityOf } from "../accountLookup.ts";
import { answering } from "../outcome.ts";
import { refused } from "../../platform/requests/refused.ts";
import { keyOf } from "../signIn/loginGuard.ts";
import {
  afterConfirmation,
  confirmThroughLink,
  linkWorks,
  resendLink,
} from "./confirmationLinks.ts";

/**
 * Carries the same name as the log in confirmationLinks.ts, so a failed check or confirmation and
 * a failed follow-up step appear under one label.
 */
const log = logFor("email-verify");
const resendLog = logFor("email/resend");

/**
 * One constant serves every request, so an unknown address, a disabled account and a reached
 * hourly limit all read the same to the caller.
 */
const RESEND_ANSWER: SuccessMessage = {
  success: true,
  message:
    "Bu adrese ait doğrulanmamış bir hesap varsa yeni bir doğrulama bağlantısı gönderdik / If an unconfirmed account exists for this address, we have sent a new confirmation link",
};
/**
 * Shared by `check` and `verify`. It doesn't say whether the link was malformed, expired, replaced
 * or already used.
 */
const INVALID: Refusal = {
  code: "EMAIL_VERIFY_TOKEN_INVALID",
  tr: "Bu doğrulama bağlantısı geçersiz ya da süresi dolmuş; Quorvex giriş ekranından yeni bir bağlantı isteyin",
  en: "This confirmation link is invalid or has expired; ask for a new one on the Quorvex sign-in screen",
};

/** Doesn't consume the link, because mail scanners open links too. */
export const check = answering<typeof authApi.checkEmailLink>(log, async (req) => {
  const token = textOf(req.body.token);
  // `linkWorks` only reads, so a link that passes here can still be refused by `verify` if it
  // expires or is used in between.
  return (await linkWorks(token)) ? { success: true, valid: true } : refused(400, INVALID);
});

/**
 * The link is claimed before the account is updated, so of two simultaneous clicks one gets the
 * account and the other gets null, which becomes the 400. A link whose account was confirmed in
 * another way gets the same 400.
 */
export const verify = answering<typeof authApi.verifyEmail>(log, async (req) => {
  const token = textOf(req.body.token);
  const account = await confirmThroughLink(token);
  if (!account) return refused(400, INVALID);
  await afterConfirmation(account);
  // The actor is the account that the link confirmed, not someone read from the request.
  await auditLog({
    req,
    action: ACTIONS.AUTH_EMAIL_VERIFIED,
    actorIdOverride: account._id,
    entity: auditEntityOf({ model: "Users", record: account }),
    meta: { userType: account.type },
  });
  return {
    success: true,
    message:
      "E-posta adresiniz doğrulandı; Quorvex uygulamasında giriş yapabilirsiniz / Your email address is confirmed; you can now sign in to Quorvex",
  };
});

/** Neither the response nor its timing reveals whether the address has an account. */
export const resend = routeHandler<typeof authApi.resendEmailLink>("auth resend", (req, res) => {
  const email = textOf(req.body.email);
  // Must come before any lookup. For example, a fourth request within an hour sends no further
  // link, yet its answer has already gone out by the time `resendLink` finds that out.
  res.json(RESEND_ANSWER);
  afterAnswer(resendLog, "not completed:", () => resendLink(keyOf(email), { req }));
});
