/** A Redis of its own for a test file: a few milliseconds to start, nothing written to disk. */
import { type ChildProcess, spawn } from "node:child_process";
import { createServer } from "node:net";
import type { AddressInfo } from "node:net";

export interface TestRedis {
  url: string;
  port: number;
  stop(): Promise<void>;
}

export async function freePort(): Promise<number> {
  const probe = createServer();
  await new Promise<void>((resolve) => {
    probe.listen(0, "127.0.0.1", resolve);
  });
  const { port } = probe.address() as AddressInfo;
  await new Promise((resolve) => {
    probe.close(resolve);
  });
  return port;
}

/** Resolves true once the server takes connections, false when it ended first (its port was taken). */
function untilReady(server: ChildProcess): Promise<boolean> {
  return new Promise((resolve, reject) => {
    server.once("error", reject);
    server.once("exit", () => resolve(false));
    server.stdout?.on("data", (output: Buffer) => {
      if (output.includes("Ready to accept connections")) resolve(true);
    });
  });
}

export async function startTestRedis(wantedPort?: number): Promise<TestRedis> {
  const port = wantedPort ?? (await freePort());
  const options = [
    "--port",
    String(port),
    "--bind",
    "127.0.0.1",
    "--save",
    "",
    "--appendonly",
    "no",
  ];
  const server = spawn("redis-server", options, { stdio: ["ignore", "pipe", "ignore"] });
  if (!(await untilReady(server))) {
    if (wantedPort !== undefined) throw new Error(`no Redis on port ${port}`);
    return startTestRedis();
  }
  const stop = async (): Promise<void> => {
    if (server.exitCode !== null || server.signalCode !== null) return;
    const ended = new Promise((resolve) => {
      server.once("exit", resolve);
    });
    server.kill("SIGKILL");
    await ended;
  };
  process.once("exit", () => server.kill("SIGKILL"));
  return { url: `redis://127.0.0.1:${port}`, port, stop };
}
