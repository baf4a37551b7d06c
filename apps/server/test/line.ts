/** A TCP proxy that can inject network faults. */
import { type AddressInfo, connect, createServer, type Socket } from "node:net";
import { setTimeout as delay } from "node:timers/promises";

export interface Line {
  port: number;
  /** Sets the target port for new connections. */
  leadTo(port: number): void;
  /** Closes every open connection, and each new one immediately. */
  cut(): void;
  /** Delays all data by `ms`, in both directions. */
  slow(ms: number): void;
  /** Drops all data, but keeps the connections open. */
  silence(): void;
  /** Drops what a client sends, from the first chunk for which `isLost` is true. The connection stays open. */
  lose(isLost: (data: Buffer) => boolean): void;
  /** Ends every fault. After `silence` or `lose` it closes the open connections, because they have lost data. */
  mend(): void;
  stop(): void;
}

type State = "good" | "cut" | "silent";

/** Without a target `port`, connections are closed until `leadTo` sets one. */
export async function startLine(port = 0, host = "127.0.0.1"): Promise<Line> {
  const sockets = new Set<Socket>();
  let target = port;
  let state: State = "good";
  let delayMs = 0;
  let isLost: ((data: Buffer) => boolean) | undefined;

  const relay = (from: Socket, to: Socket, isFromClient: boolean): void => {
    let hasGap = false;
    let lastForwarded = Promise.resolve();
    const forwardAfter = async (earlier: Promise<void>, send: () => unknown): Promise<void> => {
      const dueAt = Date.now() + delayMs;
      await earlier;
      const waitMs = dueAt - Date.now();
      if (waitMs > 0) await delay(waitMs);
      if (state !== "silent") send();
    };
    const forward = (send: () => unknown): void => {
      lastForwarded = forwardAfter(lastForwarded, send);
    };
    sockets.add(from);
    from.on("error", () => {});
    from.on("data", (data: Buffer) => {
      hasGap ||= isFromClient && isLost?.(data) === true;
      if (!hasGap) forward(() => to.write(data));
    });
    from.on("close", () => {
      sockets.delete(from);
      forward(() => to.end());
    });
  };
  const closeAll = (): void => sockets.forEach((socket) => socket.destroy());

  const server = createServer((client) => {
    if (state === "cut" || target === 0) {
      client.destroy();
      return;
    }
    const upstream = connect(target, host);
    relay(client, upstream, true);
    relay(upstream, client, false);
  });
  await new Promise<void>((resolve) => {
    server.listen(0, "127.0.0.1", resolve);
  });
  return {
    port: (server.address() as AddressInfo).port,
    leadTo: (next) => void (target = next),
    cut() {
      state = "cut";
      closeAll();
    },
    slow: (ms) => void (delayMs = ms),
    silence: () => void (state = "silent"),
    lose: (test) => void (isLost = test),
    mend() {
      if (state === "silent" || isLost) closeAll();
      isLost = undefined;
      state = "good";
      delayMs = 0;
    },
    stop() {
      closeAll();
      server.close();
    },
  };
}

/** The address of the same database through a proxy on this machine. */
export function uriThroughProxy(databaseUri: string, proxyPort: number): string {
  const uri = new URL(databaseUri);
  uri.hostname = "127.0.0.1";
  uri.port = String(proxyPort);
  return uri.href;
}

/** A line to the server of this database. The result's `uri` is the database's address through the line. */
export async function startDatabaseLine(databaseUri: string): Promise<Line & { uri: string }> {
  const { hostname, port } = new URL(databaseUri);
  const line = await startLine(Number(port), hostname);
  return { ...line, uri: uriThroughProxy(databaseUri, line.port) };
}
