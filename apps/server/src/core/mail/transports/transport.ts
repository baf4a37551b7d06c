/** What the mail service hands to a transport, and the parts that the SMTP transports share. */
import { readFile } from "node:fs/promises";
import type { MailOrigin, Recipient } from "@quorvex/contracts/mail";
import type { SendMailOptions } from "nodemailer";
import { settings } from "../../../platform/settings.ts";
import { AccountTaskLimit } from "../../../platform/limits/accountTaskLimit.ts";
import type { Recipients } from "../recipients.ts";
import type { RenderedMail } from "../templates/render.ts";

export interface Attachment {
  filename: string;
  /** The caller's private temporary file. It is read when the mail's turn comes, and never stored. */
  path: string;
  size: number;
  contentType?: string;
}

export interface Payload extends Recipients, RenderedMail {
  kind: MailOrigin;
  templateKey: string;
  /** Used by the system transport only; an account's server has its own sender name. */
  fromName?: string;
  replyTo?: string;
  attachments?: Attachment[];
}

export interface Receipt {
  messageId: string;
  /** Addresses that the server refused while it accepted at least one other. */
  rejected: string[];
}

export interface Transport {
  name: "mock" | "smtp" | "tenant-smtp";
  /** Call `send` inside this queue, so that waiting for a connection isn't part of the time limit. */
  queue: AccountTaskLimit;
  send(payload: Payload): Promise<Receipt>;
}

/** Senders take turns. An account that is alone gets all connections. */
export function connectionQueue(connections: number): AccountTaskLimit {
  return new AccountTaskLimit({
    atOnce: connections,
    perAccount: connections,
    maxWaiting: 5_000,
  });
}

/** An attachment or a body is never read from a path or a URL. */
export const NO_EXTERNAL_CONTENT = { disableFileAccess: true, disableUrlAccess: true } as const;

/** A display name that is safe inside a quoted header value. */
export function quoteName(name: string): string {
  return name.replaceAll(/[\s"<>\\]+/gu, " ").trim();
}

export function formatList(recipients: readonly Recipient[]): string {
  return recipients
    .map(({ name, email }) => (name ? `"${quoteName(name)}" <${email}>` : email))
    .join(", ");
}

interface SmtpClient {
  sendMail(options: SendMailOptions): Promise<{ messageId: string; rejected?: string[] }>;
}

async function withContent({ filename, path, contentType }: Attachment) {
  return { filename, contentType, content: await readFile(path) };
}

/** Aborts the send at the time limit: if we only stopped waiting, a "failed" mail could still leave. */
export async function sendMessage(
  client: SmtpClient,
  payload: Payload,
  { from, replyTo }: { from: Recipient; replyTo: string | undefined },
): Promise<Receipt> {
  const { to, cc, bcc, subject, html, text, attachments = [] } = payload;
  const limitMs = settings().SMTP_TIMEOUT_MS;
  const signal = AbortSignal.timeout(limitMs);
  try {
    const { messageId, rejected = [] } = await client.sendMail({
      from: formatList([from]),
      to: formatList(to),
      ...(cc.length > 0 && { cc: formatList(cc) }),
      ...(bcc.length > 0 && { bcc: formatList(bcc) }),
      ...(replyTo && { replyTo }),
      subject,
      html,
      ...(text && { text }),
      attachments: await Promise.all(attachments.map(withContent)),
      signal,
    });
    return { messageId, rejected };
  } catch (error) {
    throw signal.aborted ? new Error(`The send timed out after ${limitMs} ms`) : error;
  }
}
