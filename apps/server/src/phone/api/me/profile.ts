/** What a person can change on their own account. */
import type { AccountView, PhoneLocale } from "@quorvex/contracts/api/mobile/auth";
import type { MeView } from "@quorvex/contracts/api/mobile/me";
import type { PhoneNotificationPrefs } from "@quorvex/contracts/phoneEvents";
import { isDuplicateKey } from "../../../platform/database/connection.ts";
import { MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import { MobileDevices, PUSH_PROVIDERS } from "../../../records/phone/mobileDevices.ts";
import { revoke } from "../../services/devices/revokeDevices.ts";
import { looksLikeEmail } from "../../services/links/addresses.ts";
import type { Session } from "../access/session.ts";
import { findActiveByEmail, publicAccount, requireAccount } from "../accounts/accounts.ts";
import { setPushToken } from "../accounts/devices.ts";
import { companyEntries, listForAccount } from "../accounts/employments.ts";
import { CODE_TTL_MIN, consume, findOpenCode, issueCode, verifyCode } from "../accounts/otp.ts";
import { AUDIT, audit, sendMail } from "../accounts/sideEffects.ts";
import { addressIn, idIn, isObject } from "../frame/input.ts";
import { found, refusal } from "../frame/refusals.ts";
import { textIn } from "../../../platform/requests/texts.ts";

const PREF_KEY = /^[\w.-]{1,64}$/u;

async function accountAnswer(accountId: string): Promise<{ account: AccountView }> {
  return { account: await publicAccount(await requireAccount(accountId)) };
}

export async function getMe(accountId: string): Promise<MeView> {
  const [{ account }, listed] = await Promise.all([
    accountAnswer(accountId),
    listForAccount(accountId),
  ]);
  return { account, ...listed, companies: companyEntries(listed.links) };
}

function localeIn(sent: unknown): PhoneLocale | undefined {
  if (sent === undefined || sent === "en" || sent === "tr") return sent;
  throw refusal("badLocale");
}

/** Invalid entries are dropped. */
function prefsIn(sent: unknown): PhoneNotificationPrefs | undefined {
  if (sent === undefined) return undefined;
  if (!isObject(sent)) throw refusal("badPrefs");
  return Object.fromEntries(
    Object.entries(sent).flatMap(([key, isOn]) =>
      PREF_KEY.test(key) && typeof isOn === "boolean" ? [[key, isOn]] : [],
    ),
  );
}

export async function patchMe(
  { accountId, deviceId }: Session,
  body: { locale?: unknown; notificationPrefs?: unknown },
) {
  const locale = localeIn(body.locale);
  const notificationPrefs = prefsIn(body.notificationPrefs);
  if (!locale && !notificationPrefs) throw refusal("nothingToChange");
  await MobileAccounts.updateOne(
    { _id: accountId },
    { ...(locale && { locale }), ...(notificationPrefs && { notificationPrefs }) },
  );
  // Pushes are in the device's language.
  if (locale) await MobileDevices.updateOne({ _id: deviceId }, { locale });
  return accountAnswer(accountId);
}

/** Mails a code to the new address. The account changes only when that code is entered. */
export async function emailChangeStart(
  accountId: string,
  newEmail: unknown,
): Promise<{ challengeId: string }> {
  const email = addressIn(newEmail);
  if (!looksLikeEmail(email)) throw refusal("emailInvalid");
  if (email === (await requireAccount(accountId)).email) throw refusal("emailSame");
  if (await findActiveByEmail(email)) throw refusal("emailTaken");
  const { challengeId, code } = await issueCode({ accountId, email, purpose: "email_change" });
  await sendMail("mobile_device_code", email, { code, expiresMinutes: CODE_TTL_MIN }, accountId);
  return { challengeId };
}

/** For a phone that didn't get the answer to its start. */
export async function emailChangeSent(accountId: string) {
  const code = await findOpenCode(accountId, "email_change");
  return { challengeId: code && String(code._id), email: code?.email ?? null };
}

export async function emailChangeVerify(
  accountId: string,
  answer: { challengeId?: unknown; code?: unknown },
) {
  const { _id, email } = await verifyCode(answer, "email_change", accountId);
  if (!email || !(await consume(_id))) throw refusal("codeInvalid");
  try {
    await MobileAccounts.updateOne(
      { _id: accountId, status: "active" },
      { email, emailVerifiedAt: new Date() },
    );
  } catch (error) {
    throw isDuplicateKey(error) ? refusal("emailTaken") : error;
  }
  return accountAnswer(accountId);
}

export async function signOutDevice(
  accountId: string,
  deviceId: string,
  reason: "logout" | "user",
): Promise<void> {
  await revoke({ deviceId, reason });
  audit(AUDIT.DEVICE_REVOKED, accountId, { device: deviceId, reason });
}

export async function deleteDevice(accountId: string, deviceId: string): Promise<void> {
  const { _id } = found(
    await MobileDevices.exists({ _id: idIn(deviceId), accountId, revokedAt: null }),
  );
  await signOutDevice(accountId, String(_id), "user");
}

export async function putPush(
  { deviceId }: Session,
  body: { provider?: unknown; token?: unknown; locale?: unknown },
): Promise<void> {
  const provider = PUSH_PROVIDERS.find((known) => known === body.provider);
  if (!provider) throw refusal("badProvider");
  const locale = localeIn(body.locale);
  if (!(await setPushToken(deviceId, provider, textIn(body.token), locale)))
    throw refusal("deviceGone");
}
