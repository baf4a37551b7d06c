/**
 * A mail server for one machine: it takes every message, sends none on, and shows the newest ones
 * in a browser and as JSON. Nothing is written to disk.
 */
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { SMTPServer, type SMTPServerEnvelope } from "smtp-server";
import { type ReadMail, readMail } from "./readMail.ts";

export interface CaughtMail extends ReadMail {
  receivedAt: string;
  from: string;
  to: string[];
  /** Every address in the text, in order. */
  links: string[];
}

export interface MailCatcher {
  smtpPort: number;
  webPort: number;
  /** Newest first. */
  messages(): readonly CaughtMail[];
  /** From now on every message is refused with these words; without any it is taken again. */
  refuse(words?: string): void;
  stop(): Promise<void>;
}

const HOST = "127.0.0.1";
const KEPT = 200;
const LARGEST_BYTES = 40 * 1024 * 1024;

function escapeHtml(text: string): string {
  return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll('"', "&quot;");
}

function withLinks(text: string): string {
  return escapeHtml(text).replaceAll(/https?:\/\/\S+/gu, (url) => `<a href="${url}">${url}</a>`);
}

function page(messages: readonly CaughtMail[]): string {
  const items = messages.map(
    ({ receivedAt, to, subject, text }) =>
      `<article><h2>${escapeHtml(subject)}</h2><p>${escapeHtml(to.join(", "))}, ${receivedAt}</p><pre>${withLinks(text)}</pre></article>`,
  );
  return `<!doctype html><meta charset="utf-8"><meta http-equiv="refresh" content="5"><title>Mail</title>
<style>body{font:15px system-ui;max-width:50rem;margin:2rem auto}article{border-top:1px solid #ccc}pre{white-space:pre-wrap;overflow-wrap:anywhere}</style>
<h1>Mail that left on this machine</h1>${items.join("\n") || "<p>None yet.</p>"}`;
}

function webServer(messages: () => readonly CaughtMail[]): Server {
  return createServer((req, res) => {
    if (req.url === "/messages") {
      res.setHeader("content-type", "application/json").end(JSON.stringify(messages()));
    } else if (req.url === "/") {
      res.setHeader("content-type", "text/html; charset=utf-8").end(page(messages()));
    } else {
      res.writeHead(404).end();
    }
  });
}

/** Port 0 takes a free one. */
export async function startMailCatcher({ smtpPort = 0, webPort = 0 } = {}): Promise<MailCatcher> {
  let caught: CaughtMail[] = [];
  let refusal: string | undefined;
  const keep = (source: Buffer, { mailFrom, rcptTo }: SMTPServerEnvelope): void => {
    const mail = readMail(source);
    const newest: CaughtMail = {
      ...mail,
      receivedAt: new Date().toISOString(),
      from: mailFrom ? mailFrom.address : "",
      to: rcptTo.map(({ address }) => address),
      links: mail.text.match(/https?:\/\/\S+/gu) ?? [],
    };
    caught = [newest, ...caught].slice(0, KEPT);
  };
  const smtp = new SMTPServer({
    authOptional: true,
    hideSTARTTLS: true,
    size: LARGEST_BYTES,
    // Clients that keep their connection open don't hold up the end.
    closeTimeout: 100,
    onData(stream, { envelope }, callback) {
      const chunks: Buffer[] = [];
      stream.on("data", (chunk: Buffer) => chunks.push(chunk));
      stream.once("end", () => {
        const reason = stream.sizeExceeded ? "too large" : refusal;
        if (reason !== undefined) {
          callback(new Error(reason));
          return;
        }
        keep(Buffer.concat(chunks), envelope);
        callback();
      });
    },
  });
  const web = webServer(() => caught);
  await new Promise<void>((resolve, reject) => {
    smtp.once("error", reject);
    smtp.listen(smtpPort, HOST, resolve);
  });
  await new Promise<void>((resolve, reject) => {
    web.once("error", reject);
    web.listen(webPort, HOST, resolve);
  });
  return {
    smtpPort: (smtp.server.address() as AddressInfo).port,
    webPort: (web.address() as AddressInfo).port,
    messages: () => caught,
    refuse: (words) => {
      refusal = words;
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
