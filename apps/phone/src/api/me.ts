/*
 * Reads and changes the signed-in person's own account: profile, email, devices, push token,
 * export and deletion. Each write names in `ifLost` how to settle a send that got no answer. An
 * email change takes two steps: the start yields a `challengeId`, which the verification sends
 * back with the mailed code.
 */
import { mobileMeApi as api } from "@quorvex/contracts/api/mobile/me";
import type { BodyOf } from "@quorvex/contracts/api/route";
import { getLang } from "../i18n/currentLang";
import { call, confirmed, unlessGone } from "./client";

export const getMe = () => call(api.getMe, {});
export const patchMe = (body: BodyOf<typeof api.patchMe>) =>
  call(api.patchMe, { body, ifLost: "sendAgain" });

/** The server stores addresses in lower case. */
export const isSameEmail = (stored: string | null | undefined, typed: string): boolean =>
  stored === typed.trim().toLowerCase();

/** The change whose code was mailed last, while that code works. */
export const getEmailChange = () => call(api.getEmailChange, {});
export const startEmailChange = (newEmail: string) =>
  confirmed("email_change", api.startEmailChange, {
    body: { newEmail },
    ifLost: {
      // A pending change to another address doesn't prove that this start arrived, so only one to
      // `newEmail` counts.
      async ask() {
        const { challengeId, email } = await getEmailChange();
        return challengeId && isSameEmail(email, newEmail) ? { challengeId } : null;
      },
    },
  });
export const verifyEmailChange = (challengeId: string, code: string, newEmail: string) =>
  call(api.verifyEmailChange, {
    body: { challengeId, code },
    ifLost: {
      // Asks the account, not the change: once it carries `newEmail`, the code has been accepted.
      async ask() {
        const { account } = await getMe();
        return isSameEmail(account.email, newEmail) ? { account } : null;
      },
    },
  });

export const getDevices = () => call(api.getDevices, {});
export const removeDevice = (id: string) =>
  unlessGone(call(api.removeDevice, { params: { id }, ifLost: "sendAgain" }));
/** Rejects if one of them may still be signed in. */
export async function removeDevices(ids: readonly string[]): Promise<void> {
  // Waits for every removal to settle, so none is still running when the first failure, in the
  // order of `ids`, is thrown.
  const removals = await Promise.allSettled(ids.map(removeDevice));
  const failed = removals.find((removal) => removal.status === "rejected");
  if (failed) throw failed.reason;
}
export const setPushToken = (provider: "apns" | "fcm", token: string) =>
  call(api.setPushToken, { body: { provider, token, locale: getLang() }, ifLost: "sendAgain" });
export const requestDataExport = () =>
  confirmed("export", api.requestDataExport, { ifLost: "sendAgain" });
/**
 * After a lost answer `write` leaves "deletion" as the expected sign-out reason; after a plain
 * refusal it puts the earlier one back.
 */
export const deleteAccount = () =>
  confirmed("delete_account", api.deleteAccount, { ifLost: { signsOut: "deletion" } });
