/*
 * Runs both reconcilers against a real test database and a test Redis. A test stores runs or EPSs
 * in a chosen state, with their claim moved into the past, reconciles once or twice, and then
 * compares the returned counts with the records, notifications and queued jobs. The second pass
 * shows that repeating the work adds nothing. Each test gets a new company and the database is
 * cleared after it, but Redis is shared, so jobs stay in a queue until a test removes them. The
 * outage test stops Redis for good and therefore has to stay last.
 */
import type { HmrcExchange, SubmissionStatus } from "@quorvex/contracts/payRun";
import type { FpsSubmitJob } from "@quorvex/contracts/queueJobs";
import { Queue, Worker } from "bullmq";
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { closeQueues } from "../../platform/redis/queues.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { EpsSubmissions } from "../../records/hmrc/epsSubmissions.ts";
import { Notifications } from "../../records/core/notifications.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import {
  addSubmitJob,
  EPS_POLL_QUEUE,
  POLL_QUEUE,
  SUBMIT_QUEUE,
} from "../submissionQueues/submissionQueues.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makeEps } from "../../../test/epss.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { makeCompany, makeUser } from "../../../test/people.ts";
import { beforeNext } from "../../../test/races.ts";
import { startTestRedis, type TestRedis } from "../../../test/redis.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { FPS } from "./fpsSubmission.ts";
import { putBack } from "./lifecycle/claimAndSubmit.ts";
import { runEpsReconciler, runReconciler } from "./reconciler.ts";

let redis: TestRedis;
let database: TestDatabase;
let company: CompanyRecord;

beforeAll(async () => {
  // Redis has to start first, because its URL goes into the settings.
  redis = await startTestRedis();
  loadTestSettings({ REDIS_URL: redis.url });
  database = await startTestDatabase();
});
afterAll(async () => {
  // The queues are closed while the servers still run, to end their connections first. After the
  // outage test, `redis.stop()` is called here for the second time, so it has to tolerate that.
  await closeQueues();
  await Promise.all([redis.stop(), database.stop()]);
});
beforeEach(async () => {
  const agent = await makeUser();
  company = await makeCompany({ agentId: agent._id });
});
afterEach(() => database.clear());

/**
 * Reads the clock through `Date.now()`, so a test that mocks the clock also shifts these times.
 */
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000);

/** `claimed` is the number of minutes since the run or EPS was claimed. */
type Claimed = Omit<HmrcExchange, "submittedAt"> & { claimed?: number };

/**
 * Turns an age into `submittedAt`: `claimed: 5` becomes the time five minutes ago. The check is
 * against undefined, not for a truthy value, so that `claimed: 0` means claimed just now, while
 * leaving it out stores no claim time at all.
 */
function exchange({ claimed, ...hmrc }: Claimed): HmrcExchange {
  return { ...hmrc, ...(claimed !== undefined && { submittedAt: minutesAgo(claimed) }) };
}

async function run(submissionStatus: SubmissionStatus, claimed: Claimed) {
  const hmrc = exchange(claimed);
  const made = { payDate: "2026-10-30", submissionStatus, hmrc, payrolls: [] };
  return (await makePayRun(company, made)).run;
}

/**
 * Reads the delayed jobs, since a poll is queued with a delay, and then empties the queue. A
 * second call would find nothing, and jobs left behind would upset a later test that compares the
 * whole list.
 */
async function polls(name: string) {
  const queue = new Queue(name, { connection: { url: redis.url } });
  const jobs = await queue.getDelayed();
  await queue.obliterate({ force: true });
  await queue.close();
  return jobs;
}

/**
 * Counts only the open notifications of the current test's company.
 */
const notices = () => Notifications.countDocuments({ companyId: company._id, resolvedAt: null });

