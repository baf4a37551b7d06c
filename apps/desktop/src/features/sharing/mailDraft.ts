/*
 * Holds a mail as the user typed it, checks it and turns it into the request for the server. The
 * recipient fields stay plain text until then, and the check and the request read them with the
 * same parser, so both see the same addresses. Building the request checks nothing, so the errors
 * have to be looked at first.
 */
import type { Delivery, ShareMailRequest } from "@quorvex/contracts/api/emails";
import type { FormErrors } from "@quorvex/ui/useForm.ts";
import { looksLikeEmail, parseAddresses } from "./addresses.ts";
import type { T } from "./texts.ts";

export interface MailDraft {
  to: string;
  cc: string;
  bcc: string;
  subject: string;
  body: string;
  delivery: Delivery;
  templateId: string;
  /** Whose details fill the variables; empty for the shared item's own. */
  companyId: string;
  employeeId: string;
}

/** A share mail never fills these: each may be the password of what it sends. */
const WITHHELD_VARIABLE = /\{\{\s*(?:companyNo|employeeNiNumber)\s*\}\}/u;

/**
 * Spaces inside the braces count as well, so "{{ companyNo }}" is found.
 */
export function usesWithheldVariable({ subject, body }: MailDraft): boolean {
  return WITHHELD_VARIABLE.test(subject + body);
}

export function draftErrors(draft: MailDraft, t: T): FormErrors<MailDraft> {
  function invalid(typed: string) {
    const address = parseAddresses(typed).find((one) => !looksLikeEmail(one));
    return address && t("documentsModule.sendEmail.errors.invalidAddress", { address });
  }
  // Counts parsed addresses and not characters, so a field with only ", ;" is still missing its
  // recipient.
  const hasTo = parseAddresses(draft.to).length > 0;
  return {
    to: hasTo ? invalid(draft.to) : t("documentsModule.sendEmail.errors.invalidTo"),
    cc: invalid(draft.cc),
    bcc: invalid(draft.bcc),
    subject: !draft.subject.trim() && t("documentsModule.sendEmail.errors.subject"),
    body: !draft.body.trim() && t("documentsModule.sendEmail.errors.body"),
  };
}

const recipients = (typed: string) => parseAddresses(typed).map((email) => ({ email }));

/**
 * Empty ids become undefined, and without a `templateId` the template's title is left out too.
 */
export function mailRequestOf(draft: MailDraft, templateTitle: string) {
  return {
    ...(draft.templateId && { templateId: draft.templateId, templateTitle }),
    subject: draft.subject,
    body: draft.body,
    to: recipients(draft.to),
    cc: recipients(draft.cc),
    bcc: recipients(draft.bcc),
    companyId: draft.companyId || undefined,
    employeeId: draft.employeeId || undefined,
    delivery: draft.delivery,
  } satisfies ShareMailRequest;
}
