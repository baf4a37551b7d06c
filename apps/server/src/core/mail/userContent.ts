/** Prepares what a user wrote for sending: fills in the variables and sanitises the HTML. */
import type { ContextSnapshot, MailContext } from "@quorvex/contracts/mail";
import { resolveVariables } from "@quorvex/rules/mail/variables";
import { Types } from "mongoose";
import { bothLanguages } from "../../platform/answers.ts";
import { CodedError } from "../../platform/codedError.ts";
import { HTML_TOO_COMPLEX } from "../../platform/htmlSanitiser/htmlSanitize.ts";
import { sanitizeHtml } from "../../platform/htmlSanitiser/htmlSanitizePool.ts";

/** `sanitizeHtml` that throws a 400 for input that it refuses. */
export async function sanitizeOrRefuse(...input: Parameters<typeof sanitizeHtml>): Promise<string> {
  const html = await sanitizeHtml(...input);
  if (html !== null) return html;
  throw new CodedError(HTML_TOO_COMPLEX.code, bothLanguages(HTML_TOO_COMPLEX), 400);
}

export function resolveSubject(subject: string, context: MailContext, now: Date): string {
  // Subjects are copied into the audit log, where a protected link must not appear.
  const document = { title: context.document?.title, type: context.document?.type };
  return resolveVariables(subject, { ...context, document }, "en", { now });
}

export async function resolveBody(html: string, context: MailContext, now: Date): Promise<string> {
  const draft = await sanitizeOrRefuse("mail", html, { allowPlaceholderUrls: true });
  // The second pass judges the addresses that variables have put into links and images.
  return sanitizeOrRefuse("mail", resolveVariables(draft, context, "en", { now, html: true }));
}

const SNAPSHOT_FIELDS = {
  company: ["_id", "companyName"],
  employee: ["_id", "firstName", "lastName"],
  document: ["title", "type"],
  sender: ["name", "email"],
} satisfies { [Part in keyof MailContext]: (keyof NonNullable<ContextSnapshot[Part]>)[] };

function textFields(record: object, names: readonly string[]): Record<string, string> {
  const entries = names.flatMap((name): [string, string][] => {
    const value: unknown = Reflect.get(record, name);
    const isSingleValue =
      typeof value === "string" || typeof value === "number" || value instanceof Types.ObjectId;
    return isSingleValue ? [[name, String(value)]] : [];
  });
  return Object.fromEntries(entries);
}

/** Only ids and names go into the outbox, never whole records. */
export function snapshotOf(context: MailContext): ContextSnapshot<Date> {
  const parts = Object.entries(SNAPSHOT_FIELDS).flatMap(([part, names]) => {
    const record = context[part as keyof MailContext];
    return record && typeof record === "object" ? [[part, textFields(record, names)] as const] : [];
  });
  return Object.fromEntries(parts);
}
