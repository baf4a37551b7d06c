import { once } from "node:events";
import { get } from "node:http";
import { setTimeout as delay } from "node:timers/promises";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { EmailOutbox } from "../records/core/emailOutbox.ts";
import { startTestDatabase, type TestDatabase } from "../../test/database.ts";
import { callerAt } from "../../test/httpCaller.ts";
import { startTestMail, type TestMail } from "../../test/mail.ts";
import { restrictedUri } from "../../test/mobileProcesses.ts";
import { signedIn } from "../../test/people.ts";
import { freePort, startTestRedis, type TestRedis } from "../../test/redis.ts";
import { spawnProgram } from "../../test/serverProcess.ts";
import { loadTestSettings } from "../../test/settings.ts";

const PATIENT = { DATABASE_TIMEOUT_MS: "30000", STARTUP_WAIT_MS: "60000" };
const START = { timeout: 180_000, interval: 100 };
/** Without an answer by then, a connection was taken by a process that has ended. */
const LOST_MS = 60_000;
/** Each starts two processes, slowly. */
const TEST = { timeout: 600_000 };

let database: TestDatabase;
let redis: TestRedis;
let mail: TestMail;
beforeAll(async () => {
  loadTestSettings(PATIENT);
  [database, redis, mail] = await Promise.all([
    startTestDatabase(),
    startTestRedis(),
    startTestMail(),
  ]);
});
afterAll(() => Promise.all([database.stop(), redis.stop(), mail.stop()]));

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

/** Starts the program as a cluster. The returned function reloads it under load, and returns the answers. */
async function startCluster(name: string, program: string, path: string) {
  const port = String(await freePort());
  const { token, user } = await signedIn("agent");
  const { child, printed } = spawnProgram(["reloadedCluster.ts", name, program], {
    ...PATIENT,
    ...mail.settings,
    // Enough for what the stopping process still has to do on a busy machine.
    SHUTDOWN_TIMEOUT_MS: "60000",
    GENERAL_RATE_MAX: "1000000",
    API_RATE_MAX: "1000000",
    REDIS_URL: redis.url,
    MONGODB_URI: database.uri,
    MOBILE_MONGODB_URI: await restrictedUri(database.uri),
    MOBILE_JWT_SECRET: "test-mobile-jwt-secret",
    PORT: port,
    MOBILE_PORT: port,
  });
  onTestFinished(() => void child.kill("SIGKILL"));
  const url = `http://127.0.0.1:${port}`;
  await expect.poll(() => visit(url + path, token).then((a) => a ?? printed()), START).toBe(200);

  async function reload(): Promise<Set<unknown>> {
    const answers = new Set<unknown>();
    const state = { isReloading: true };
    const callers = Array.from({ length: 4 }, async () => {
      while (state.isReloading) {
        answers.add(await visit(url + path, token));
        await delay(10);
      }
    });
    child.kill("SIGHUP");
    while (!printed().includes("reloaded")) await once(child.stdout, "data");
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
