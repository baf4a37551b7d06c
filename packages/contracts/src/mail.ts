/** Outgoing mail: the outbox, saved drafts and an account's own SMTP server. */
import type { PersonType } from "./account.ts";

export interface Recipient {
  email: string;
  name?: string;
}

export type RecipientsInput = string | Recipient | readonly (string | Recipient)[];

/** "system" is Quorvex's own mail or server; "tenant" is a user's mail, or the account's server. */
export type MailOrigin = "system" | "tenant";

export const OUTBOX_STATUSES = [
  "pending",
  "sending",
  "sent",
  "failed",
  "bounced",
  "complained",
] as const;
export type OutboxStatus = (typeof OUTBOX_STATUSES)[number];

/** The sending feature's own context (a document id, a link id), plus the fields named here. */
export interface OutboxMetadata {
  delivery?: string;
  attachmentCount?: number;
  /** Addresses that the mail server refused while it accepted the others. */
  rejected?: string[];
  [key: string]: unknown;
}

/** A mail in the list, without its content and what it was made from. */
export type OutboxSummary<Id = string, Time = string> = Omit<
  OutboxMail<Id, Time>,
  "body" | "bodyText" | "contextSnapshot" | "metadata"
>;

/** The ids and names that a mail was built from. Never holds a link or a code. */
export interface ContextSnapshot<Time = string> {
  vars?: Record<string, string | number | boolean | Time>;
  account?: { model: string; id: string };
  company?: { _id?: string; companyName?: string };
  employee?: { _id?: string; firstName?: string; lastName?: string };
  document?: { title?: string; type?: string };
  sender?: { name?: string; email?: string };
}

export interface OutboxMail<Id = string, Time = string> {
  _id: Id;
  /** The account owner. A mail to a phone account holds that account's id instead. */
  agentId: Id;
  to: Recipient[];
  cc: Recipient[];
  bcc: Recipient[];
  /** Always empty: the transport decides the sender. */
  from: string;
  replyTo: string;
  subject: string;
  /** The final HTML of a user's mail. Empty for a system mail, whose body is never stored. */
  body: string;
  bodyText: string;
  /** The saved draft that the user started from. */
  templateId?: Id;
  templateTitle: string;
  contextSnapshot: ContextSnapshot<Time>;
  lang: "tr" | "en";
  kind: MailOrigin;
  transport: MailOrigin;
  tenantSmtpId?: Id;
  templateKey: string;
  /** Set when the user chose the system transport over the account's own server. */
  fallbackFrom?: "tenant";
  status: OutboxStatus;
  /** "mock", "smtp" or "tenant-smtp". */
  provider: string;
  providerMessageId: string;
  attemptCount: number;
  lastAttemptAt?: Time;
  sentAt?: Time;
  failedAt?: Time;
  bouncedAt?: Time;
  /** An `SmtpErrorCode` when the account's own server failed. */
  errorMessage: string;
  /** The feature that sent the mail, such as "auth.password-reset". */
  source: string;
  triggeredBy: { userId: Id; userType: PersonType | "system"; userName: string };
  metadata: OutboxMetadata;
  createdAt: Time;
  updatedAt: Time;
}

export interface SendResult {
  outboxId: string;
  status: "sent";
  transport: MailOrigin;
  providerMessageId: string;
  /** Present when the mail server refused some addresses; the other recipients got the mail. */
  rejected?: string[];
}

export const EMAIL_TEMPLATE_CATEGORIES = [
  "default",
  "contract",
  "invoice",
  "payslip",
  "reminder",
  "other",
] as const;
export type EmailTemplateCategory = (typeof EMAIL_TEMPLATE_CATEGORIES)[number];

/** The longest texts of a draft in a request. Older drafts can hold longer ones. */
export const EMAIL_TEMPLATE_LIMITS = { title: 200, subject: 500, body: 100_000 } as const;

/** A saved draft. Its subject and body keep their `{{variables}}` unresolved. */
export interface EmailTemplate<Id = string, Time = string> {
  _id: Id;
  /** The account owner or team member who wrote the draft. */
  ownerId: Id;
  ownerType: PersonType;
  ownerName: string;
  agentId: Id;
  title: string;
  subject: string;
  body: string;
  category: EmailTemplateCategory;
  createdAt: Time;
  updatedAt: Time;
}

/** A draft in the list: the body is read with `emailTemplatesApi.get`. */
export interface EmailTemplateSummary<Id = string, Time = string> extends Omit<
  EmailTemplate<Id, Time>,
  "body"
> {
  /** How many different `{{variables}}` the subject and the body use. */
  variableCount: number;
}

export type SmtpErrorCode =
  | "SMTP_DNS"
  | "SMTP_PRIVATE_ADDRESS"
  | "SMTP_CONNECT"
  | "SMTP_TLS"
  | "SMTP_AUTH"
  | "SMTP_FROM_REJECTED"
  | "SMTP_REJECTED"
  | "SMTP_TIMEOUT";

export type SmtpSettingsErrorCode =
  | "SMTP_HOST_INVALID"
  | "SMTP_PORT_INVALID"
  | "SMTP_SECURITY_INVALID"
  | "SMTP_FROM_INVALID"
  | "SMTP_REPLY_TO_INVALID"
  | "SMTP_FIELD_INVALID"
  | "SMTP_PASSWORD_REQUIRED";

export const ALLOWED_PORTS: readonly number[] = [465, 587, 2525, 25];

/** "ssl" is implicit TLS; "starttls" requires the upgrade. There is no plain-text mode. */
export type SmtpSecurity = "ssl" | "starttls";

export interface SmtpFields {
  enabled: boolean;
  host: string;
  port: number;
  security: SmtpSecurity;
  /** Empty for a server without authentication. */
  username: string;
  fromEmail: string;
  fromName: string;
  replyTo: string;
}

export interface SmtpTestOutcome<Time = string> {
  at: Time;
  ok: boolean;
  /** Both are empty after a passed test. */
  code: string;
  message: string;
}

/** Mail goes through the account's own server only while it is "active". */
export type SmtpStatus = "off" | "pending" | "active" | "attention";

/** An account's own SMTP server as clients see it: without the password. */
export interface SmtpSettings<Time = string> extends SmtpFields {
  verified: boolean;
  needsAttention: boolean;
  status: SmtpStatus;
  hasPassword: boolean;
  lastTest: SmtpTestOutcome<Time> | null;
}

/** What `{{variables}}` are filled from. Company and employee records fit as they are. */
export interface MailContext {
  company?: {
    _id?: string | { toHexString(): string };
    companyName?: string;
    companyEmail?: string;
    companyTelephone?: string;
    companyFullAddress?: string;
    companyCity?: string;
    companyPostcode?: string;
    taxNumber?: string;
    companyNo?: string;
    companyWebsites?: string | readonly string[];
    directorName?: string;
  } | null;
  employee?: {
    _id?: string | { toHexString(): string };
    fullName?: string;
    firstName?: string;
    lastName?: string;
    email?: string;
    phone?: string;
    mobilePhone?: string;
    jobTitle?: string;
    nicNumber?: string;
  } | null;
  sender?: { name?: string; email?: string } | null;
  document?: { title?: string; type?: string; link?: string } | null;
}
