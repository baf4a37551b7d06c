/*
 * Connects the auth endpoints of the mobile contract to the functions that do the work. The list
 * in each call holds what runs before the handler: limits, the session check and, for sensitive
 * changes, a step-up. A handler that reads accountIdOf or sessionOf relies on mobileAuth being in
 * its list.
 */
import { mobileAuthApi as api } from "@quorvex/contracts/api/mobile/auth";
import { stepUp } from "../access/guards.ts";
import { mobileAuth } from "../access/mobileAuth.ts";
import { accountIdOf, sessionOf } from "../access/session.ts";
import { requireAccount } from "../accounts/accounts.ts";
import { findDevice, isTrusted, startSession } from "../accounts/devices.ts";
import { AUDIT, audit } from "../accounts/sideEffects.ts";
import * as totp from "../accounts/totp.ts";
import { limiters, signInLimiters, signIns } from "../frame/rateLimits.ts";
import { mobileRouter } from "../frame/router.ts";
import { signOutDevice } from "../me/profile.ts";
import { passwordChange, passwordForgot, passwordReset } from "./passwords.ts";
import { confirmEmployerArea, deviceVerify, login, refresh, totpVerify } from "./signIn.ts";
import { stepUpStart, stepUpVerify } from "./stepUp.ts";
import { textIn } from "../../../platform/requests/texts.ts";

export const authRoutes = mobileRouter("/v1/auth", {
  logPrefix: "[mobile auth] beklenmeyen hata:",
});
const { answer } = authRoutes;

answer(api.login, signInLimiters, async (req) => {
  const step = await signIns.attempt(req, () => login(req.body));
  // Reached only if login returned a step: a refusal throws past it. A step that still asks for a
  // code counts as a success here.
  await signIns.noteSuccess(req);
  return step;
});
answer(api.verifyDeviceCode, [], ({ body }) => deviceVerify(body));
// One endpoint with two uses: a challenge id finishes a sign-in, while its absence confirms a
// session that exists already. That is why mobileAuth isn't in the list.
answer(api.verifyTotp, [], ({ body, headers }) =>
  body.challengeId
    ? totpVerify(body.challengeId, body.code)
    : confirmEmployerArea(headers.authorization, body.code),
);
answer(api.refresh, [limiters.refresh], ({ body }) => refresh(body));
answer(api.logout, [mobileAuth], (req) =>
  signOutDevice(accountIdOf(req), sessionOf(req).deviceId, "logout"),
);

answer(api.forgotPassword, [limiters.passwordForgot], ({ body }) => passwordForgot(body.email));
answer(api.resetPassword, [], ({ body }) => passwordReset(body));
answer(api.changePassword, [mobileAuth], (req) => passwordChange(sessionOf(req), req.body));

answer(api.totpSetup, [mobileAuth], async (req) =>
  totp.setup(await requireAccount(accountIdOf(req))),
);
answer(api.totpEnable, [mobileAuth], async (req) => {
  const account = await requireAccount(accountIdOf(req));
  const backupCodes = await totp.enable(account, textIn(req.body.code));
  audit(AUDIT.MFA_ENABLED, account._id);
  const device = await findDevice(sessionOf(req).deviceId);
  // Enabling proves the authenticator, so the new session carries mfa. A device that is no longer
  // trusted gets null, because a new session would trust it again.
  return {
    backupCodes,
    tokens: device && isTrusted(device) ? await startSession(account, device, { mfa: true }) : null,
  };
});
// The step-up must have been made for this very action.
answer(api.totpDisable, [mobileAuth, stepUp("totp_disable")], async (req) => {
  await totp.disable(accountIdOf(req));
  audit(AUDIT.MFA_DISABLED, accountIdOf(req));
});
answer(api.regenerateBackupCodes, [mobileAuth, stepUp("backup_codes")], async (req) => ({
  backupCodes: await totp.regenerateBackupCodes(await requireAccount(accountIdOf(req))),
}));

answer(api.stepUpStart, [mobileAuth, limiters.stepUp], (req) =>
  stepUpStart(accountIdOf(req), req.body.action),
);
answer(api.stepUpVerify, [mobileAuth, limiters.stepUp], (req) =>
  stepUpVerify(accountIdOf(req), req.body),
);
