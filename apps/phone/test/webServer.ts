import { once } from "node:events";
import { readFile } from "node:fs/promises";
import { createServer, type IncomingMessage, request, type ServerResponse } from "node:http";
import { type AddressInfo, connect } from "node:net";
import { extname, join } from "node:path";
import { type Duplex, pipeline } from "node:stream";

const TYPES: Readonly<Record<string, string>> = {
  ".html": "text/html",
  ".js": "text/javascript",
  ".css": "text/css",
  ".ico": "image/x-icon",
  ".png": "image/png",
  ".ttf": "font/ttf",
};

const API_PATH = /^\/(?:v1|socket\.io)\//u;

/** The names of all files but the page contain a digest, so a reload can take them from the browser's cache. */
const headersOf = (file: string) => ({
  "content-type": TYPES[extname(file)],
  ...(file !== "index.html" && { "cache-control": "max-age=31536000, immutable" }),
});

function serveFile(folder: string, req: IncomingMessage, res: ServerResponse): void {
  // `URL` resolves "..", and nothing is decoded afterwards, so the path can't leave the folder.
  const pathname = URL.parse(req.url ?? "/", "http://localhost")?.pathname ?? "/";
  const file = extname(pathname) in TYPES ? pathname : "index.html";
  readFile(join(folder, file)).then(
    (bytes) => res.writeHead(200, headersOf(file)).end(bytes),
    () => res.writeHead(404).end(),
  );
}

/** The line between the app and the mobile API, which a test can break. */
export interface PhoneLine {
  /** The service still gets every request, but the app gets no answer, and the live channel is closed. */
  cut(): void;
  mend(): void;
}

/** The `Host` header is kept: the mobile API builds its download addresses from it. */
function forward(
  { hostname, port }: URL,
  req: IncomingMessage,
  res: ServerResponse,
  isCut: () => boolean,
): void {
  const options = {
    hostname,
    port,
    path: req.url,
    method: req.method,
    headers: req.headers,
    agent: false,
  };
  const upstream = request(options, (answer) => {
    if (isCut()) res.destroy();
    // The line was cut, or the page has gone meanwhile.
    if (res.destroyed) return void answer.destroy();
    pipeline(answer, res.writeHead(answer.statusCode ?? 502, answer.headers), () => {});
  });
  // The page then sees what a phone sees when the service is down: no response.
  upstream.on("error", () => res.destroy());
  req.pipe(upstream);
}

function forwardSocket({ hostname, port }: URL, req: IncomingMessage, socket: Duplex): void {
  const upstream = connect(Number(port), hostname);
  const headers = Object.entries(req.headers).map(
    ([name, value]) => `${name}: ${String(value)}\r\n`,
  );
  upstream.write(`GET ${req.url} HTTP/1.1\r\n${headers.join("")}\r\n`);
  pipeline(socket, upstream, socket, () => {});
}

/** Serves the web build on this machine, and forwards its calls to the mobile API. Any other path gets the app's page. */
export async function servePhone(
  folder: string,
  { port = 0, mobileApiUrl }: { port?: number; mobileApiUrl?: string } = {},
): Promise<{ url: string; line: PhoneLine; close: () => void }> {
  let isCut = false;
  const channels = new Set<Duplex>();
  const apiFor = (req: IncomingMessage) =>
    mobileApiUrl && API_PATH.test(req.url ?? "") ? new URL(mobileApiUrl) : null;
  const server = createServer((req, res) => {
    const api = apiFor(req);
    if (api) forward(api, req, res, () => isCut);
    else serveFile(folder, req, res);
  });
  server.on("upgrade", (req, socket) => {
    const api = apiFor(req);
    if (!api || isCut) return void socket.destroy();
    channels.add(socket);
    socket.on("close", () => channels.delete(socket));
    return forwardSocket(api, req, socket);
  });
  await once(server.listen(port, "127.0.0.1"), "listening");
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    line: {
      cut() {
        isCut = true;
        for (const channel of channels) channel.destroy();
      },
      mend: () => void (isCut = false),
    },
    close: () => void server.close(),
  };
}
