/** The system's own mail server. */
import { createTransport } from "nodemailer";
import { type Settings, settings } from "../../platform/settings.ts";
import type { RenderedMail } from "./systemTemplates.ts";

function connect(to: Settings) {
  if (!to.SMTP_HOST) throw new Error("SMTP_HOST env değişkeni eksik / SMTP_HOST is not set");
  if (!to.EMAIL_FROM) throw new Error("EMAIL_FROM env değişkeni eksik / EMAIL_FROM is not set");
  return createTransport({
    host: to.SMTP_HOST,
    port: to.SMTP_PORT,
    secure: to.SMTP_SECURE.toLowerCase() === "true",
    ...(to.SMTP_USER && to.SMTP_PASS && { auth: { user: to.SMTP_USER, pass: to.SMTP_PASS } }),
    pool: true,
    maxConnections: 3,
    maxMessages: 100,
    // Once more when the server has closed a connection that lay idle.
    maxRequeues: 1,
    disableFileAccess: true,
    disableUrlAccess: true,
  });
}

let open: { to: Settings; transport: ReturnType<typeof connect> } | undefined;

function transport(): ReturnType<typeof connect> {
  const to = settings();
  if (open?.to !== to) {
    open?.transport.close();
    open = { to, transport: connect(to) };
  }
  return open.transport;
}

/** Gives the message's id once the server has taken it. */
export async function sendThroughSystem(to: string, mail: RenderedMail): Promise<string> {
  const { EMAIL_FROM, EMAIL_FROM_NAME, EMAIL_REPLY_TO, SMTP_TIMEOUT_MS } = settings();
  const { messageId } = await transport().sendMail({
    ...mail,
    from: { name: EMAIL_FROM_NAME, address: EMAIL_FROM },
    // As an object it is one address, whatever it holds.
    to: { name: "", address: to },
    ...(EMAIL_REPLY_TO && { replyTo: EMAIL_REPLY_TO }),
    // Also for a server that goes on answering a little at a time.
    signal: AbortSignal.timeout(SMTP_TIMEOUT_MS),
  });
  return messageId;
}
