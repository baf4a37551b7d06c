/** What the sign-in screens say about a failed call. */
import { ERR, type ErrorRecord } from "../../api/apiError";
import type { Translator } from "../../i18n/translate";

export interface SignInNote {
  tone: "rose" | "amber";
  /** The padlock stands for a refused sign-in, not for a failure. */
  icon: "lock" | "alert";
  title: string;
  text?: string;
}

function waitMinutes({ retryAfter = 0, message = "" }: ErrorRecord): number {
  if (Number.isFinite(retryAfter) && retryAfter > 0) return Math.ceil(retryAfter / 60);
  return Number(/\d+/u.exec(message)?.[0] ?? 1);
}

export const isBadCredentials = ({ status, code }: ErrorRecord): boolean =>
  status === 401 || code === ERR.BAD_CREDENTIALS;

export function signInNote(error: ErrorRecord, t: Translator): SignInNote {
  if (!error.status || error.sessionUnknown)
    return {
      tone: "amber",
      icon: "alert",
      title: t("auth.offlineTitle"),
      text: t("auth.offlineBody"),
    };
  if (error.status === 429) {
    const minutes = waitMinutes(error);
    if (error.code === ERR.LOGIN_LOCKED) {
      const text = minutes === 1 ? t("auth.lockedWaitOne") : t("auth.lockedWait", { minutes });
      return { tone: "rose", icon: "lock", title: t("auth.lockedTitle"), text };
    }
    const text = minutes === 1 ? t("auth.tooManyBodyOne") : t("auth.tooManyBody", { minutes });
    return { tone: "amber", icon: "lock", title: t("auth.tooManyTitle"), text };
  }
  if (isBadCredentials(error)) return { tone: "rose", icon: "lock", title: t("auth.badCreds") };
  return {
    tone: "rose",
    icon: "alert",
    title: t("auth.signInErrorTitle"),
    text: t("auth.signInErrorBody"),
  };
}

/** The line for a mailed code that the server refused; null if the call failed for another reason. */
export function refusedCodeText(
  { status, code, remaining = 0 }: ErrorRecord,
  t: Translator,
): string | null {
  if (code === "MOBILE_OTP_WRONG")
    return remaining === 1 ? t("auth.wrongCodeLast") : t("auth.wrongCode", { left: remaining });
  const isDead = status === 423 || code === "MOBILE_OTP_LOCKED" || code === "MOBILE_OTP_INVALID";
  return isDead ? t("auth.codeExpired") : null;
}

/** For `errorText`: the codes with which the server refuses a new password. */
export const passwordRefusals = (t: Translator) => ({
  MOBILE_PASSWORD_WEAK: t("auth.passwordWeak"),
  MOBILE_PASSWORD_REUSED: t("auth.passwordReused"),
});
