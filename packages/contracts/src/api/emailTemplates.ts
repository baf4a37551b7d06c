/** Saved e-mail drafts. An owner reaches all of the account's; a team member only their own. */
import type { EmailTemplate, EmailTemplateCategory, EmailTemplateSummary } from "../mail.ts";
import { type LoadedDigest, route, type Success, wholePage } from "./route.ts";

export interface EmailTemplateInput {
  title: string;
  subject: string;
  body: string;
  category?: EmailTemplateCategory;
}

export const emailTemplatesApi = {
  list: route("GET", "/email-templates").typed<{
    query: { category?: EmailTemplateCategory };
    response: Success<EmailTemplateSummary[]>;
  }>(),
  get: route("GET", "/email-templates/:id").typed<{ response: Success<EmailTemplate> }>(),
  create: route("POST", "/email-templates", wholePage("body")).typed<{
    body: EmailTemplateInput;
    response: Success<EmailTemplate>;
  }>(),
  /** `loadedDigest` is that of the body as it was loaded. */
  update: route("PUT", "/email-templates/:id", wholePage("body")).typed<{
    body: Partial<EmailTemplateInput> & LoadedDigest;
    response: Success<EmailTemplate>;
  }>(),
  remove: route("DELETE", "/email-templates/:id").typed<{
    response: { success: true; message: string };
  }>(),
};
