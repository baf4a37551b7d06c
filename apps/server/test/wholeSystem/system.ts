/** The whole server side for one test file, on free ports: API, worker and every stand-in. */
import { once } from "node:events";
import { cp, mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type Api, apiAt, demonstrate, LOGIN, type Login } from "@quorvex/demo";
import { start as startDatabase } from "@quorvex/docdb";
import { type ApiProcess, startApiProcess } from "../apiProcess.ts";
import { startTestHmrc, type TestHmrc } from "../hmrc.ts";
import { callerAt } from "../httpCaller.ts";
import { startTestMail, type TestMail } from "../mail.ts";
import { startTestStore, type TestStore } from "../objectStore.ts";
import { freePort, startTestRedis, type TestRedis } from "../redis.ts";
import { spawnServer } from "../serverProcess.ts";
import { spawnWorker, type WorkerProcess } from "../workerProcess.ts";
import { buildOnce } from "@quorvex/test-kit/buildOnce";

/** The day on which the demonstration data stands: two days before the October payday. */
export const DEMO_TODAY = "2026-10-26";

type Settings = Readonly<Record<string, string>>;

/** A browser test makes more requests in a minute than an office does in an hour. */
const BROWSER_SETTINGS: Settings = {
  GENERAL_RATE_MAX: "1000000",
  PAYROLL_RATE_MAX: "1000000",
  API_RATE_MAX: "1000000",
  AUTH_RATE_MAX: "1000000",
  REALTIME_DEV_ORIGINS: "1",
  // The database runs in the test's own process, which can stall for seconds on a busy machine.
  DATABASE_TIMEOUT_MS: "30000",
  AUTH_STATE_TIMEOUT_MS: "30000",
};

export interface SystemOptions {
  /** "demo" (the default) starts from a copy of the demonstration data, "empty" from a seeded database. */
  data?: "demo" | "empty";
  today?: string;
  /** Environment variables for the server processes. */
  settings?: Settings;
}

export interface Session {
  token: string;
  /** The account as the sign-in response gives it. */
  user: Record<string, unknown>;
  api: Api;
}

export interface System {
  /** Stays the same across restarts. */
  apiUrl: string;
  mailUrl: string;
  databaseUri: string;
  /** The commands that the database refused for a missing right. */
  databaseDenials: string[];
  mail: TestMail;
  hmrc: TestHmrc;
  redis: TestRedis;
  store: TestStore;
  today(): string;
  /** The environment of the API and the worker, for starting further server processes. */
  settings(): Settings;
  /** Everything that the current API and worker have logged. */
  logs(): string;
  /** The current API's peak memory in bytes; null on a system without /proc. */
  apiPeakMemory(): number | null;
  /** Signs in through the API; by default as the demonstration bureau's owner. */
  signIn(login?: Login): Promise<Session>;
  stopProcesses(): Promise<void>;
  /** Starts the API and the worker again, optionally on another day. */
  restart(today?: string): Promise<void>;
  stop(): Promise<void>;
}

let signIns = 0;

/** Each sign-in claims its own client address, so that tests don't use up the sign-in rate limit. */
async function signInAt(apiUrl: string, login: Login): Promise<Session> {
  signIns += 1;
  const headers = { "x-forwarded-for": `198.18.${signIns >> 8}.${signIns & 0xff}` };
  const response = await callerAt(apiUrl)("POST", "/auth/login", { body: login, headers });
  const { token, user } = response.body as Partial<Session>;
  if (!token || !user) throw new Error(`sign-in failed: ${JSON.stringify(response.body)}`);
  return { token, user, api: apiAt(apiUrl, token) };
}

async function seed(settings: Settings): Promise<void> {
  const { child, printed } = spawnServer("seed", settings);
  await once(child, "exit");
  if (child.exitCode !== 0) throw new Error(`the seed failed: ${printed()}`);
}

async function stopWorker({ child }: WorkerProcess): Promise<void> {
  if (child.exitCode !== null || child.signalCode !== null) return;
  const exited = once(child, "exit");
  child.kill("SIGKILL");
  await exited;
}

/** Everything that outlives a restart is stored under `dataFolder`. */
async function startIn(dataFolder: string, options: SystemOptions): Promise<System> {
  let today = options.today ?? DEMO_TODAY;
  const databaseDenials: string[] = [];
  const [database, redis, mail, hmrc, store, port] = await Promise.all([
    startDatabase({
      dir: join(dataFolder, "docdb"),
      onUnauthorized: (denial) => databaseDenials.push(denial),
    }),
    startTestRedis(),
    startTestMail(),
    startTestHmrc(() => today),
    startTestStore({ dir: join(dataFolder, "objects") }),
    freePort(),
  ]);
  const apiUrl = `http://127.0.0.1:${port}`;
  const databaseUri = `${database.uri}quorvex`;
  const settings = (): Settings => ({
    ...BROWSER_SETTINGS,
    ...hmrc.settings,
    ...mail.settings,
    ...store.settings,
    MONGODB_URI: databaseUri,
    REDIS_URL: redis.url,
    PORT: String(port),
    QUORVEX_TODAY: today,
    ...options.settings,
  });

  let api: ApiProcess;
  let worker: WorkerProcess;
  async function startProcesses(): Promise<void> {
    worker = spawnWorker(settings());
    [api] = await Promise.all([startApiProcess(databaseUri, settings()), worker.ready()]);
  }
  async function stopProcesses(): Promise<void> {
    await Promise.all([api.kill(), stopWorker(worker)]);
  }

  if (options.data === "empty") await seed(settings());
  await startProcesses();
  return {
    apiUrl,
    mailUrl: `http://127.0.0.1:${mail.webPort}`,
    databaseUri,
    databaseDenials,
    mail,
    hmrc,
    redis,
    store,
    today: () => today,
    settings,
    logs: () => api.printed() + worker.printed(),
    apiPeakMemory: () => api.peakMemory(),
    signIn: (login = LOGIN) => signInAt(apiUrl, login),
    stopProcesses,
    async restart(day = today) {
      await stopProcesses();
      today = day;
      await startProcesses();
    },
    async stop() {
      await stopProcesses();
      await Promise.all([database.close(), redis.stop(), mail.stop(), hmrc.stop(), store.stop()]);
    },
  };
}

function demoData(): Promise<string> {
  // The database's indexes come from the records.
  const inputs = ["local/demo/src", "apps/server/src/records"];
  return buildOnce("demo", inputs, async (folder) => {
    const system = await startIn(folder, { data: "empty" });
    try {
      await demonstrate({ url: system.apiUrl, mailUrl: system.mailUrl, today: DEMO_TODAY });
    } finally {
      await system.stop();
    }
  });
}

export async function startSystem(options: SystemOptions = {}): Promise<System> {
  const dataFolder = await mkdtemp(join(tmpdir(), "quorvex-system-"));
  if (options.data !== "empty") await cp(await demoData(), dataFolder, { recursive: true });
  const system = await startIn(dataFolder, options);
  return {
    ...system,
    async stop() {
      await system.stop();
      await rm(dataFolder, { recursive: true, force: true });
    },
  };
}
