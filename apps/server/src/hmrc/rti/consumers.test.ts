/*
 * Runs the real queue consumers against a test Redis, a test database and a fake HMRC, and follows
 * submissions from the queue to their final status. Each test gets a new company and newly started
 * consumers, while the three servers are shared by the whole file. A test first tells the fake
 * HMRC what to answer, then queues a job, and then waits for its effect in the database, in the
 * queues or in the worker's log. The log is read through a spy on `console.log`, so the consumers'
 * wording is part of what is tested.
 */
import { Queue } from "bullmq";
import {
  afterAll,
  afterEach,
  beforeAll,
  beforeEach,
  expect,
  type MockInstance,
  test,
  vi,
} from "vitest";
import type { RunningConsumers } from "../../platform/redis/consumers.ts";
import { closeQueues } from "../../platform/redis/queues.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import {
  addEpsSubmitJob,
  addPollJob,
  addSubmitJob,
  POLL_QUEUE,
  SUBMIT_QUEUE,
} from "../submissionQueues/submissionQueues.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makeEps } from "../../../test/epss.ts";
import { startTestHmrc, type TestHmrc } from "../../../test/hmrc.ts";
import { makePayRun } from "../../../test/payRuns.ts";
import { startTestRedis, type TestRedis } from "../../../test/redis.ts";
import {
  payReportably,
  reportableEmployee,
  reportingCompany,
} from "../../../test/reportableRuns.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { eventually } from "../../../test/eventually.ts";
import { startConsumers } from "./consumers.ts";
import { POLL_MAX, TRANSIENT_MAX, waitMs } from "./processors.ts";
import { stopSending } from "./stopping.ts";

let hmrc: TestHmrc;
let redis: TestRedis;
let database: TestDatabase;
let company: CompanyRecord;
let consumers: RunningConsumers;
let printed: MockInstance;

/**
 * Needs the addresses of both servers, so it can run only after they have started. A test that
 * loads other settings must call it again.
 */
const setUp = () => loadTestSettings({ ...hmrc.settings, REDIS_URL: redis.url });

beforeAll(async () => {
  [hmrc, redis] = await Promise.all([startTestHmrc(), startTestRedis()]);
  setUp();
  database = await startTestDatabase();
});
afterAll(async () => {
  // Before Redis stops, because the queues hold connections to it.
  await closeQueues();
  await Promise.all([hmrc.stop(), redis.stop(), database.stop()]);
});
beforeEach(async () => {
  // Keeps the output quiet and records it for `stateOf`.
  printed = vi.spyOn(console, "log").mockImplementation(() => {});
  hmrc.clear();
  ({ company } = await reportingCompany());
  start();
});
afterEach(() => consumers.close());

/**
 * Also called within a test, to play a restart. Sending is allowed again before the new consumers
 * can take a job.
 */
function start(): void {
  stopSending(false);
  consumers = startConsumers();
}

/**
 * Returns `submit` without calling it, so that a test can first set HMRC's answers, or queue the
 * same run several times.
 */
async function readyRun() {
  const employee = await reportableEmployee(company);
  const { run } = await payReportably(company, "2026-10-30", [{ employee }]);
  const job = { batchId: run.id, companyId: company.id, auditContext: {} };
  return { run, submit: () => addSubmitJob(job) };
}

/** A pending run that HMRC has no record of. */
async function pendingRun() {
  const made = { payDate: "2026-10-30", submissionStatus: "pending", payrolls: [] } as const;
  const exchange = { correlationId: "NONE", submittedAt: new Date() };
  return (await makePayRun(company, { ...made, hmrc: exchange })).run;
}

/**
 * Reads the database again until the status fits, because the workers change it in the background.
 */
const untilStatus = (id: unknown, submissionStatus: string) =>
  eventually(async () =>
    expect(await PayrollBatches.findById(id).lean()).toMatchObject({ submissionStatus }),
  );

async function jobsOf(name: string) {
  const queue = new Queue(name, { connection: { url: redis.url } });
  const jobs = await queue.getJobs(["waiting", "active", "delayed", "prioritized"]);
  await queue.close();
  return jobs;
}

/** The state with which a job ended, from the worker's log. */
const stateOf = (jobId: string) =>
  eventually(() => {
    // The state may contain spaces and digits, as in "rejected 1046", and ends at the line break.
    const ended = new RegExp(`job ${jobId} ok → ([\\w ]+)`, "u");
    const [, state] = ended.exec(printed.mock.calls.flat().join("\n")) ?? [];
    // Throwing makes `eventually` look again.
    if (!state) throw new Error(`${jobId} has not ended`);
    return state;
  });

test("a run goes from ready to accepted once, however often it is queued", async () => {
  const { run, submit } = await readyRun();
  // Two polls are told to wait and the third gets the result, hence `polls: 3` below.
  hmrc.next({ on: "poll", answer: "acknowledgement", times: 2 });
  // Two jobs for one run at the same time, and a third below once the run is pending. HMRC must
  // still receive a single submission, which the array of one item checks.
  await Promise.all([submit(), submit()]);
  await untilStatus(run._id, "pending");
  await submit();
  await untilStatus(run._id, "accepted");
  expect(hmrc.received()).toMatchObject([{ outcome: "accepted", polls: 3 }]);
  expect(await PayrollBatches.findById(run._id).lean()).toMatchObject({ hmrc: { attempts: 2 } });
  expect(await stateOf(`poll-${run.id}`)).toBe("accepted");
  // No finished job is left that could block a later job for the run.
  await eventually(async () => {
    expect([await jobsOf(SUBMIT_QUEUE), await jobsOf(POLL_QUEUE)]).toEqual([[], []]);
  });
});

