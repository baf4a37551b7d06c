/** The way to a server on this machine, with the faults that any network has. */
import { type AddressInfo, connect, createServer, type Socket } from "node:net";
import { setTimeout as delay } from "node:timers/promises";

export interface Line {
  port: number;
  /** Where new connections lead from now on. */
  leadTo(port: number): void;
  /** Hangs up every connection, and every new one at once. */
  cut(): void;
  /** Whatever is said takes so much longer. */
  slow(ms: number): void;
  /** Whatever is said gets lost, on connections that stay open. */
  silence(): void;
  /** As good as new. Connections on which something got lost are hung up. */
  mend(): void;
  stop(): void;
}

type State = "good" | "cut" | "silent";

/** Without a port it leads nowhere yet. */
export async function startLine(port = 0): Promise<Line> {
  const sockets = new Set<Socket>();
  let target = port;
  let state: State = "good";
  let delayMs = 0;

  const pass = (from: Socket, to: Socket): void => {
    let lastSaid = Promise.resolve();
    const sayAfter = async (earlier: Promise<void>, what: () => unknown): Promise<void> => {
      const dueAt = Date.now() + delayMs;
      await earlier;
      const waitMs = dueAt - Date.now();
      if (waitMs > 0) await delay(waitMs);
      if (state !== "silent") what();
    };
    const say = (what: () => unknown): void => {
      lastSaid = sayAfter(lastSaid, what);
    };
    sockets.add(from);
    from.on("error", () => {});
    from.on("data", (data) => say(() => to.write(data)));
    from.on("close", () => {
      sockets.delete(from);
      say(() => to.end());
    });
  };
  const hangUp = (): void => sockets.forEach((socket) => socket.destroy());

  const server = createServer((caller) => {
    if (state === "cut" || target === 0) {
      caller.destroy();
      return;
    }
    const called = connect(target, "127.0.0.1");
    pass(caller, called);
    pass(called, caller);
  });
  await new Promise<void>((resolve) => {
    server.listen(0, "127.0.0.1", resolve);
  });
  return {
    port: (server.address() as AddressInfo).port,
    leadTo: (next) => void (target = next),
    cut() {
      state = "cut";
      hangUp();
    },
    slow: (ms) => void (delayMs = ms),
    silence: () => void (state = "silent"),
    mend() {
      if (state === "silent") hangUp();
      state = "good";
      delayMs = 0;
    },
    stop() {
      hangUp();
      server.close();
    },
  };
}
