import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { get } from "node:http";
import { createRequire } from "node:module";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { EmailOutbox } from "../records/core/emailOutbox.ts";
import { startTestDatabase, type TestDatabase } from "../../test/database.ts";
import { callerAt } from "../../test/httpCaller.ts";
import { startTestMail, type TestMail } from "../../test/mail.ts";
import { restrictedUri } from "../../test/mobileProcesses.ts";
import { signedIn } from "../../test/people.ts";
import { type ProcessManager, startProcessManager } from "../../test/processManager.ts";
import { freePort, startTestRedis, type TestRedis } from "../../test/redis.ts";
import { loadTestSettings, testEnvironment } from "../../test/settings.ts";

const { apps } = createRequire(import.meta.url)("../../ecosystem.config.cjs") as {
  apps: { name: string; listen_timeout?: number }[];
};

const PATIENT = { DATABASE_TIMEOUT_MS: "30000", STARTUP_WAIT_MS: "60000" };
const START = { timeout: 180_000, interval: 100 };
/** Enough for what a stopping process still has to do on a busy machine. */
const SHUTDOWN_MS = 60_000;
/** Without an answer by then, a connection was taken by a process that has ended. */
const LOST_MS = 60_000;
/** Each starts two processes, slowly. */
const TEST = { timeout: 600_000 };

let database: TestDatabase;
let redis: TestRedis;
let mail: TestMail;
let manager: ProcessManager;
beforeAll(async () => {
  loadTestSettings(PATIENT);
  [database, redis, mail, manager] = await Promise.all([
    startTestDatabase(),
    startTestRedis(),
    startTestMail(),
    startProcessManager(),
  ]);
});
afterAll(async () => {
  await manager.stop();
  await Promise.all([database.stop(), redis.stop(), mail.stop()]);
});

/** A connection for each request, as the proxy makes them. Returns the status, or why there is none. */
function visit(url: string, token: string): Promise<number | string | undefined> {
  return new Promise((resolve) => {
    const headers = { authorization: `Bearer ${token}`, "user-agent": "Quorvex-Desktop" };
    const request = get(url, { agent: false, headers, timeout: LOST_MS }, (answer) => {
      answer.resume().once("end", () => resolve(answer.statusCode));
    });
    request.once("timeout", () => request.destroy());
    request.once("error", (error: NodeJS.ErrnoException) => resolve(error.code));
  });
}

/** Every start takes longer than the process manager waits by default. */
const SLOW_START = "data:text/javascript,await new Promise((done) => setTimeout(done, 4000))";

/** The process manager's file for one program, which runs from its source. It is more patient, for a busy machine. */
async function writeConfig(folder: string, name: string, program: string): Promise<string> {
  const app = apps.find((entry) => entry.name === name);
  const script = join(folder, `${program}.mjs`);
  const source = new URL(`${program}.ts`, import.meta.url);
  await writeFile(script, `import ${JSON.stringify(source)};`);
  const flags = ["--import", SLOW_START, "--conditions=quorvex"];
  const config = {
    ...app,
    script,
    cwd: folder,
    env: { TZ: "Europe/London" },
    instances: 1,
    node_args: flags,
    max_memory_restart: undefined,
    listen_timeout: 2 * (app?.listen_timeout ?? 1_500),
    kill_timeout: 2 * SHUTDOWN_MS,
  };
  const file = join(folder, `${program}.config.json`);
  await writeFile(file, JSON.stringify({ apps: [config] }));
  return file;
}

/** Starts the program as a cluster. The returned function reloads it under load, and returns the answers. */
async function startCluster(name: string, program: string, path: string) {
  const port = String(await freePort());
  const { token, user } = await signedIn("agent");
  const folder = await mkdtemp(join(tmpdir(), "quorvex-reload-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const config = await writeConfig(folder, name, program);
  const settings = testEnvironment({
    ...PATIENT,
    ...mail.settings,
    SHUTDOWN_TIMEOUT_MS: String(SHUTDOWN_MS),
    GENERAL_RATE_MAX: "1000000",
    API_RATE_MAX: "1000000",
    REDIS_URL: redis.url,
    MONGODB_URI: database.uri,
    MOBILE_MONGODB_URI: await restrictedUri(database.uri),
    MOBILE_JWT_SECRET: "test-mobile-jwt-secret",
    PORT: port,
    MOBILE_PORT: port,
  });
  await manager.run(`pm2 start ${config}`, settings);
  const url = `http://127.0.0.1:${port}`;
  const isUp = async () => (await visit(url + path, token)) === 200 || manager.logs();
  await expect.poll(isUp, START).toBe(true);

  async function reload(): Promise<Set<unknown>> {
    const answers = new Set<unknown>();
    const state = { isReloading: true };
    const callers = Array.from({ length: 8 }, async () => {
      while (state.isReloading) answers.add(await visit(url + path, token));
    });
    await manager.run(`pm2 reload ${config}`, settings);
    state.isReloading = false;
    await Promise.all(callers);
    return answers;
  }
  return { reload, call: callerAt(url), email: user.email ?? "" };
}

test(
  "a reload of the main API loses no request, and no mail that waits for its retry",
  TEST,
  async () => {
    const { reload, call, email } = await startCluster("quorvex-backend", "api", "/companies");
    mail.refuse("mailbox busy");
    await call("POST", "/auth/password/forgot", { body: { email } });
    await expect.poll(() => EmailOutbox.countDocuments({ status: "failed" }), START).toBe(1);
    mail.refuse();

    expect([...(await reload())]).toEqual([200]);
    expect(await EmailOutbox.find().lean()).toMatchObject([{ status: "sent", attemptCount: 2 }]);
    expect((await mail.next(email)).links).toHaveLength(1);
  },
);

test("a reload of the mobile API loses no request", TEST, async () => {
  const { reload } = await startCluster("quorvex-mobile", "mobileApi", "/v1/meta");
  expect([...(await reload())]).toEqual([200]);
});
