/** `./dev start`: every process of the system on this machine, until Ctrl-C. */
import { type ChildProcess, spawn } from "node:child_process";
import { mkdirSync } from "node:fs";
import { connect } from "node:net";

const DATA = ".data";
const PORTS = { database: 27_117, redis: 6_479, smtp: 2_525, mail: 8_025, api: 5_001 };

interface Service {
  name: string;
  port: number;
  command: readonly string[];
}

/** Secrets of this machine's made-up data only. */
const ENVIRONMENT = {
  TZ: "Europe/London",
  MONGODB_URI: `mongodb://127.0.0.1:${PORTS.database}/quorvex`,
  REDIS_URL: `redis://127.0.0.1:${PORTS.redis}`,
  PORT: String(PORTS.api),
  JWT_SECRET: "only-for-this-machine",
  JWT_EXPIRES_IN: "12h",
  SECRETS_ENCRYPTION_KEY: "5eed".repeat(16),
  MOBILE_HMAC_KEY: "only-for-this-machine",
  SMTP_HOST: "127.0.0.1",
  SMTP_PORT: String(PORTS.smtp),
  EMAIL_FROM: "no-reply@quorvex.example",
};

function ourProgram(file: string): string[] {
  return ["node", "--conditions=quorvex", "--import", "tsx", file];
}

const SERVICES: readonly Service[] = [
  {
    name: "database",
    port: PORTS.database,
    command: [
      "node",
      "local/docdb/prototype/docdb.mjs",
      "--port",
      String(PORTS.database),
      "--dir",
      `${DATA}/docdb`,
    ],
  },
  {
    name: "redis",
    port: PORTS.redis,
    command: [
      "redis-server",
      `--port ${PORTS.redis} --bind 127.0.0.1 --loglevel warning --dir ${DATA}`,
      "--appendonly yes --maxmemory-policy noeviction",
    ].flatMap((words) => words.split(" ")),
  },
  {
    name: "mail",
    port: PORTS.mail,
    command: [
      ...ourProgram("local/mailCatcher/src/main.ts"),
      "--smtp-port",
      String(PORTS.smtp),
      "--web-port",
      String(PORTS.mail),
    ],
  },
  { name: "api", port: PORTS.api, command: ourProgram("apps/server/src/processes/api.ts") },
];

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

async function startService(service: Service): Promise<void> {
  if (await answers(service.port)) {
    await giveUp(`port ${service.port} is taken, and ${service.name} needs it.`);
  }
  const child = spawnTied(service);
  running.set(service.name, child);
  child.once("exit", (code, signal) => {
    void giveUp(`${service.name} ended by itself (${signal ?? `exit code ${code}`}).`);
  });
  while (!(await answers(service.port))) {
    await new Promise((resolve) => {
      setTimeout(resolve, 50);
    });
  }
}

/** Writes what a fresh database must hold; doing it again changes nothing. */
async function seedDatabase(): Promise<void> {
  const child = spawnTied({
    name: "seed",
    port: 0,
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
