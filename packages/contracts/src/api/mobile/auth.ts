/** The phone's sign-in, passwords, authenticator and step-up confirmation. */
import type { PhoneNotificationPrefs } from "../../phoneEvents.ts";
import { route, type Success } from "../route.ts";
import type { Done } from "./shared.ts";

/** What a step-up token can allow. The sensitive request sends the token in the header `X-Step-Up`. */
export const STEPUP_ACTIONS = [
  "email_change",
  "export",
  "delete_account",
  "totp_disable",
  "backup_codes",
  "viewer_invite",
  "contact_invite",
  "permissions",
  "transfer_start",
  "transfer_code_revoke",
  "transfer_approve",
  "transfer_reject",
  "transfer_cancel",
  "transfer_archive_revoke",
] as const;

export type StepUpAction = (typeof STEPUP_ACTIONS)[number];
export type StepUpMethod = "totp" | "email";
export type PhoneLocale = "en" | "tr";
export type PhonePlatform = "ios" | "android";

export interface MobileMeta {
  minAppVersion: string;
  latestAppVersion: string;
  serverTime: string;
  privacyUrl: string;
  termsUrl: string;
}

export interface DeviceInfo {
  installId: string;
  /** Only "ios" and "android" are stored. */
  platform?: string;
  model?: string;
  osVersion?: string;
  appVersion?: string;
  /** A language tag, such as "tr-TR". */
  locale?: string;
}

export interface Credentials {
  email: string;
  password: string;
  device: DeviceInfo;
}

export interface AccessToken {
  accessToken: string;
  accessExpiresAt: string;
}

export interface TokenTriple extends AccessToken {
  /** Single use: sending it again after a refresh signs the device out, unless it repeats that refresh. */
  refreshToken: string;
}

export interface AccountRoles {
  employee: boolean;
  employer: boolean;
}

export interface AccountView {
  id: string;
  email: string;
  locale: PhoneLocale;
  notificationPrefs: PhoneNotificationPrefs;
  roles: AccountRoles;
  mfaEnabled: boolean;
}

export interface SignedIn {
  tokens: TokenTriple;
  account: AccountView;
}

export type SignInStep =
  | ({ step: "done" } & SignedIn)
  | { step: "device_code" | "totp"; challengeId: string };

export interface CodeAnswer {
  challengeId: string;
  code: string;
}

export const mobileMetaApi = {
  meta: route("GET", "/v1/meta").typed<{ response: Success<MobileMeta> }>(),
};

export const mobileAuthApi = {
  login: route("POST", "/v1/auth/login").typed<{
    body: Credentials;
    response: Success<SignInStep>;
  }>(),
  verifyDeviceCode: route("POST", "/v1/auth/device/verify").typed<{
    body: CodeAnswer;
    response: Success<SignInStep>;
  }>(),
  /** With a `challengeId` it ends a sign-in. Without one it opens the employer area for a signed-in device. */
  verifyTotp: route("POST", "/v1/auth/totp/verify").typed<{
    body: { challengeId?: string; code: string };
    response: Success<SignedIn | { tokens: AccessToken }>;
  }>(),
  /**
   * `renewalId` is a random id that the phone stores before it asks. The same token with the same id gets the same
   * new token, until that one has been used. Without an id a token can be sent once.
   */
  refresh: route("POST", "/v1/auth/refresh").typed<{
    body: { refreshToken: string; installId: string; renewalId?: string };
    response: Success<{ tokens: TokenTriple }>;
  }>(),
  forgotPassword: route("POST", "/v1/auth/password/forgot").typed<{
    body: { email: string };
    response: Done;
  }>(),
  resetPassword: route("POST", "/v1/auth/password/reset").typed<{
    body: { token: string; newPassword: string };
    response: Done;
  }>(),
  logout: route("POST", "/v1/auth/logout").typed<{ response: Done }>(),
  changePassword: route("PUT", "/v1/auth/password").typed<{
    body: { currentPassword: string; newPassword: string };
    response: Success<{ tokens?: TokenTriple }>;
  }>(),
  totpSetup: route("POST", "/v1/auth/totp/setup").typed<{
    response: Success<{ otpauthUrl: string; secretMasked: string }>;
  }>(),
  totpEnable: route("POST", "/v1/auth/totp/enable").typed<{
    body: { code: string };
    response: Success<{ backupCodes: string[]; tokens: TokenTriple | null }>;
  }>(),
  /** Step-up "totp_disable". */
  totpDisable: route("POST", "/v1/auth/totp/disable").typed<{ response: Done }>(),
  /** Step-up "backup_codes". */
  regenerateBackupCodes: route("POST", "/v1/auth/totp/backup-codes").typed<{
    response: Success<{ backupCodes: string[] }>;
  }>(),
  stepUpStart: route("POST", "/v1/auth/step-up/start").typed<{
    body: { action: StepUpAction };
    response: Success<{ challengeId: string; method: StepUpMethod }>;
  }>(),
  stepUpVerify: route("POST", "/v1/auth/step-up/verify").typed<{
    body: { challengeId: string; password: string; code: string };
    response: Success<{ stepUpToken: string; expiresAt: string }>;
  }>(),
};
