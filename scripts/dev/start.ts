/** `./dev start`: every process of the system on this machine, until Ctrl-C. */
import { type ChildProcess, spawn } from "node:child_process";
import { mkdirSync } from "node:fs";
import { connect } from "node:net";
import {
  DATA,
  DEMONSTRATION,
  ENVIRONMENT,
  PORTS,
  PROCESSES,
  SEED,
  type Service,
  STAND_INS,
} from "./services.ts";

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

const running = new Map<string, ChildProcess>();

/**
 * The kernel ends the child when this process dies, however it dies. In a group of its own it doesn't get
 * the terminal's Ctrl-C, so that the processes can be ended in order.
 */
function spawnTied({ name, command }: Service, output: "pipe" | "inherit"): ChildProcess {
  const child = spawn("setpriv", ["--pdeathsig", "TERM", ...command], {
    detached: true,
    env: { ...process.env, ...ENVIRONMENT },
    stdio: ["ignore", output, output],
  });
  running.set(name, child);
  showLines(name, child.stdout);
  showLines(name, child.stderr);
  return child;
}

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
  const child = spawnTied(service, "pipe");
  child.once("exit", (code, signal) => {
    void giveUp(`${name} ended by itself (${signal ?? `exit code ${code}`}).`);
  });
  if (ready !== undefined) await hasSaid(child, ready);
  if (port !== undefined) await untilItAnswers(port);
}

/** Runs a program that ends by itself, and shows what it says as it is; false when it failed. */
async function runOnce(service: Service): Promise<boolean> {
  const child = spawnTied(service, "inherit");
  const exitCode = await new Promise((resolve) => {
    child.once("exit", resolve);
  });
  return exitCode === 0;
}

async function seedDatabase(): Promise<void> {
  if (!(await runOnce(SEED))) await giveUp("the database could not be prepared.");
}

/** The system is there without it too. */
async function makeDemonstration(): Promise<void> {
  console.log("[dev] preparing a demonstration: half a minute on the first start");
  if (!(await runOnce(DEMONSTRATION))) console.error("[dev] the demonstration is not complete.");
}

export async function startEverything(): Promise<void> {
  mkdirSync(DATA, { recursive: true });
  process.once("SIGINT", () => void stopAll(0));
  process.once("SIGTERM", () => void stopAll(0));
  await Promise.all(STAND_INS.map(startService));
  await seedDatabase();
  await Promise.all(PROCESSES.map(startService));
  await makeDemonstration();
  console.log(`[dev] what HMRC got is at http://127.0.0.1:${PORTS.hmrc}`);
  console.log(`[dev] mails are at http://127.0.0.1:${PORTS.mail}`);
  console.log(`[dev] ready: http://127.0.0.1:${PORTS.api} (Ctrl-C stops everything)`);
}
