import { once } from "node:events";
import { readFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { extname, join } from "node:path";

const TYPES: Readonly<Record<string, string>> = {
  ".html": "text/html",
  ".js": "text/javascript",
  ".css": "text/css",
  ".png": "image/png",
  ".ttf": "font/ttf",
};

/** Serves the web build on this machine. Every path that is no file gets the app's page. */
export async function servePhone(
  folder: string,
  port = 0,
): Promise<{ url: string; close: () => void }> {
  const server = createServer((req, res) => {
    // `URL` resolves "..", and nothing is decoded afterwards, so the path can't leave the folder.
    const { pathname } = new URL(req.url ?? "/", "http://localhost");
    const file = extname(pathname) in TYPES ? pathname : "index.html";
    readFile(join(folder, file)).then(
      (bytes) => res.writeHead(200, { "content-type": TYPES[extname(file)] }).end(bytes),
      () => res.writeHead(404).end(),
    );
  });
  await once(server.listen(port, "127.0.0.1"), "listening");
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close: () => void server.close(),
  };
}
