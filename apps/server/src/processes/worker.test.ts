import type { ChildProcess } from "node:child_process";
import { once } from "node:events";
import { Redis } from "ioredis";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { startConsumers } from "../hmrc/rti/consumers.ts";
import { closeQueues, hasWorkers } from "../platform/redis/queues.ts";
import type { CompanyRecord } from "../records/workforce/companies.ts";
import { Notifications } from "../records/core/notifications.ts";
import { EpsSubmissions } from "../records/hmrc/epsSubmissions.ts";
import { PayrollBatches } from "../records/payRuns/payrollBatches.ts";
import { addSubmitJob, fpsSubmitQueue } from "../hmrc/submissionQueues/submissionQueues.ts";
import { startTestDatabase, type TestDatabase } from "../../test/database.ts";
import { makeEps } from "../../test/epss.ts";
import { makePayRun } from "../../test/payRuns.ts";
import { startTestHmrc, type TestHmrc } from "../../test/hmrc.ts";
import { startTestRedis, type TestRedis } from "../../test/redis.ts";
import { payReportably, reportableEmployee, reportingCompany } from "../../test/reportableRuns.ts";
import { loadTestSettings } from "../../test/settings.ts";
import { spawnWorker } from "../../test/workerProcess.ts";
import { eventually } from "../../test/eventually.ts";

let hmrc: TestHmrc;
let redis: TestRedis;
let database: TestDatabase;
let company: CompanyRecord;
let worker: ChildProcess;
let printed: () => string;

beforeAll(async () => {
  [hmrc, redis] = await Promise.all([startTestHmrc(), startTestRedis()]);
  loadTestSettings({ ...hmrc.settings, REDIS_URL: redis.url });
  database = await startTestDatabase();
  ({ company } = await reportingCompany());
});
afterEach(() => void worker.kill("SIGKILL"));
afterAll(async () => {
  await closeQueues();
  await Promise.all([hmrc.stop(), redis.stop(), database.stop()]);
});

/** Up to the moment when it waits for jobs. */
async function startWorker(changes: Readonly<Record<string, string>> = {}): Promise<void> {
  const addresses = { MONGODB_URI: database.uri, REDIS_URL: redis.url };
  const spawned = spawnWorker({ ...hmrc.settings, ...addresses, ...changes });
  ({ child: worker, printed } = spawned);
  await spawned.ready();
}

async function kill(): Promise<void> {
  worker.kill("SIGKILL");
  await once(worker, "exit");
}

const ask = (_id: unknown) =>
  addSubmitJob({ batchId: String(_id), companyId: company.id, auditContext: {} });

async function submitRun() {
  const employee = await reportableEmployee(company);
  const { run } = await payReportably(company, "2026-10-30", [{ employee }]);
  await ask(run._id);
  return run._id;
}

const until = (_id: unknown, expected: object) =>
  eventually(async () => expect(await PayrollBatches.findById(_id).lean()).toMatchObject(expected));
const notices = async () =>
  (await Notifications.find({ channel: /^hmrc\./u }).lean()).map(({ code }) => code).toSorted();

test("a killed worker never submits twice, and loses no outcome that can be recovered", async () => {
  await startWorker();
  hmrc.next({ on: "token", delayMs: 20_000 });
  const unsent = await submitRun();
  await eventually(() => expect(printed()).toContain("[FPS token]"));
  await kill();
  expect(hmrc.received()).toEqual([]);
  hmrc.clear();

  await startWorker();
  await until(unsent, { submissionStatus: "ready" });
  await ask(unsent);
  await until(unsent, { submissionStatus: "accepted" });

  hmrc.next({ on: "poll", answer: "acknowledgement", times: 10 });
  const known = await submitRun();
  await until(known, { submissionStatus: "pending" });
  hmrc.next({ delayMs: 20_000 });
  const lost = await submitRun();
  await eventually(() => expect(hmrc.received()).toHaveLength(3));
  await kill();
  const client = new Redis(redis.url);
  await client.flushall();
  client.disconnect();

  await startWorker();
  await until(known, { submissionStatus: "accepted" });
  await until(lost, { submissionStatus: "submitting", hmrc: { correlationId: null } });
  await eventually(async () => {
    expect(await notices()).toEqual(["fpsAccepted", "fpsAccepted", "fpsSendError", "fpsUncertain"]);
  });

  hmrc.next({ delayMs: 500 });
  const last = await submitRun();
  await eventually(() => expect(hmrc.received()).toHaveLength(4));
  worker.kill("SIGTERM");
  worker.kill("SIGTERM");
  expect(await once(worker, "exit")).toEqual([0, null]);
  await until(last, { submissionStatus: "pending" });
  expect(hmrc.received()).toHaveLength(4);
}, 300_000);

test("a worker that starts beside another one leaves alone what that one is sending", async () => {
  const other = startConsumers();
  await eventually(async () => expect(await hasWorkers(fpsSubmitQueue())).toBe(true));
  const sending = (unsent: boolean) =>
    makePayRun(company, {
      payDate: "2026-10-30",
      submissionStatus: "submitting",
      hmrc: { submittedAt: new Date(), unsent },
      payrolls: [],
    });
  const runs = [await sending(true), await sending(false)];
  const lookedAtLast = await makeEps(company, { submissionStatus: "pending" });
  await startWorker();
  await eventually(async () => {
    const eps = await EpsSubmissions.findById(lookedAtLast._id).lean();
    expect(eps?.hmrc?.lastError).toBe("EPS_PENDING_NO_CORR");
  });
  for (const { run } of runs)
    await until(run._id, { submissionStatus: "submitting", hmrc: { lastError: null } });
  await other.close();
});

test("the worker starts and stops without Redis", async () => {
  await startWorker({ REDIS_URL: "redis://127.0.0.1:1" });
  worker.kill("SIGTERM");
  expect(await once(worker, "exit")).toEqual([0, null]);
});

test("a worker that can't start logs the reason and exits", async () => {
  const start = startWorker({ SECRETS_ENCRYPTION_KEY: "" });
  start.catch(() => {});
  expect(await once(worker, "exit")).toEqual([1, null]);
  expect(printed()).toContain("[startup] SECRETS_KEY_MISSING");
});

test("in live mode it starts without credentials, and names what is missing", async () => {
  await startWorker({ HMRC_ENV: "live", QUORVEX_TODAY: "", HMRC_SENDER_ID: "sender" });
  expect(printed()).toMatch(/nothing can be sent to HMRC without HMRC_PASSWORD, HMRC_CLIENT_ID, /u);
});
