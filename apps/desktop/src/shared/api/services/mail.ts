import { emailsApi } from "@quorvex/contracts/api/emails";
import { emailTemplatesApi } from "@quorvex/contracts/api/emailTemplates";
import { mailSettingsApi } from "@quorvex/contracts/api/mailSettings";
import { LONG_CALL } from "../client.ts";
import { service } from "../service.ts";

/** A share prints a PDF and waits for the mail server before it answers. */
export const emailsAPI = service(emailsApi, LONG_CALL);

const { remove, ...templates } = service(emailTemplatesApi);
export const emailTemplatesAPI = { ...templates, delete: remove };

export const mailSettingsAPI = service(mailSettingsApi);