test("the log has the number with which HMRC rejected a submission", async () => {
  const { run, submit } = await readyRun();
  hmrc.next({ errors: [{ number: "1046", type: "fatal", text: "Authentication Failure" }] });
  await submit();
  expect(await stateOf(`poll-${run.id}`)).toBe("rejected 1046");
});

test("an EPS has queues of its own", async () => {
  const eps = await makeEps(company, { submissionStatus: "draft" });
  // A draft isn't ready to be sent, so "noop" shows that a worker took the EPS job and left it
  // alone.
  await addEpsSubmitJob({ epsId: eps.id, companyId: company.id, auditContext: {} });
  expect(await stateOf(`eps-submit-${eps.id}`)).toBe("noop");
});

// Each chain starts one step before its limit, so that a single further poll ends it and the test
// needn't wait through the whole chain.
test.each([
  ["HMRC works too long", { pollCount: POLL_MAX - 1 }, { answer: "acknowledgement" }],
  ["HMRC is down too long", { pollCount: 3, transientCount: TRANSIENT_MAX - 1 }, { status: 500 }],
] as const)(
  "a chain of polls ends when %s, and the run stays pending",
  async (_why, chain, told) => {
    const run = await pendingRun();
    hmrc.next({ on: "poll", ...told });
    await addPollJob({ batchId: run.id, companyId: company.id, auditContext: {}, ...chain }, 0);
    expect(await stateOf(`poll-${run.id}`)).toBe("poll_timeout");
    // Only the asking has ended: HMRC gave no result, so the run must not count as accepted or
    // rejected.
    await untilStatus(run._id, "pending");
  },
);

test("HMRC's poll interval is used, clamped to a minimum and a maximum", () => {
  // Loads the test settings without those of the fake HMRC. They are restored before the
  // assertion, so that a failure doesn't leave the wrong settings to later tests.
  loadTestSettings();
  const waits = [null, 3, 25, 100_000].map((seconds) => waitMs(seconds) / 1000);
  setUp();
  // No interval and 3 seconds both rise to 10, 25 stays, and 100,000 falls to 3,600, which is one
  // hour.
  expect(waits).toEqual([10, 10, 25, 3_600]);
});

test("an acknowledgement that only the poll job knows is stored by it", async () => {
  const { run } = await readyRun();
  const submittedAt = new Date("2026-10-30T10:00:00Z");
  // The state after HMRC's answer was lost on its way to the database: the run is still
  // "submitting", and its correlation ID exists only in the poll job.
  const lost = { submissionStatus: "submitting", "hmrc.submittedAt": submittedAt } as const;
  await PayrollBatches.updateOne({ _id: run._id }, lost);
  // Enough acknowledgements to keep the run from a final result until `hmrc.clear()`.
  hmrc.next({ on: "poll", answer: "acknowledgement", times: 100 });
  // Fails this one method only, so the test's own reads still work. It is replaced after the
  // update above, which prepares the run.
  const away = vi.spyOn(PayrollBatches, "findOneAndUpdate").mockImplementation(() => {
    throw new Error("the database is down");
  });
  const job = { batchId: run.id, companyId: company.id, auditContext: {}, pollCount: 0 };
  const acknowledgement = { correlationId: "LOST", pollUrl: `${hmrc.url}/poll`, submittedAt };
  await addPollJob({ ...job, acknowledgement }, 0);
  // The job is delayed instead of failed, because a failed job has limited retries.
  const waiting = new Queue(POLL_QUEUE, { connection: { url: redis.url } });
  const hasWaited = async () => expect(await waiting.getDelayedCount()).toBe(1);
  await eventually(hasWaited);
  await waiting.close();
  // From here the delayed job can store what it carries, without being queued again.
  away.mockRestore();
  await untilStatus(run._id, "pending");
  expect(await PayrollBatches.findById(run._id).lean()).toMatchObject({
    hmrc: { correlationId: "LOST" },
  });
  // Without the prepared acknowledgements, the fake HMRC answers for a submission that it never
  // received, and so the run ends as rejected.
  hmrc.clear();
  await untilStatus(run._id, "rejected");
});

test("a submission still unsent at shutdown is sent by the next worker", async () => {
  const { run, submit } = await readyRun();
  // The spy still calls the real method. It only shows when the worker has begun to work on the
  // run, so that the shutdown falls in the middle of the job.
  const held = vi.spyOn(PayrollBatches, "findOneAndUpdate");
  await submit();
  await eventually(() => expect(held).toHaveBeenCalled());
  await consumers.close();
  held.mockRestore();
  // Closing must leave the run unsent and "ready" again. In any other status, the next worker
  // might take it for sent.
  expect(hmrc.received()).toEqual([]);
  await untilStatus(run._id, "ready");
  // `submit` isn't called again: the new consumers must find the job that the closed ones left in
  // Redis, and send it exactly once.
  start();
  await untilStatus(run._id, "accepted");
  expect(hmrc.received()).toHaveLength(1);
});
