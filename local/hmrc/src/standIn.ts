/**
 * A local stand-in for HMRC's Real Time Information service: token, submit, poll and delete. It keeps
 * submissions in memory, and its next responses can be scripted.
 */
import { randomBytes } from "node:crypto";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as delay } from "node:timers/promises";
import { Engine, type Said } from "./engine.ts";
import { answerXml, type HmrcError, type Message, readMessage } from "./govTalk.ts";
import { type Instruction, Instructions } from "./instructions.ts";
import { page } from "./page.ts";
import { type Submission, Submissions } from "./submissions.ts";

export type { HmrcError, Instruction, Submission };

export interface Options {
  /** 0 picks a free port. */
  port?: number;
  clientId?: string;
  clientSecret?: string;
  senderId?: string;
  password?: string;
  /** The poll interval returned to senders, in seconds. */
  pollInterval?: number;
  /** The date for the business rules, "YYYY-MM-DD". Defaults to today in London. */
  today?: string | (() => string);
}

export interface HmrcStandIn {
  port: number;
  url: string;
  /** Oldest first. */
  received(): readonly Submission[];
  next(...instructions: Instruction[]): void;
  /** Clears the pending instructions. */
  calmDown(): void;
  /** Clears the received submissions as well. */
  clear(): void;
  stop(): Promise<void>;
}

const HOST = "127.0.0.1";
const TOKEN_SECONDS = 14_400;
const LARGEST_BYTES = 64 * 1024 * 1024;

/**
 * The en-CA locale writes dates as "2025-07-01", the form that `Options.today` needs. The zone
 * matters in summer: at 23:30 UTC on 30 June it is already 1 July in London.
 */
function londonToday(): string {
  return new Intl.DateTimeFormat("en-CA", { timeZone: "Europe/London" }).format(new Date());
}

async function bodyOf(req: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of req as AsyncIterable<Buffer>) {
    size += chunk.length;
    // Counted in bytes before the chunk is kept, so memory use stays bounded. A body of exactly 64
    // MiB still passes. The throw rejects the handler's promise, which the server turns into a
    // 400.
    if (size > LARGEST_BYTES) throw new Error("too large");
    chunks.push(chunk);
  }
  // Decodes only after joining, because a multi-byte character may be split between two chunks.
  return Buffer.concat(chunks).toString();
}

function sendJson(res: ServerResponse, status: number, value: unknown): void {
  res.writeHead(status, { "content-type": "application/json" }).end(JSON.stringify(value));
}

/** Applies the scripted delay and failure. Returns true if the request was failed. */
async function failed(res: ServerResponse, told: Instruction): Promise<boolean> {
  const { delayMs, drop, status } = told;
  if (delayMs) await delay(delayMs);
  // `drop` wins over `status`: when both are set, the socket closes and no status is written.
  if (drop) res.destroy();
  else if (status) res.writeHead(status).end();
  return Boolean(drop ?? status);
}

