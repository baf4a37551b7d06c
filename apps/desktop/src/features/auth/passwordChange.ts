/*
 * Checks a password change before it is sent and words the server's refusal afterwards. The length
 * test is shared with the registration form, so both apply the same minimum.
 */
import { PASSWORD_MIN_LENGTH } from "@quorvex/rules/accounts/passwordLength";
import type { FormErrors } from "@quorvex/ui/useForm.ts";
import type { Failure } from "../../shared/api/failure.ts";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import type { Translator } from "../../shared/i18n/translate.ts";
import type { en } from "./en.ts";

export interface PasswordChange {
  currentPassword: string;
  newPassword: string;
  repeated: string;
}

/** Counts code points, as the server does. */
export function isTooShort(password: string): boolean {
  // `password.length` would count UTF-16 units: ten digits and one emoji have length 12 but are 11
  // code points.
  return Array.from(password).length < PASSWORD_MIN_LENGTH;
}

/** Reports the first problem only. */
export function checkPasswordChange(
  { currentPassword, newPassword, repeated }: PasswordChange,
  t: Translator<typeof en>,
): FormErrors<PasswordChange> {
  if (!currentPassword) return { currentPassword: t("settings.changePassword.currentRequired") };
  if (isTooShort(newPassword)) {
    return { newPassword: t("settings.changePassword.errors.PASSWORD_TOO_SHORT") };
  }
  return repeated === newPassword ? {} : { repeated: t("settings.changePassword.mismatch") };
}

/**
 * A text written for the failure's code comes first; without one, `serverErrorText` decides, with
 * the general failure message handed to it.
 */
export function passwordRefusalText(failure: Failure, t: Translator<typeof en>): string {
  return (
    t.find(`settings.changePassword.errors.${failure.code}`) ??
    serverErrorText(failure, t, t("settings.changePassword.failed"))
  );
}
