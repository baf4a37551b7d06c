/*
 * Turns failed link and mail requests into text for the user, trying the most specific wording
 * first. Mail failures with a code of their own are worded here; the rest go on to the link
 * refusals and then to the general server error text.
 */
import type { MailErrorBody } from "@quorvex/contracts/api/emails";
import { toFailure } from "../../shared/api/failure.ts";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import type { Language } from "../../shared/i18n/dictionary.ts";
import { half } from "../../shared/i18n/serverMessage.ts";
import { type T, texts } from "./texts.ts";

/** The text of a refusal by the link service; "" for any other failure. */
export function linkErrorMessage(error: unknown, language: Language): string {
  return texts[language].find(`linkProtection.errors.${toFailure(error).code ?? ""}`) ?? "";
}

export function linkFailureText(
  error: unknown,
  t: T,
  fallback: string = t("employeeProfile.toasts.publicLinkFailed"),
): string {
  // `||` matters here: an unknown code gives "" and not null, and must still reach the general
  // text.
  return linkErrorMessage(error, t.language) || serverErrorText(error, t, fallback);
}

export function mailFailureText(error: unknown, t: T): string {
  const { code, smtpCode, message } = toFailure<MailErrorBody>(error);
  if (code === "MAIL_DAILY_LIMIT") return t("documentsModule.sendEmail.dailyLimit");
  if (code !== "TENANT_SMTP_FAILED")
    return linkFailureText(error, t, t("documentsModule.sendEmail.errors.sendFailed"));
  // An SMTP code without a text of its own falls back to the server's two-language message, so
  // "Olmadı / It failed" reads "It failed" in English.
  const reason = t.find(`settings.smtp.errors.${smtpCode ?? ""}`) ?? half(message, t.language);
  return t("documentsModule.sendEmail.tenantFailed", { reason });
}

/** An answer without a link counts as a failure. */
export function urlOf({ url }: { url: string | null }): string {
  if (!url) throw new Error("The server answered without a link");
  return url;
}