export async function startHmrcStandIn(options: Options = {}): Promise<HmrcStandIn> {
  const { clientId = "stand-in", clientSecret = "stand-in", pollInterval = 10 } = options;
  const { senderId = "STANDIN", password = "stand-in" } = options;
  // Nothing removes a token, not even `clear()`, so a sender can keep its token while a test
  // resets the submissions.
  const tokens = new Set<string>();
  const instructions = new Instructions();
  const { today = londonToday } = options;
  const submissions = new Submissions(typeof today === "string" ? () => today : today);
  const engine = new Engine(submissions, { senderId, password });
  // Filled in once the server listens, since a free port is unknown until then. `send` reads it
  // for each response, so it must stay a variable of this closure.
  let url = "";

  async function answerToken(req: IncomingMessage, res: ServerResponse): Promise<void> {
    const form = new URLSearchParams(await bodyOf(req));
    // Comes before the credential check, so a scripted failure also hits a request with a wrong
    // secret.
    if (await failed(res, instructions.take("token"))) return;
    if (form.get("client_id") !== clientId || form.get("client_secret") !== clientSecret) {
      return sendJson(res, 401, { error: "invalid_client" });
    }
    const token = randomBytes(16).toString("hex");
    tokens.add(token);
    sendJson(res, 200, { access_token: token, token_type: "bearer", expires_in: TOKEN_SECONDS });
  }

  function mayEnter(req: IncomingMessage): boolean {
    // A missing or malformed header gives "", which is never in the set because each token has 32
    // hex characters.
    return tokens.has(/^Bearer (\w+)$/u.exec(req.headers.authorization ?? "")?.[1] ?? "");
  }

  function send(res: ServerResponse, { messageClass, action }: Message, said: Said): void {
    // `said` is spread last, so its fields replace earlier ones of the same name.
    const xml = answerXml({ endPoint: `${url}/poll`, pollInterval, messageClass, action, ...said });
    res.writeHead(200, { "content-type": "application/xml" }).end(xml);
  }

  async function answerSubmission(req: IncomingMessage, res: ServerResponse): Promise<void> {
    // Taken before the body is read, so that `drop: "before"` can cut the connection while nothing
    // has reached the engine.
    const told = instructions.take("submit");
    if (told.drop === "before") return void res.destroy();
    const xml = await bodyOf(req);
    if (!mayEnter(req)) return sendJson(res, 401, { code: "INVALID_CREDENTIALS" });
    const message = readMessage(xml);
    // The engine handles the message before the scripted failure is applied. A sender can
    // therefore lose the answer to a submission that was already processed, and has to cope with
    // that when it retries.
    const said = engine.knows(message) ? engine.submit(xml, told) : engine.refusal();
    if (!(await failed(res, told))) send(res, message, said);
  }

  async function answerControl(req: IncomingMessage, res: ServerResponse): Promise<void> {
    // The body has to be read first: its action decides whether a "delete" or a "poll" instruction
    // applies.
    const message = readMessage(await bodyOf(req));
    const isDeletion = message.action === "delete";
    const told = instructions.take(isDeletion ? "delete" : "poll");
    if (await failed(res, told)) return;
    if (!mayEnter(req)) return sendJson(res, 401, { code: "INVALID_CREDENTIALS" });
    // The correlation ID identifies the submission, whose credentials apply.
    send(res, message, isDeletion ? engine.delete(message) : await engine.poll(message, told));
  }

  async function answer(req: IncomingMessage, res: ServerResponse): Promise<unknown> {
    // Compares the whole URL, query string included, so "GET /received?x=1" gets a 404.
    switch (`${req.method} ${req.url}`) {
      case "POST /oauth/token":
        return answerToken(req, res);
      case "POST /submission":
        return answerSubmission(req, res);
      case "POST /poll":
        return answerControl(req, res);
      case "POST /next":
        instructions.add(JSON.parse(await bodyOf(req)) as Instruction);
        return sendJson(res, 200, { ok: true });
      case "GET /received":
        return sendJson(res, 200, submissions.all());
      case "GET /":
        res.setHeader("content-type", "text/html; charset=utf-8");
        return res.end(page(submissions.all()));
      default:
        return res.writeHead(404).end();
    }
  }

  const server = createServer((req, res) => {
    // Errors from every route end here, such as invalid JSON for `/next` or a body that is too
    // large. Once headers are out the status can't change, so the connection is cut instead.
    answer(req, res).catch((error: unknown) => {
      if (res.headersSent) res.destroy();
      else sendJson(res, 400, { error: String(error) });
    });
  });
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(options.port ?? 0, HOST, resolve);
  });
  const { port } = server.address() as AddressInfo;
  url = `http://${HOST}:${port}`;
  return {
    port,
    url,
    received: () => submissions.all(),
    next: (...told) => told.forEach((instruction) => instructions.add(instruction)),
    calmDown: () => instructions.clear(),
    clear: () => {
      instructions.clear();
      submissions.clear();
    },
    stop: async () => {
      await new Promise((resolve) => {
        server.close(resolve);
        // `close` alone would wait for connections that are still open. Ending them after it has
        // stopped new ones lets its callback run promptly.
        server.closeAllConnections();
      });
    },
  };
}
