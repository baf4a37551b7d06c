/**
 * A single HTTP POST: no retries, redirects or connection reuse. Connecting and writing are separate steps,
 * so it is always known whether a failure happened before anything was sent.
 */
import { once } from "node:events";
import type { ClientRequest, IncomingMessage } from "node:http";
import { connect, isIP, type Socket } from "node:net";
import { connect as connectSecurely } from "node:tls";
import { http } from "../../../platform/laterPackages.ts";
import { messageOf } from "../../../platform/log.ts";

/** Longer responses are truncated; the important fields come first. */
const MOST_BYTES = 1024 * 1024;

export interface Post {
  url: string;
  headers: Readonly<Record<string, string>>;
  body: string;
  /** Covers the whole request, from DNS lookup to the end of the response. */
  timeoutMs: number;
  /**
   * Called after connecting, before writing. If a failure happens before or in this call, nothing was sent;
   * after it, the server may have the message.
   */
  lastLook?: () => Promise<void>;
}

export interface Reply {
  status: number;
  text: string;
  /** False if the connection broke during the response. */
  isComplete: boolean;
}

function openSocket({ protocol, hostname, port }: URL): { socket: Socket; opened: string } {
  const host = hostname.replace(/^\[|\]$/gu, "");
  if (protocol !== "https:") {
    return { socket: connect({ host, port: Number(port || 80) }), opened: "connect" };
  }
  const servername = isIP(host) ? undefined : host;
  const socket = connectSecurely({ host, port: Number(port || 443), servername });
  return { socket, opened: "secureConnect" };
}

async function connectTo(url: URL, deadline: AbortSignal): Promise<Socket> {
  const { socket, opened } = openSocket(url);
  socket.on("error", () => {});
  try {
    await once(socket, opened, { signal: deadline });
    return socket;
  } catch (error) {
    socket.destroy();
    // For a host with several addresses, the error has a code but no message.
    const { code = "" } = error as { code?: string };
    const reason = deadline.aborted ? "no connection in time" : messageOf(error) || code;
    throw new Error(`${url.host}: ${reason}`, { cause: error });
  }
}

async function read(answer: IncomingMessage): Promise<Reply> {
  const chunks: Buffer[] = [];
  let size = 0;
  let isComplete = true;
  try {
    for await (const chunk of answer as AsyncIterable<Buffer>) {
      chunks.push(chunk);
      size += chunk.length;
      if (size > MOST_BYTES) break;
    }
  } catch {
    isComplete = false;
  }
  return { status: answer.statusCode ?? 0, text: Buffer.concat(chunks).toString(), isComplete };
}

function replyTo(sending: ClientRequest, deadline: AbortSignal): Promise<Reply> {
  return new Promise((resolve, reject) => {
    sending.on("error", (error) => {
      reject(new Error(deadline.aborted ? "no answer in time" : messageOf(error)));
    });
    sending.once("response", (answer) => void read(answer).then(resolve));
  });
}

/** Error messages contain no secrets. */
export async function postOnce(post: Post): Promise<Reply> {
  const { headers, body, timeoutMs, lastLook } = post;
  const url = new URL(post.url);
  const deadline = AbortSignal.timeout(timeoutMs);
  const socket = await connectTo(url, deadline);
  try {
    const sending = http().request({
      method: "POST",
      path: url.pathname + url.search,
      headers: {
        host: url.host,
        ...headers,
        "content-length": String(Buffer.byteLength(body)),
      },
      createConnection: () => socket,
      signal: deadline,
    });
    const reply = replyTo(sending, deadline);
    // Avoids an unhandled rejection: if `lastLook` throws, `reply` rejects and is never awaited.
    reply.catch(() => {});
    await lastLook?.();
    sending.end(body);
    return await reply;
  } finally {
    socket.destroy();
  }
}
