/**
 * One HTTP POST that is never repeated: no retries, no redirects, no connection that was used before. The connection is
 * made first and the request written to it afterwards, so that there is no doubt on which side of that a failure lies.
 */
import { once } from "node:events";
import { type ClientRequest, type IncomingMessage, request } from "node:http";
import { connect, isIP, type Socket } from "node:net";
import { connect as connectSecurely } from "node:tls";
import { messageOf } from "../../../platform/log.ts";

/** HMRC's answers begin with what matters; of a longer one the rest is left. */
const MOST_BYTES = 1024 * 1024;

export interface Post {
  url: string;
  headers: Readonly<Record<string, string>>;
  body: string;
  /** For everything together, from looking up the address to the end of the answer. */
  timeoutMs: number;
  /**
   * Called with the connection open and nothing written to it. After a failure without this call, or in it, nothing has
   * left this machine; after any later one the other side may have the message.
   */
  lastLook?: () => Promise<void>;
}

export interface Reply {
  status: number;
  text: string;
  /** Otherwise the connection broke in the middle of it. */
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
    // A host with several addresses fails without a message of its own.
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

/** The messages of its errors hold no secret. */
export async function postOnce(post: Post): Promise<Reply> {
  const { headers, body, timeoutMs, lastLook } = post;
  const url = new URL(post.url);
  const deadline = AbortSignal.timeout(timeoutMs);
  const socket = await connectTo(url, deadline);
  try {
    const sending = request({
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
    // It fails too when the last look does, and then nobody waits for it.
    reply.catch(() => {});
    await lastLook?.();
    sending.end(body);
    return await reply;
  } finally {
    socket.destroy();
  }
}