describe("an FPS", () => {
  const uncertain = expect.stringContaining("Gönderim belirsiz");

  // The columns are the title, `cold`, the status, the stored exchange and the expected exchange.
  // The rows mark the limits: a claim 5 minutes old stays when `cold` is false but is in doubt
  // when it is true, a claim made just now stays even then, and one 11 minutes old is in doubt
  // without `cold`.
  test.each<[string, boolean, SubmissionStatus, Claimed, object]>([
    ["that is being sent stays", false, "submitting", { claimed: 5 }, { lastError: null }],
    [
      "left by an earlier process is in doubt",
      true,
      "submitting",
      { claimed: 5 },
      { lastError: uncertain },
    ],
    ["claimed since the start stays", true, "submitting", { claimed: 0 }, { lastError: null }],
    [
      "without an answer for long is in doubt",
      false,
      "submitting",
      { claimed: 11 },
      { lastError: uncertain },
    ],
    ["claimed nobody knows when is in doubt", false, "submitting", {}, { lastError: uncertain }],
    [
      "pending without HMRC's id is in doubt",
      false,
      "pending",
      { claimed: 1 },
      { lastError: expect.stringContaining("correlationId yok") },
    ],
  ])("%s", async (_what, cold, status, claimed, hmrc) => {
    const { _id } = await run(status, claimed);
    // Any expectation other than exactly `lastError: null` means that the run must be flagged, so
    // a new row with more expected fields would count as flagged, too.
    const isFlagged = JSON.stringify(hmrc) !== '{"lastError":null}';
    const counts = { polls: 0, promoted: 0, flagged: isFlagged ? 1 : 0 };
    expect(await runReconciler({ cold })).toEqual(counts);
    // The second pass reports the same count, because it counts the runs in doubt and not the
    // newly flagged ones. The notification must still exist only once, which is checked below.
    expect(await runReconciler({ cold })).toEqual(counts);
    expect(await PayrollBatches.findById(_id).lean()).toMatchObject({
      submissionStatus: status,
      hmrc,
    });
    expect(await notices()).toBe(isFlagged ? 1 : 0);
  });

  test("that HMRC has acknowledged is polled again, by one chain", async () => {
    const known = await run("pending", { claimed: 1, correlationId: "A" });
    // Has HMRC's ID but not yet the status that belongs to it, as if storing the acknowledgement
    // had stopped halfway.
    const halfStored = await run("submitting", { claimed: 1, correlationId: "B", lastError: "?" });
    await run("accepted", { correlationId: "C" });
    expect(await runReconciler()).toEqual({ polls: 1, promoted: 1, flagged: 0 });
    // The promoted run is now `pending` like the first one, so both are counted as polled and none
    // is promoted. The accepted run never counts.
    expect(await runReconciler()).toEqual({ polls: 2, promoted: 0, flagged: 0 });
    // Three polls were requested in the two passes, 1 and then 2, but the job ID is made from the
    // run's ID, so each run has a single job. Both lists are sorted because the order doesn't
    // matter here.
    const ids = (await polls(POLL_QUEUE)).map(({ id }) => id ?? "").toSorted();
    expect(ids).toEqual([`poll-${known.id}`, `poll-${halfStored.id}`].toSorted());
    expect(await PayrollBatches.findById(halfStored._id).lean()).toMatchObject({
      submissionStatus: "pending",
      hmrc: { lastError: null },
    });
  });

  test("that was never sent is reset to ready once no process can still send it", async () => {
    const employee = await makeEmployee(company, { payrollId: "A1" });
    const young = await run("submitting", { claimed: 2, unsent: true });
    const old = await run("submitting", { claimed: 6, unsent: true });
    // Both runs hold the same payroll ID, so that the test can tell whether a reset releases only
    // its own entry.
    const payrollIdInFlight = [young, old].map(({ _id }) => ({ batch: _id, id: "A1" }));
    await Employees.updateOne({ _id: employee._id }, { $set: { payrollIdInFlight } });
    const found = await runReconciler({ cold: false });
    // A reset to `ready` appears in none of the three counts, so the records themselves have to be
    // checked.
    expect(found).toEqual({ polls: 0, promoted: 0, flagged: 0 });
    // Sorting by `_id` gives the order of creation: first the run claimed 2 minutes ago, which
    // stays, then the one claimed 6 minutes ago, which is reset.
    const statuses = await PayrollBatches.find({ company: company._id }).sort({ _id: 1 }).lean();
    expect(statuses.map(({ submissionStatus }) => submissionStatus)).toEqual([
      "submitting",
      "ready",
    ]);
    expect(await Employees.findById(employee._id).lean()).toMatchObject({
      payrollIdInFlight: [{ batch: young._id }],
    });
    expect(await notices()).toBe(1);
  });

  test("of a killed worker is recovered at once: sent if unclaimed, otherwise reset to ready", async () => {
    const untouched = await run("ready", {});
    const begun = await run("submitting", { claimed: 60, unsent: true });
    const connection = { url: redis.url };
    // Has no processor and doesn't start by itself, so the test takes the jobs by hand and never
    // finishes them. The lock of two minutes is meant to outlast the test, as the lock of a worker
    // that has just died would.
    const killed = new Worker(SUBMIT_QUEUE, null, {
      connection,
      autorun: false,
      lockDuration: 120_000,
    });
    // With the clock an hour back, BullMQ records the jobs as added and taken at that time.
    const lastHour = vi.spyOn(Date, "now").mockReturnValue(minutesAgo(60).getTime());
    for (const { id: batchId } of [untouched, begun]) {
      await addSubmitJob({ batchId, companyId: company.id, auditContext: {} });
      await killed.getNextJob("its token");
    }
    // The clock has to be right again before reconciling, or the ages of the claims would be
    // measured from an hour ago.
    lastHour.mockRestore();
    // Forced, so that closing doesn't wait for the two jobs, which stay active in Redis.
    await killed.close(true);

    await runReconciler();
    const queue = new Queue(SUBMIT_QUEUE, { connection });
    const jobs = await queue.getJobs(["waiting", "active"]);
    await queue.close();
    // The array must match in length as well: the job of the run that was already claimed is gone,
    // and only the unclaimed run still has one.
    expect(jobs).toMatchObject([{ id: `submit-${untouched.id}`, data: { batchId: untouched.id } }]);
    const { submissionStatus } = await PayrollBatches.findById(begun._id).orFail().lean();
    expect(submissionStatus).toBe("ready");
  });

  test("whose job was lost is queued again, in the order in which the runs were sent", async () => {
    const sent = (minutes: number, actorId = "") => ({
      sendRequest: { at: minutesAgo(minutes), auditContext: { actorId } },
    });
    // Created before the run that was sent earlier, so that the order of creation can't pass for
    // the order of sending.
    const second = await run("ready", sent(5, "B"));
    const first = await run("ready", sent(9, "A"));
    // Its job may just be on its way into the queue.
    await run("ready", sent(0));
    await run("draft", sent(9));
    await run("ready", {});
    // A worker of the last release has taken it, and HMRC was away.
    await run("ready", { ...sent(9), claimed: 8 });
    await runReconciler({ cold: false });
    // The second pass must not queue the same runs again.
    await runReconciler({ cold: false });
    const queue = new Queue<FpsSubmitJob>(SUBMIT_QUEUE, { connection: { url: redis.url } });
    const jobs = await queue.getWaiting();
    await queue.obliterate({ force: true });
    await queue.close();
    // The test before this one leaves its job in the same queue, for another company.
    const own = jobs.map(({ data }) => data).filter(({ companyId }) => companyId === company.id);
    expect(own).toMatchObject([
      { batchId: first.id, auditContext: { actorId: "A" } },
      { batchId: second.id, auditContext: { actorId: "B" } },
    ]);
  });

  test("that is sent just as it is being reset is not reset", async () => {
    const { _id } = await run("submitting", { claimed: 6, unsent: true });
    // Clears the mark between the reconciler's read and its write. The write itself has to check
    // `unsent`: relying on the read would reset a message that HMRC may already have, and it could
    // be sent twice.
    beforeNext(PayrollBatches, "findOneAndUpdate", () =>
      PayrollBatches.updateOne({ _id }, { $unset: { "hmrc.unsent": 1 } }).exec(),
    );
    await runReconciler({ cold: false });
    expect(await PayrollBatches.findById(_id).lean()).toMatchObject({
      submissionStatus: "submitting",
    });
    expect(await notices()).toBe(0);
  });

  test("that was claimed again is not reset by the worker of the earlier attempt", async () => {
    const { _id } = await run("submitting", { claimed: 20 });
    // Keeps the claim time of 20 minutes ago. The update below replaces it in the database, so the
    // filter for this attempt no longer matches, and `putBack` ends before it releases or notifies
    // anything.
    const earlierAttempt = await PayrollBatches.findById(_id).lean().orFail();
    await PayrollBatches.updateOne({ _id }, { "hmrc.submittedAt": new Date() });
    await putBack(FPS, earlierAttempt as never, { reason: "late" });
    expect(await PayrollBatches.findById(_id).lean()).toMatchObject({
      submissionStatus: "submitting",
    });
    expect(await notices()).toBe(0);
  });

  test("that can't be read doesn't block the others", async () => {
    const broken = await run("pending", { claimed: 1 });
    // Written through the driver's collection, past Mongoose's casting, to store a null where the
    // code expects an object.
    await PayrollBatches.collection.updateOne({ _id: broken._id }, { $set: { hmrc: null } });
    await run("pending", { claimed: 1, correlationId: "A" });
    expect(await runReconciler()).toMatchObject({ polls: 1 });
  });

  test("with an unsettled answer is settled", async () => {
    // The final answer is stored already, and only its side effects are left to apply.
    const fields = { settling: true, respondedAt: minutesAgo(2), correlationId: "A" };
    const { _id } = await run("accepted", fields);
    await run("rejected", fields);
    await runReconciler();
    expect((await PayrollBatches.findById(_id).lean())?.hmrc).not.toHaveProperty("settling");
    const codes = (await Notifications.find().lean()).map(({ code }) => code);
    expect(codes.toSorted()).toEqual(["fpsAccepted", "fpsRejected"]);
  });
});

