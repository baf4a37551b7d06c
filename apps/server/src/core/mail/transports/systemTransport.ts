/** The system's own mail server, configured by the process's settings. */
import { nodemailer } from "../../../platform/laterPackages.ts";
import { logFor } from "../../../platform/log.ts";
import { type Settings, settings } from "../../../platform/settings.ts";
import { mockTransport } from "./mockTransport.ts";
import { connectionQueue, NO_EXTERNAL_CONTENT, sendMessage, type Transport } from "./transport.ts";

const CONNECTIONS = 3;

const TLS_OPTIONS = {
  "": {},
  require: { requireTLS: true },
  // For a server on this machine, whose certificate nobody has signed.
  try: { tls: { rejectUnauthorized: false } },
  skip: { ignoreTLS: true },
} satisfies Record<Settings["SMTP_TLS"], object>;

function createPool(config: Settings) {
  const { SMTP_HOST: host, SMTP_USER: user, SMTP_PASS: pass } = config;
  if (!host) throw new Error("SMTP_HOST env değişkeni eksik / SMTP_HOST is not set");
  if (!config.EMAIL_FROM) throw new Error("EMAIL_FROM env değişkeni eksik / EMAIL_FROM is not set");
  return nodemailer().createTransport({
    host,
    port: config.SMTP_PORT,
    secure: config.SMTP_SECURE.toLowerCase() === "true",
    ...TLS_OPTIONS[config.SMTP_TLS],
    ...(user && pass && { auth: { user, pass } }),
    pool: true,
    maxConnections: CONNECTIONS,
    maxMessages: 100,
    // Retry once when the server has closed an idle connection.
    maxRequeues: 1,
    ...NO_EXTERNAL_CONTENT,
  });
}

let current: { config: Settings; pool: ReturnType<typeof createPool> } | undefined;

/** Created at the first send, and again when the settings were reloaded. */
function poolFor(config: Settings): ReturnType<typeof createPool> {
  if (current?.config !== config) {
    const pool = createPool(config);
    current?.pool.close();
    current = { config, pool };
  }
  return current.pool;
}

const smtpTransport: Transport = {
  name: "smtp",
  queue: connectionQueue(CONNECTIONS),
  async send(payload) {
    const config = settings();
    const name = payload.fromName || config.EMAIL_FROM_NAME || "Quorvex";
    return sendMessage(poolFor(config), payload, {
      from: { name, email: config.EMAIL_FROM },
      replyTo: payload.replyTo || config.EMAIL_REPLY_TO,
    });
  },
};

export function getSystemTransport(): Transport {
  return settings().EMAIL_PROVIDER === "smtp" ? smtpTransport : mockTransport;
}

/** Every process that sends mail calls this at start. Without it, nobody notices until a mail is missed. */
export function warnIfNoMailLeaves(): void {
  const log = logFor("MailService");
  const config = settings();
  if (config.EMAIL_PROVIDER !== "smtp") {
    log.warn('EMAIL_PROVIDER is not "smtp": mails are printed, not sent');
    return;
  }
  const missing = (["SMTP_HOST", "EMAIL_FROM"] as const).filter((name) => !config[name]);
  if (missing.length > 0) log.warn(`no mail can be sent without ${missing.join(" and ")}`);
}
