/** A phone user's way into a company. The rules of invitations are in `services/invitations`. */
import { mobileInvitesApi as api } from "@quorvex/contracts/api/mobile/invites";
import { sendSystemLater } from "../../../core/mail/mailService.ts";
import { acceptInviteItem } from "../../services/invitations/acceptInvite.ts";
import {
  inviteTokenLive,
  resolveInvite,
  resolveInviteByCode,
} from "../../services/invitations/resolveInvite.ts";
import { mobileAuth } from "../access/mobileAuth.ts";
import { accountIdOf } from "../access/session.ts";
import { sha256 } from "../access/tokens.ts";
import { createAccount } from "../accounts/accounts.ts";
import { deviceInput, getOrCreateDevice } from "../accounts/devices.ts";
import { CODE_TTL_MIN } from "../accounts/otp.ts";
import { issueDeviceCode } from "../auth/signIn.ts";
import { limitSignUps, signInLimiters, signIns } from "../frame/rateLimits.ts";
import { found } from "../frame/refusals.ts";
import { mobileRouter } from "../frame/router.ts";

/** The address need not be the invited one: the account is the person's own, and each company is proven at acceptance. */
async function register(
  token: string,
  body: { email?: unknown; password?: unknown; device?: unknown },
) {
  // Stands before the count, so that invented tokens are refused without getting a counter of
  // their own in `limitSignUps`.
  found(await inviteTokenLive(token), "inviteInvalid");
  const details = deviceInput(body.device);
  // The counter's key is the token's hash, which keeps the token itself out of the store. One
  // invitation allows 10 tries in 15 minutes, and the 11th is refused before `createAccount` runs.
  // Only the creation is inside the task: if a later step fails, the try stays counted.
  const account = await limitSignUps(sha256(token), () =>
    createAccount({ email: body.email, password: body.password, locale: details.locale }),
  );
  // The device is an argument and so is stored before the code is issued. It needs the new
  // account's id.
  const { challengeId, code } = await issueDeviceCode(
    account,
    await getOrCreateDevice(account._id, details),
  );
  sendSystemLater({
    template: "mobile_device_code",
    to: account.email,
    vars: { code, expiresMinutes: CODE_TTL_MIN },
    account: { model: "MobileAccount", id: account._id },
    source: "mobile.register",
  });
  // Holds the challenge but not the code, which goes out by mail only. The person has to read that
  // mailbox to go on.
  return { step: "verify_email", challengeId } as const;
}

/**
 * No common guards, because the first three routes serve people who have no session yet.
 */
export const inviteRoutes = mobileRouter("/v1/invites", { logPrefix: "[mobile server-error]" });
const { answer } = inviteRoutes;

answer(api.resolveInvite, [], async ({ params }) =>
  found(await resolveInvite(params.token), "inviteInvalid"),
);
answer(api.resolveInviteByCode, [], async ({ body }) =>
  found(await resolveInviteByCode(body.code), "inviteInvalid"),
);
answer(api.registerFromInvite, signInLimiters, async (req) => {
  // Registrations pass the same limiters as sign-ins and share their counts. If `register` throws,
  // `noteSuccess` is not reached.
  const step = await signIns.attempt(req, () => register(req.params.token, req.body));
  await signIns.noteSuccess(req);
  return step;
});
// This one needs a session, so it names `mobileAuth` itself. The account's id is taken from that
// session.
answer(api.acceptInviteItem, [mobileAuth], (req) =>
  acceptInviteItem({
    account: { _id: accountIdOf(req) },
    ...req.params,
    answers: req.body.answers,
  }),
);