test("an EPS goes by the same rules, with codes and its creator", async () => {
  const hmrc = exchange({ claimed: 60 });
  const lost = await makeEps(company, { submissionStatus: "submitting", hmrc });
  const known = await makeEps(company, {
    taxYearStart: 2025,
    submissionStatus: "pending",
    hmrc: { ...hmrc, correlationId: "A" },
    createdBy: company.agentId,
  });
  expect(await runEpsReconciler()).toEqual({ polls: 1, promoted: 0, flagged: 1 });
  // Passing twice must leave a single notification, which the one-element array below checks.
  await runEpsReconciler({ cold: false });
  expect(await EpsSubmissions.findById(lost._id).lean()).toMatchObject({
    submissionStatus: "submitting",
    hmrc: { lastError: "EPS_SUBMIT_UNCERTAIN" },
  });
  const items = await Notifications.find().lean();
  expect(items).toMatchObject([{ code: "epsUncertain", params: { taxMonth: 6 } }]);
  // The poll job acts in the name of the user who created the EPS.
  const auditContext = { actorId: String(company.agentId), companyId: company.id };
  expect(await polls(EPS_POLL_QUEUE)).toMatchObject([
    { id: `eps-poll-${known.id}`, data: { epsId: known.id, auditContext } },
  ]);
});

test("during a queue outage the other steps run, and the queue is tried only once", async () => {
  await run("pending", { claimed: 20, correlationId: "A" });
  await run("pending", { claimed: 20, correlationId: "B" });
  await run("submitting", { claimed: 20 });
  // The killed worker's job may still be in the queue and send it.
  const unsent = await run("submitting", { claimed: 3, unsent: true });
  await redis.stop();
  const errors = vi.spyOn(console, "error");
  // Flagging needs only the database, so the run without an answer for 20 minutes is still flagged
  // while neither poll counts as queued.
  expect(await runReconciler()).toEqual({ polls: 0, promoted: 0, flagged: 1 });
  const tries = errors.mock.calls.filter((call) => call.join().includes("polls can't be queued"));
  // Two runs need a poll, but one logged failure shows that the second wasn't tried after the
  // first had failed.
  expect(tries).toHaveLength(1);
  const { submissionStatus } = await PayrollBatches.findById(unsent._id).orFail().lean();
  expect(submissionStatus).toBe("submitting");
});
