/** The account's own SMTP server. Only the account owner may call these routes. */
import type { SmtpFields, SmtpSettings } from "../mail.ts";
import { route } from "./route.ts";

/** A missing field keeps its stored value; so does an empty password. */
export interface SmtpInput extends Partial<SmtpFields> {
  password?: string;
}

export interface SmtpResponse<Smtp> {
  success: true;
  smtp: Smtp;
}

export const mailSettingsApi = {
  getSmtp: route("GET", "/mail-settings/smtp").typed<{
    response: SmtpResponse<SmtpSettings | null>;
  }>(),
  saveSmtp: route("PUT", "/mail-settings/smtp").typed<{
    body: SmtpInput;
    response: SmtpResponse<SmtpSettings>;
  }>(),
  /** Sends a test mail to the owner and saves the settings only if it passes. Takes up to 45 s. */
  verifySmtp: route("POST", "/mail-settings/smtp/verify").typed<{
    body: SmtpInput;
    response: SmtpResponse<SmtpSettings>;
  }>(),
  deleteSmtp: route("DELETE", "/mail-settings/smtp").typed<{ response: SmtpResponse<null> }>(),
};
