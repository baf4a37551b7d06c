/** Prepares what a user wrote for sending: fills in the variables and sanitises the HTML. */
import type { ContextSnapshot, MailContext } from "@quorvex/contracts/mail";
import type { Refusal } from "@quorvex/contracts/refusal";
import { buildValueMap, resolveVariables, VARIABLE } from "@quorvex/rules/mail/variables";
import { Types } from "mongoose";
import { bothLanguages } from "../../platform/requests/refused.ts";
import { CodedError } from "../../platform/codedError.ts";
import { HTML_TOO_COMPLEX } from "../../platform/htmlSanitiser/htmlSanitize.ts";
import { sanitizeHtml } from "../../platform/htmlSanitiser/htmlSanitizePool.ts";
import type { AnyId } from "../../platform/database/recordId.ts";

/** A longer mail would keep the process busy for seconds. */
const MAX_BODY = 500_000;
/** Every list of mails shows the subject. */
const MAX_SUBJECT = 1_000;
const BODY_TOO_LONG: Refusal = {
  code: "TEXT_TOO_LONG",
  tr: `İçerik en fazla ${MAX_BODY.toLocaleString("tr-TR")} karakter olabilir`,
  en: `The content can have at most ${MAX_BODY.toLocaleString("en-GB")} characters`,
};

const refused = (refusal: Refusal) => new CodedError(refusal.code, bothLanguages(refusal), 400);

/** `sanitizeHtml` that throws a 400 for input that it refuses. */
export async function sanitizeOrRefuse(...input: Parameters<typeof sanitizeHtml>): Promise<string> {
  const html = await sanitizeHtml(...input);
  if (html !== null) return html;
  throw refused(HTML_TOO_COMPLEX);
}

export function resolveSubject(subject: string, context: MailContext, now: Date): string {
  // Subjects are copied into the audit log, where a protected link must not appear.
  const document = { title: context.document?.title, type: context.document?.type };
  const filled = resolveVariables(subject, { ...context, document }, "en", { now });
  return filled.slice(0, MAX_SUBJECT);
}

/** Counted before the text is built: a long value that occurs often would fill the memory. */
function filledLength(text: string, context: MailContext, now: Date): number {
  const values = new Map(Object.entries(buildValueMap(context, "en", now)));
  let length = text.length;
  for (const [, name = ""] of text.matchAll(VARIABLE)) length += values.get(name)?.length ?? 0;
  return length;
}

interface Filling {
  /** Whose turn the cleaning takes. */
  account: AnyId;
  context: MailContext;
  now: Date;
}

/** The body with its `{{variables}}`. Throws a 400 if it can't be sent. */
export async function cleanDraft(
  html: string,
  { account, context, now }: Filling,
): Promise<string> {
  const draft = await sanitizeOrRefuse("mail", html, account, { allowPlaceholderUrls: true });
  if (filledLength(draft, context, now) > MAX_BODY) throw refused(BODY_TOO_LONG);
  return draft;
}

export async function resolveBody(html: string, filling: Filling): Promise<string> {
  const { account, context, now } = filling;
  const draft = await cleanDraft(html, filling);
  // The second pass judges the addresses that variables have put into links and images.
  const filled = resolveVariables(draft, context, "en", { now, html: true });
  return sanitizeOrRefuse("mail", filled, account);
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
