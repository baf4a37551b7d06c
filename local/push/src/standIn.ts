/** A local replacement for APNs (clear-text HTTP/2) and FCM, with a page that lists what has arrived. */
import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import {
  createServer as createHttp2Server,
  type Http2ServerRequest,
  type Http2ServerResponse,
} from "node:http2";
import type { AddressInfo, Server, Socket } from "node:net";
import { text } from "node:stream/consumers";
import { APPLE, keyFilesIn, openCredentials } from "./credentials.ts";
import { pageOf } from "./page.ts";
import { Providers, type Received, type Reply } from "./providers.ts";

export interface PushOptions {
  /** Holds the made-up keys. */
  dir: string;
  /** For FCM and the page. Each port defaults to a free one. */
  port?: number;
  apnsPort?: number;
}

/**
 * The three collections are the very objects that `Providers` works with: adding a device token to
 * `unavailable` changes the answer to the next push.
 */
export interface PushStandIn extends Pick<Providers, "pushes" | "unavailable" | "accessTokens"> {
  url: string;
  settings: Record<string, string>;
  stop(): Promise<void>;
}

/** The environment that sends a worker's pushes to the stand-in. */
export function pushSettings({
  dir,
  port,
  apnsPort,
}: Required<PushOptions>): Record<string, string> {
  // The same function tells `openCredentials` where to write, so the worker signs with the keys
  // that `Providers` verifies.
  const files = keyFilesIn(dir);
  return {
    APNS_HOST: `127.0.0.1:${apnsPort}`,
    APNS_SCHEME: "http",
    APNS_KEY_ID: APPLE.keyId,
    APNS_TEAM_ID: APPLE.teamId,
    APNS_KEY_PATH: files.apns,
    FCM_SA_PATH: files.fcm,
    FCM_TOKEN_URI: `http://127.0.0.1:${port}/token`,
    FCM_ENDPOINT: `http://127.0.0.1:${port}/v1/projects/quorvex/messages:send`,
  };
}

/**
 * Reads the whole body before asking for a reply. If reading or `replyTo` fails, for instance on
 * malformed JSON, the answer is 400; a reply without a body is sent as {}.
 */
async function respond(
  req: IncomingMessage | Http2ServerRequest,
  res: ServerResponse | Http2ServerResponse,
  replyTo: (request: Received) => Promise<Reply> | Reply,
): Promise<void> {
  const [status, body] = await text(req)
    .then((sent) => replyTo({ url: req.url ?? "", headers: req.headers, body: sent }))
    .catch((): Reply => [400]);
  res.statusCode = status;
  res.setHeader("content-type", "application/json");
  res.end(JSON.stringify(body ?? {}));
}

/**
 * Takes the general `Server` type so that it serves HTTP/1 and HTTP/2 alike. That type has no
 * method to end open connections, which is why the sockets are tracked here.
 */
async function listen(
  server: Server,
  port = 0,
): Promise<{ port: number; stop(): Promise<unknown> }> {
  const sockets = new Set<Socket>();
  // Attached before the server listens, so that no connection is missed. Each socket removes
  // itself on closing, which keeps the set to those still open.
  server.on("connection", (socket) =>
    sockets.add(socket.once("close", () => sockets.delete(socket))),
  );
  await once(server.listen(port, "127.0.0.1"), "listening");
  return {
    port: (server.address() as AddressInfo).port,
    stop() {
      // A worker may keep its HTTP/2 session open for long, and the server reports "close" only
      // when its connections have ended.
      for (const socket of sockets) socket.destroy();
      const closed = once(server, "close");
      // Newer releases of Node.js return nothing here.
      server.close();
      return closed;
    },
  };
}

/**
 * The keys must exist before `Providers` is built, and both servers must be listening before the
 * settings can name their ports.
 */
export async function startPushStandIn({ dir, port, apnsPort }: PushOptions): Promise<PushStandIn> {
  const providers = new Providers(openCredentials(dir));
  // This server speaks HTTP/2 without TLS, so there is no negotiation and the client must start
  // with HTTP/2 at once. `APNS_SCHEME` tells the worker to use plain "http".
  const apns = await listen(
    createHttp2Server((req, res) => void respond(req, res, (request) => providers.apns(request))),
    apnsPort,
  );
  // A GET shows the page whatever its path. Of the other requests, "/token" goes to the grant and
  // the rest count as FCM pushes; the project in the path isn't compared.
  const web = await listen(
    createServer((req, res) => {
      if (req.method === "GET")
        res.writeHead(200, { "content-type": "text/html" }).end(pageOf(providers.pushes));
      else
        void respond(req, res, (request) =>
          request.url === "/token" ? providers.grant(request) : providers.fcm(request),
        );
    }),
    port,
  );
  const { pushes, unavailable, accessTokens } = providers;
  return {
    url: `http://127.0.0.1:${web.port}`,
    settings: pushSettings({ dir, port: web.port, apnsPort: apns.port }),
    pushes,
    unavailable,
    accessTokens,
    async stop() {
      await Promise.all([apns.stop(), web.stop()]);
    },
  };
}
