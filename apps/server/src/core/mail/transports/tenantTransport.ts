/** Sends through an account's own SMTP server. Classify its failures with `mapSmtpError`. */
import { createHash } from "node:crypto";
import type { SmtpFields } from "@quorvex/contracts/mail";
import { CodedError } from "../../../platform/codedError.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { nodemailer } from "../../../platform/laterPackages.ts";
import { settings } from "../../../platform/settings.ts";
import type { AccountTaskLimit } from "../../../platform/limits/accountTaskLimit.ts";
import { within } from "../../../platform/limits/timeLimit.ts";
import { storedPassword, type TenantSmtpRow } from "../../../records/core/tenantSmtp.ts";
import { allowedPorts, checkHost, LOOKUP_TIMEOUT_MS, resolvePublic } from "./smtpGuard.ts";
import {
  connectionQueue,
  NO_EXTERNAL_CONTENT,
  type Payload,
  type Receipt,
  sendMessage,
  type Transport,
} from "./transport.ts";

const CONNECTIONS = 2;
const POOL_LIFETIME_MS = 600_000;

function ehloDomain(): string | undefined {
  const { MAIL_EHLO_DOMAIN, EMAIL_FROM } = settings();
  return MAIL_EHLO_DOMAIN || EMAIL_FROM.split("@")[1];
}

async function connectionOptions({ host, port, security, username }: SmtpFields, pass: string) {
  if (!checkHost(host).ok || !allowedPorts().includes(port)) {
    throw new CodedError("SMTP_CONNECT", "the stored host or port is no longer allowed");
  }
  return {
    // The approved address, not the name: a second DNS answer could point somewhere else.
    host: await resolvePublic(host),
    port,
    secure: security === "ssl",
    requireTLS: security !== "ssl",
    tls: { servername: host, minVersion: "TLSv1.2" as const },
    ...(username && { auth: { user: username, pass } }),
    name: ehloDomain(),
    connectionTimeout: 10_000,
    greetingTimeout: 10_000,
    socketTimeout: 20_000,
    dnsTimeout: LOOKUP_TIMEOUT_MS,
    ...NO_EXTERNAL_CONTENT,
  };
}

function senderOf({ fromName, fromEmail, replyTo }: SmtpFields, payload: Payload) {
  return {
    from: { name: fromName || fromEmail, email: fromEmail },
    replyTo: replyTo || payload.replyTo,
  };
}

async function createPool(smtp: SmtpFields, password: string) {
  return nodemailer().createTransport({
    ...(await connectionOptions(smtp, password)),
    pool: true,
    maxConnections: CONNECTIONS,
    maxMessages: 50,
    // Retry once when the server has closed an idle connection.
    maxRequeues: 1,
  });
}

interface CachedPool {
  fingerprint: string;
  builtAtMs: number;
  /** A promise, so that concurrent first sends share one pool. */
  client: ReturnType<typeof createPool>;
  activeSends: Set<Promise<Receipt>>;
}

/** Both by account id. The queue outlives the pools, so the connection limit holds across a drop. */
const pools = new Map<string, CachedPool>();
const queues = new Map<string, AccountTaskLimit>();

/** Closing a pool under a running send would fail it, and count against the account's server. */
async function closeWhenIdle({ client, activeSends }: CachedPool): Promise<void> {
  await Promise.allSettled(activeSends);
  await client.then((pool) => pool.close()).catch(() => {});
}

/** Forgets the account's pool in this process. Other processes notice a change by the fingerprint. */
export function drop(agentId: AnyId): void {
  const pool = pools.get(String(agentId));
  pools.delete(String(agentId));
  if (pool) void closeWhenIdle(pool);
}

function poolFor(agentId: string, smtp: SmtpFields, password: string): CachedPool {
  const { host, port, security, username, fromEmail } = smtp;
  const fingerprint = createHash("sha256")
    .update(JSON.stringify([host, port, security, username, fromEmail, password]))
    .digest("hex");
  const cached = pools.get(agentId);
  if (cached?.fingerprint === fingerprint && Date.now() - cached.builtAtMs <= POOL_LIFETIME_MS) {
    return cached;
  }
  drop(agentId);
  const client = createPool(smtp, password);
  const pool: CachedPool = { fingerprint, builtAtMs: Date.now(), client, activeSends: new Set() };
  pools.set(agentId, pool);
  return pool;
}

async function sendViaTenant(smtp: TenantSmtpRow, payload: Payload): Promise<Receipt> {
  const agentId = String(smtp.agentId);
  const pool = poolFor(agentId, smtp, storedPassword(smtp));
  const send = pool.client.then((client) => sendMessage(client, payload, senderOf(smtp, payload)));
  pool.activeSends.add(send);
  try {
    return await send;
  } catch (error) {
    if (pools.get(agentId) === pool) drop(agentId);
    throw error;
  } finally {
    pool.activeSends.delete(send);
  }
}

export function tenantTransport(smtp: TenantSmtpRow): Transport {
  const agentId = String(smtp.agentId);
  const queue = queues.get(agentId) ?? connectionQueue(CONNECTIONS);
  queues.set(agentId, queue);
  return { name: "tenant-smtp", queue, send: (payload) => sendViaTenant(smtp, payload) };
}

/** Tests settings that aren't saved yet, without a pool: connects, authenticates, then sends. */
export async function verifyAndSend(
  smtp: SmtpFields,
  password: string,
  payload: Payload,
): Promise<Receipt> {
  const client = nodemailer().createTransport(await connectionOptions(smtp, password));
  try {
    await within(settings().SMTP_TIMEOUT_MS, "the connection test", client.verify());
    return await sendMessage(client, payload, senderOf(smtp, payload));
  } finally {
    client.close();
  }
}
