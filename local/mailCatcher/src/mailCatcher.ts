/**
 * A local mail server: it accepts every message, forwards none, and shows the newest ones in a browser
 * and as JSON. Mails are kept in memory only. It can also act as an account's own server, with TLS and
 * a password.
 */
import type { EventEmitter } from "node:events";
import type { AddressInfo } from "node:net";
import { SMTPServer, type SMTPServerOptions } from "smtp-server";
import { catchMail, type CaughtMail } from "./caughtMail.ts";
import { localhostCertificate } from "./certificate.ts";
import { createWebServer } from "./webServer.ts";

export { type CaughtMail, localhostCertificate };

export interface AccountServer {
  /** "ssl" is implicit TLS. Either way, clients must trust `localhostCertificate()`. */
  security: "starttls" | "ssl";
  username: string;
  password: string;
}

export interface MailCatcherOptions {
  /** 0, the default, takes a free port. */
  smtpPort?: number;
  webPort?: number;
  /** Require TLS and this login. */
  account?: AccountServer;
}

export interface MailCatcher {
  smtpPort: number;
  webPort: number;
  /** Newest first. */
  messages(): readonly CaughtMail[];
  /** The number of SMTP connections opened so far. */
  connections(): number;
  /** Refuses every message with this text from now on; call it without one to accept again. */
  refuse(text?: string): void;
  /** Refuses these addresses as sender or recipient; call it without any to accept all again. */
  refuseAddresses(...addresses: string[]): void;
  /** Calls `wait` for each incoming message, and accepts it only once the promise resolves. */
  delay(wait?: () => Promise<unknown>): void;
  stop(): Promise<void>;
}

const HOST = "127.0.0.1";
const MAX_KEPT = 500;
const MAX_MESSAGE_BYTES = 40 * 1024 * 1024;

async function securityOptions(account: AccountServer | undefined): Promise<SMTPServerOptions> {
  if (!account) return { authOptional: true, disabledCommands: ["STARTTLS"] };
  return {
    ...(await localhostCertificate()),
    secure: account.security === "ssl",
    onAuth({ username, password }, _session, callback) {
      const isValid = username === account.username && password === account.password;
      callback(isValid ? null : new Error(`wrong password for ${username}`), { user: username });
    },
  };
}

function listen(
  server: EventEmitter & { listen(port: number, host: string, done: () => void): unknown },
  port: number,
): Promise<void> {
  return new Promise((resolve, reject) => {
    // The listener stays: a client that rejects the certificate also raises an error on the server.
    server.on("error", reject);
    server.listen(port, HOST, resolve);
  });
}

export async function startMailCatcher(options: MailCatcherOptions = {}): Promise<MailCatcher> {
  const { smtpPort = 0, webPort = 0, account } = options;
  let caught: CaughtMail[] = [];
  let connections = 0;
  let refusal: string | undefined;
  let refusedAddresses: readonly string[] = [];
  let wait: (() => Promise<unknown>) | undefined;

  const checkAddress: SMTPServerOptions["onRcptTo"] = ({ address }, _session, callback) => {
    callback(refusedAddresses.includes(address) ? new Error(`<${address}> is unknown`) : null);
  };
  const smtp = new SMTPServer({
    ...(await securityOptions(account)),
    size: MAX_MESSAGE_BYTES,
    disableReverseLookup: true,
    // Pooled clients keep their connections open; don't wait for them when stopping.
    closeTimeout: 100,
    onMailFrom: checkAddress,
    onRcptTo: checkAddress,
    onData(stream, { envelope }, callback) {
      const chunks: Buffer[] = [];
      const finish = async (): Promise<void> => {
        await wait?.();
        const reason = stream.sizeExceeded ? "too large" : refusal;
        if (reason !== undefined) return callback(new Error(reason));
        const id = (caught[0]?.id ?? 0) + 1;
        caught = [catchMail(id, Buffer.concat(chunks), envelope), ...caught].slice(0, MAX_KEPT);
        callback();
      };
      stream.on("data", (chunk: Buffer) => chunks.push(chunk));
      stream.once("end", () => void finish());
    },
  });
  smtp.server.on("connection", () => (connections += 1));
  const web = createWebServer(() => caught);
  await listen(smtp, smtpPort);
  await listen(web, webPort);
  return {
    smtpPort: (smtp.server.address() as AddressInfo).port,
    webPort: (web.address() as AddressInfo).port,
    messages: () => caught,
    connections: () => connections,
    refuse: (text) => {
      refusal = text;
    },
    refuseAddresses: (...addresses) => {
      refusedAddresses = addresses;
    },
    delay: (until) => {
      wait = until;
    },
    stop: async () => {
      await new Promise<void>((resolve) => {
        smtp.close(resolve);
      });
      await new Promise((resolve) => {
        web.close(resolve);
        web.closeAllConnections();
      });
    },
  };
}
