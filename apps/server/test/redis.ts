/** A Redis server for one test file. It starts in milliseconds and writes nothing to disk. */
import { type ChildProcess, spawn } from "node:child_process";
import { randomInt } from "node:crypto";
import { createSocket } from "node:dgram";
import { once } from "node:events";
import { createServer } from "node:net";
import { tiedToParent } from "./tiedToParent.ts";

export interface TestRedis {
  url: string;
  port: number;
  stop(): Promise<void>;
}

/** Below the ephemeral range of Linux and macOS, so no outgoing socket takes one of these ports. */
const TEST_PORTS = { from: 11_000, below: 32_000 };

/**
 * A port for a server that starts later. The same UDP port stays bound until this process ends, which keeps
 * other test processes from choosing it meanwhile.
 */
export async function freePort(): Promise<number> {
  const port = randomInt(TEST_PORTS.from, TEST_PORTS.below);
  const [claim, probe] = [createSocket("udp4").unref(), createServer()];
  try {
    await once(claim.bind(port, "127.0.0.1"), "listening");
    await once(probe.listen(port), "listening");
    await once(probe.close(), "close");
    return port;
  } catch (error) {
    claim.close();
    if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE") throw error;
    return freePort();
  }
}

/** The code with which Redis exits if it can't listen on its port. */
const PORT_TAKEN = 1;

/** Resolves true once Redis accepts connections, or false if it exits first because its port was taken. */
function waitUntilReady(server: ChildProcess): Promise<boolean> {
  return new Promise((resolve, reject) => {
    server.once("error", reject);
    server.once("exit", (code) => {
      if (code === PORT_TAKEN) resolve(false);
      else reject(new Error(`redis-server ended (${code}) before it was ready`));
    });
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
  const [command = "", ...args] = tiedToParent(["redis-server", ...options], "KILL");
  const server = spawn(command, args, { stdio: ["ignore", "pipe", "ignore"] });
  if (!(await waitUntilReady(server))) {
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
