import { mobileMeApi as api } from "@quorvex/contracts/api/mobile/me";
import type { BodyOf } from "@quorvex/contracts/api/route";
import { getLang } from "../i18n/currentLang";
import { call, unlessGone } from "./client";

export const getMe = () => call(api.getMe, {});
export const patchMe = (body: BodyOf<typeof api.patchMe>) => call(api.patchMe, { body });
export const startEmailChange = (newEmail: string, stepUpToken: string) =>
  call(api.startEmailChange, { body: { newEmail }, stepUpToken });
/** The change whose code was mailed last, while that code works. */
export const getEmailChange = () => call(api.getEmailChange, {});
export const verifyEmailChange = (challengeId: string, code: string) =>
  call(api.verifyEmailChange, { body: { challengeId, code } });
export const getDevices = () => call(api.getDevices, {});
export const removeDevice = (id: string) => unlessGone(call(api.removeDevice, { params: { id } }));
export const setPushToken = (provider: "apns" | "fcm", token: string) =>
  call(api.setPushToken, { body: { provider, token, locale: getLang() } });
export const requestDataExport = (stepUpToken: string) =>
  call(api.requestDataExport, { stepUpToken });
export const deleteAccount = (stepUpToken: string) => call(api.deleteAccount, { stepUpToken });
