import { createServer, type Socket } from "node:net";
import { Accounts } from "./access/accounts.ts";
import { Identity } from "./access/identity.ts";
import { clearInterval, now, setInterval } from "./clock.ts";
import type { Server } from "./commands/command.ts";
import { Cursors } from "./commands/cursors.ts";
import { FailPoint } from "./commands/failPoint.ts";
import { Profiler } from "./commands/profiler.ts";
import { Catalog } from "./storage/catalog.ts";
import { removeExpired } from "./storage/expiry.ts";
import { Connection } from "./wire/connection.ts";
import { Outbox } from "./wire/outbox.ts";
import { Turns } from "./wire/turns.ts";

export interface Options {
  /** If missing or 0, a free port is chosen. */
  port?: number;
  /** The address to listen on: this machine only, unless `auth` is on. */
  host?: string;
  /** The data folder. Without one, data is kept in memory only. */
  dir?: string;
  /** Whether authentication is required. If not, roles are enforced only for clients that authenticate. */
  auth?: boolean;
  /** Reverses the results of unsorted queries, to expose code that relies on an unspecified order. */
  reversed?: boolean;
  /** How often expired documents are removed. */
  ttlMs?: number;
  /** Called for every command refused as unauthorized, even if the client ignores the error. */
  onUnauthorized?: (message: string) => void;
}

export interface RunningServer {
  port: number;
  uri: string;
  close(): Promise<void>;
}

const EXPIRY_INTERVAL_MS = 60_000;

/** Starts a document database that speaks MongoDB's wire protocol. */
export async function start({
  port = 0,
  host = "127.0.0.1",
  dir,
  auth = false,
  reversed = false,
  ttlMs = EXPIRY_INTERVAL_MS,
  onUnauthorized,
}: Options = {}): Promise<RunningServer> {
  if (!auth && !isLocal(host)) {
    throw new Error(`to listen on ${host}, where others can connect, the server needs "auth"`);
  }
  const catalog = await Catalog.open(dir, reversed);
  const server: Server = {
    catalog,
    accounts: new Accounts(catalog),
    cursors: new Cursors(),
    failPoint: new FailPoint(),
    profiler: new Profiler(),
    onUnauthorized,
  };
  const turns = new Turns();
  const outbox = new Outbox(() => catalog.commit());
  const connections = new Set<Connection>();
  const listener = createServer((socket: Socket) => {
    const rules = { mustSignIn: auth, isLocal: isLocal(socket.remoteAddress ?? "") };
    const identity = new Identity(server.accounts, rules);
    const connection = new Connection(socket, server, identity, { turns, outbox });
    connections.add(connection);
    socket.on("close", () => connections.delete(connection));
  });

  try {
    await new Promise<void>((resolve, reject) => {
      listener.once("error", reject);
      listener.listen(port, host, resolve);
    });
  } catch (error) {
    catalog.close();
    throw error;
  }

  const housekeeping = setInterval(() => {
    removeExpired(catalog, now());
    server.cursors.closeIdle();
  }, ttlMs);
  housekeeping.unref();

  const address = listener.address();
  const actualPort = typeof address === "object" && address ? address.port : port;
  const end = async () => {
    clearInterval(housekeeping);
    outbox.empty();
    for (const connection of connections) connection.close();
    await new Promise((resolve) => {
      listener.close(resolve);
    });
    catalog.close();
  };
  let ending: Promise<void> | undefined;
  return {
    port: actualPort,
    uri: `mongodb://${host.includes(":") ? `[${host}]` : host}:${actualPort}/`,
    close: async () => (ending ??= end()),
  };
}

function isLocal(address: string): boolean {
  return address === "localhost" || address === "::1" || /^(?:::ffff:)?127\./.test(address);
}
