/** The HTTP server with graceful shutdown: running requests finish before the process exits. */
import { readFileSync } from "node:fs";
import type { RequestListener, Server } from "node:http";
import { createServer } from "node:https";
import type { AddressInfo } from "node:net";
import { http } from "../laterPackages.ts";
import { settings } from "../settings.ts";

export interface ListeningServer {
  server: Server;
  port: number;
  /** Stops accepting requests, waits up to `SHUTDOWN_TIMEOUT_MS` for running ones, then closes the rest. */
  stop(): Promise<void>;
}

const OPTIONS = {
  // Some list requests carry the ids of 2,000 employees in their URL.
  maxHeaderSize: 64 * 1024,
  // Longer than a proxy keeps an idle connection. Otherwise it may send a request on one that is being closed.
  keepAliveTimeout: 65_000,
};
const IDLE_CHECK_MS = 50;

function newServer(handler: RequestListener): Server {
  const { SSL_KEY_PATH: key, SSL_CERT_PATH: cert } = settings();
  return key && cert
    ? createServer({ ...OPTIONS, key: readFileSync(key), cert: readFileSync(cert) }, handler)
    : http().createServer(OPTIONS, handler);
}

async function drain(server: Server, limitMs: number): Promise<void> {
  const cutOff = setTimeout(() => server.closeAllConnections(), limitMs);
  const idleCheck = setInterval(() => server.closeIdleConnections(), IDLE_CHECK_MS);
  await new Promise<void>((resolve) => {
    server.close(() => resolve());
  });
  clearInterval(idleCheck);
  clearTimeout(cutOff);
}

/** TLS when both certificate files are set, plain HTTP behind a proxy otherwise. */
export async function listen(
  handler: RequestListener,
  port: number,
  host?: string,
): Promise<ListeningServer> {
  const server = newServer(handler);
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, host, resolve);
  });
  return {
    server,
    port: (server.address() as AddressInfo).port,
    stop: () => drain(server, settings().SHUTDOWN_TIMEOUT_MS),
  };
}
