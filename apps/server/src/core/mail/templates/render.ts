/** Turns a template key and its variables into a subject, HTML and plain text. */
import type { MailOrigin } from "@quorvex/contracts/mail";
import { CodedError } from "../../../platform/codedError.ts";
import { sanitizeMailHtml } from "../../../platform/htmlSanitiser/htmlSanitize.ts";
import { oneLine } from "../recipients.ts";
import { ACCOUNT_MAILS, type AccountMailVars } from "./accountMails.ts";
import { type DeliveryNote, deliveryNoteHtml } from "./deliveryNote.ts";
import { wrap } from "./layout.ts";
import { PHONE_MAILS, type PhoneMailVars } from "./phoneMails.ts";
import type { Template, Templates } from "./template.ts";
import { TRANSFER_MAILS, type TransferMailVars } from "./transferMails.ts";

/**
 * Extending all three interfaces makes one map from key to variables, from which `render` takes
 * the type of `vars` for the key it is given.
 */
export interface SystemMailVars extends AccountMailVars, TransferMailVars, PhoneMailVars {}
export type SystemTemplate = keyof SystemMailVars;

/**
 * A later spread replaces an earlier entry with the same key, so keys have to be unique across the
 * three tables.
 */
const SYSTEM: Templates<SystemMailVars> = { ...ACCOUNT_MAILS, ...TRANSFER_MAILS, ...PHONE_MAILS };

/**
 * These keys all render in the same way. The key decides whether a mail is accepted, and it has no
 * effect on the layout.
 */
const TENANT_KEYS = [
  "document-share",
  "payslip-share",
  "p45-share",
  "p60-share",
  "file-share",
  "compose",
] as const;
export type TenantTemplate = (typeof TENANT_KEYS)[number];

export interface TenantMailVars {
  subject?: string;
  bodyHtml: string;
  /** The caller has sanitised the body. Otherwise that happens here, on the calling thread. */
  bodyHtmlClean?: boolean;
  accountName: string;
  senderName: string;
  deliveryNote?: DeliveryNote | string;
}

export interface RenderedMail {
  subject: string;
  html: string;
  text: string;
}

/**
 * `Object.hasOwn` keeps inherited names out: "toString" is not a template, though `"toString" in
 * SYSTEM` would be true.
 */
function kindOf(key: string): MailOrigin | undefined {
  if (Object.hasOwn(SYSTEM, key)) return "system";
  return TENANT_KEYS.some((known) => known === key) ? "tenant" : undefined;
}

/**
 * Types are gone at run time, so a key that arrives as data is checked here. The message quotes at
 * most 40 characters of it.
 */
function assertKind(key: string, kind: MailOrigin): void {
  if (kindOf(key) === kind) return;
  throw new CodedError("MAIL_TEMPLATE_UNKNOWN", `Unknown mail template: ${key.slice(0, 40)}`);
}

/**
 * Missing means undefined, null or an empty string. 0, false and an empty array pass. The error
 * lists the names of the variables and never their values, which may be secret.
 */
function assertPresent<Vars>(key: string, vars: Vars, required: readonly (keyof Vars)[]): void {
  const missing = required.filter((name) => (vars[name] ?? "") === "");
  if (missing.length === 0) return;
  throw new CodedError("MAIL_TEMPLATE_VARS", `Template ${key} needs: ${missing.join(", ")}`);
}

/** A system mail: all its words come from the template. */
export function render<Key extends SystemTemplate>(
  key: Key,
  vars: SystemMailVars[Key],
): RenderedMail {
  assertKind(key, "system");
  const template: Template<SystemMailVars[Key]> = SYSTEM[key];
  assertPresent(key, vars, template.required);
  const innerHtml = template.body(vars).join("\n");
  return { subject: oneLine(template.subject(vars)), ...wrap("system", { innerHtml }) };
}

/** A user's mail: their subject and body inside the fixed layout. */
export function renderTenant(key: TenantTemplate, vars: TenantMailVars): RenderedMail {
  assertKind(key, "tenant");
  assertPresent(key, vars, ["bodyHtml", "accountName", "senderName"]);
  const { bodyHtml, accountName, senderName } = vars;
  // Anything but an explicit `true` leads to sanitising, so a forgotten flag costs time and does
  // not let raw HTML through.
  const body = vars.bodyHtmlClean === true ? bodyHtml : sanitizeMailHtml(bodyHtml);
  // The note is added after sanitising and escapes its own values, so its inline styles stay as
  // written.
  const innerHtml = `<div>${body}</div>${deliveryNoteHtml(vars.deliveryNote)}`;
  return {
    subject: oneLine(vars.subject).trim() || `Message from ${oneLine(accountName)}`,
    ...wrap("tenant", { innerHtml, accountName, senderName }),
  };
}

/** The variables of a system template that must never be stored or logged. */
export function secretVars(key: SystemTemplate): readonly string[] {
  // A template without a `secret` list, such as "welcome-account", gives an empty list.
  return SYSTEM[key].secret ?? [];
}
