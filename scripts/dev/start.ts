/** `./dev start`: every process of the system on this machine, until Ctrl-C. */
import { type ChildProcess, spawn } from "node:child_process";
import { mkdirSync } from "node:fs";
import { connect } from "node:net";
import { DATA, ENVIRONMENT, ourProgram, PORTS, type Service, SERVICES } from "./services.ts";

function answers(port: number): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect({ port, host: "127.0.0.1", timeout: 500 });
    const settle = (open: boolean): void => {
      socket.destroy();
      resolve(open);
    };
    socket.once("connect", () => settle(true));
    socket.once("error", () => settle(false));
    socket.once("timeout", () => settle(false));
  });
}

function showLines(name: string, stream: NodeJS.ReadableStream | null): void {
  let rest = "";
  stream?.on("data", (chunk: Buffer) => {
    const lines = (rest + chunk.toString()).split("\n");
    rest = lines.pop() ?? "";
    for (const line of lines) if (line) console.log(`${name.padEnd(8)} | ${line}`);
  });
}

/**
 * The kernel ends the child when this process dies, however it dies. In a group of its own it doesn't get
 * the terminal's Ctrl-C, so that the processes can be ended in order.
 */
function spawnTied(service: Service): ChildProcess {
  const child = spawn("setpriv", ["--pdeathsig", "TERM", ...service.command], {
    detached: true,
    env: { ...process.env, ...ENVIRONMENT },
    stdio: ["ignore", "pipe", "pipe"],
  });
  showLines(service.name, child.stdout);
  showLines(service.name, child.stderr);
  return child;
}

const running = new Map<string, ChildProcess>();

function hasEnded(child: ChildProcess): boolean {
  return child.exitCode !== null || child.signalCode !== null;
}

/** Ends the processes one after another, last started first: each still has what it leans on. */
async function stopAll(exitCode: number): Promise<never> {
  for (const child of [...running.values()].toReversed()) {
    child.removeAllListeners("exit");
    if (hasEnded(child)) continue;
    const ended = new Promise((resolve) => {
      child.once("exit", resolve);
    });
    child.kill("SIGTERM");
    // eslint-disable-next-line no-await-in-loop
    await ended;
  }
  process.exit(exitCode);
}

function giveUp(line: string): Promise<never> {
  console.error(`[dev] ${line}`);
  return stopAll(1);
}

async function untilItAnswers(port: number): Promise<void> {
  while (!(await answers(port))) {
    // eslint-disable-next-line no-await-in-loop
    await new Promise((resolve) => {
      setTimeout(resolve, 50);
    });
  }
}

/** Resolves once the process says the words. */
function hasSaid(child: ChildProcess, words: string): Promise<void> {
  return new Promise((resolve) => {
    child.stdout?.on("data", (chunk: Buffer) => {
      if (chunk.includes(words)) resolve();
    });
  });
}

async function startService(service: Service): Promise<void> {
  const { name, port, ready } = service;
  if (port !== undefined && (await answers(port))) {
    await giveUp(`port ${port} is taken, and ${name} needs it.`);
  }
  const child = spawnTied(service);
  running.set(name, child);
  child.once("exit", (code, signal) => {
    void giveUp(`${name} ended by itself (${signal ?? `exit code ${code}`}).`);
  });
  if (ready !== undefined) await hasSaid(child, ready);
  if (port !== undefined) await untilItAnswers(port);
}

/** Writes what a fresh database must hold; doing it again changes nothing. */
async function seedDatabase(): Promise<void> {
  const child = spawnTied({
    name: "seed",
    command: ourProgram("apps/server/src/processes/seed.ts"),
  });
  const exitCode = await new Promise((resolve) => {
    child.once("exit", resolve);
  });
  if (exitCode !== 0) await giveUp("the database could not be prepared.");
}

export async function startEverything(): Promise<void> {
  mkdirSync(DATA, { recursive: true });
  process.once("SIGINT", () => void stopAll(0));
  process.once("SIGTERM", () => void stopAll(0));
  for (const service of SERVICES) {
    // Each needs the ones before it.
    // eslint-disable-next-line no-await-in-loop
    await startService(service);
    // eslint-disable-next-line no-await-in-loop
    if (service.name === "database") await seedDatabase();
  }
  console.log(`[dev] mails are at http://127.0.0.1:${PORTS.mail}`);
  console.log(`[dev] ready: http://127.0.0.1:${PORTS.api} (Ctrl-C stops everything)`);
}
