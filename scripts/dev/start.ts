/** `./dev start`: runs every process of the system on this machine until Ctrl-C. */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { closeSync, mkdirSync, openSync, readFileSync, rmSync } from "node:fs";
import { connect } from "node:net";
import { setTimeout as delay } from "node:timers/promises";
import { tiedToParent } from "@quorvex/server/test/tiedToParent";
import {
  ADMIN_SEED,
  BACKDATE_OWNER,
  DATA,
  DEMONSTRATION,
  ENVIRONMENT,
  MOBILE_USER,
  PLATFORM_CONTENT,
  PORTS,
  PROCESSES,
  SEED,
  type Service,
  STAND_INS,
} from "./services.ts";

const LOGS = `${DATA}/logs`;
const POLL_MS = 50;
const LOG_LINES_ON_FAILURE = 15;

const running: ChildProcess[] = [];
let isStopping = false;

const logFileOf = ({ name }: Service): string => `${LOGS}/${name}.log`;
const logOf = (service: Service): string => readFileSync(logFileOf(service), "utf8");

function isPortOpen(port: number): Promise<boolean> {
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

/** Detached, so that the terminal's Ctrl-C doesn't reach the child and `stopAll` controls the order. */
function spawnService(service: Service): ChildProcess {
  const [program = "", ...args] = tiedToParent(service.command, "TERM");
  const log = openSync(logFileOf(service), "w");
  const child = spawn(program, args, {
    detached: true,
    env: { ...process.env, ...ENVIRONMENT, ...service.env },
    stdio: ["ignore", log, log],
  });
  closeSync(log);
  running.push(child);
  return child;
}

/** Stops the processes in reverse order of their start, so that each still has what it depends on. */
async function stopAll(exitCode: number): Promise<never> {
  isStopping = true;
  for (const child of running.toReversed()) {
    if (child.exitCode !== null || child.signalCode !== null) continue;
    const exited = once(child, "exit");
    child.kill("SIGTERM");
    await exited;
  }
  process.exit(exitCode);
}

function reportFailure(service: Service, what: string): void {
  const tail = logOf(service).trimEnd().split("\n").slice(-LOG_LINES_ON_FAILURE);
  console.error(`\n${service.name} ${what}. The end of ${logFileOf(service)}:\n${tail.join("\n")}`);
}

function isReady(service: Service): Promise<boolean> | boolean {
  return service.port === undefined
    ? logOf(service).includes(service.ready ?? "")
    : isPortOpen(service.port);
}

async function startService(service: Service): Promise<void> {
  spawnService(service).once("exit", (code, signal) => {
    if (isStopping) return;
    reportFailure(service, `stopped unexpectedly (${signal ?? `exit code ${code}`})`);
    void stopAll(1);
  });
  while (!(await isReady(service))) await delay(POLL_MS);
}

/** Runs a program that ends by itself. Returns whether it succeeded. */
async function runToEnd(service: Service): Promise<boolean> {
  const child = spawnService(service);
  await once(child, "exit");
  if (child.exitCode !== 0 && !isStopping) reportFailure(service, "failed");
  return child.exitCode === 0;
}

async function step<Result>(title: string, work: () => Promise<Result>): Promise<Result> {
  const startedAt = performance.now();
  process.stdout.write(`${title} ... `);
  const result = await work();
  console.log(`${((performance.now() - startedAt) / 1000).toFixed(1)} s`);
  return result;
}

async function exitIfPortsAreTaken(services: readonly Service[]): Promise<void> {
  const isTaken = await Promise.all(
    services.map(async ({ port }) => port !== undefined && isPortOpen(port)),
  );
  const taken = services.filter((_, index) => isTaken[index]);
  if (taken.length === 0) return;
  const ports = taken.map(({ name, port }) => `${port} (${name})`).join(", ");
  console.error(`These ports are in use: ${ports}. Is ./dev start running already?`);
  process.exit(1);
}

/** Services with a sign-in come first: they are what a newcomer wants to open. */
function printAddresses(services: readonly Service[]): void {
  const rows = services
    .flatMap(({ opens, port }) => (opens ? [{ ...opens, url: `http://127.0.0.1:${port}` }] : []))
    .toSorted((a, b) => Number(Boolean(b.signIn)) - Number(Boolean(a.signIn)));
  const width = Math.max(...rows.map(({ what }) => what.length));
  console.log();
  for (const { what, url, signIn = "" } of rows) {
    console.log(`  ${what.padEnd(width)}  ${url.padEnd(22)}  ${signIn}`.trimEnd());
  }
}

export async function startEverything(): Promise<void> {
  const services = [...PROCESSES, ...STAND_INS];
  await exitIfPortsAreTaken(services);
  mkdirSync(LOGS, { recursive: true });
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.once(signal, () => void stopAll(0));

  await step("Starting the database, Redis and the stand-ins", () =>
    Promise.all(STAND_INS.map(startService)),
  );
  if (!(await step("Seeding the database", () => runToEnd(SEED)))) await stopAll(1);
  if (!(await step("Seeding the admin panel", () => runToEnd(ADMIN_SEED)))) await stopAll(1);
  if (!(await step("Creating the phone's database user", () => runToEnd(MOBILE_USER))))
    await stopAll(1);
  await step("Adding news and announcements", () => runToEnd(PLATFORM_CONTENT));
  await step("Starting the servers and the apps", () => Promise.all(PROCESSES.map(startService)));
  const hasDemo = await step("Preparing the demonstration", () => runToEnd(DEMONSTRATION));
  if (hasDemo) await step("Backdating the Owner's phone link", () => runToEnd(BACKDATE_OWNER));

  printAddresses(services);
  // The demonstration prints what only it knows, such as the links that it has made.
  if (hasDemo) console.log(`\n${logOf(DEMONSTRATION).trimEnd().replaceAll(/^/gmu, "  ")}`);
  console.log(`\nLogs are in ${LOGS}. Ctrl-C stops everything.`);
}

export async function resetData(): Promise<void> {
  if (await isPortOpen(PORTS.database)) {
    console.error("Stop ./dev start first.");
    process.exit(1);
  }
  rmSync(DATA, { recursive: true, force: true });
  console.log("The local data is deleted.");
}
