import { errorOf, isUnknown } from "../api/apiError";
import type { Translator } from "../i18n/translate";

/** One translated line for a failed call, never the server's own message. `codeMap` has translated lines by code. */
export function errorText(
  error: unknown,
  t: Translator,
  codeMap: Partial<Record<string, string>> = {},
): string {
  const { status, code = "", sessionUnknown, isLost, advice } = errorOf(error);
  if (isLost && advice) return t(advice);
  if (isLost && isUnknown(error)) return t("common.maybeDone");
  const own = codeMap[code];
  if (own) return own;
  if (!status || sessionUnknown === "no_response") return t("common.networkError");
  if (sessionUnknown) return t("common.somethingWrong");
  if (status === 401 || code === "MOBILE_UNAUTHORIZED") return t("common.sessionExpired");
  if (code === "MOBILE_MFA_REQUIRED") return t("auth.employerIntro");
  if (status === 429) return t("payslips.tooManyTries");
  if (status === 403) return t("common.noPermission");
  return t(status === 404 ? "common.notFound" : "common.somethingWrong");
}
