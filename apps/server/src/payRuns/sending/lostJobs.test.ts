import { Queue } from "bullmq";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { generateToken } from "../../core/access/signInToken.ts";
import { startConsumers } from "../../hmrc/rti/consumers.ts";
import { runEpsReconciler, runReconciler } from "../../hmrc/rti/reconciler.ts";
import { stopSending } from "../../hmrc/rti/stopping.ts";
import { EPS_SUBMIT_QUEUE, SUBMIT_QUEUE } from "../../hmrc/submissionQueues/submissionQueues.ts";
import { closeQueues } from "../../platform/redis/queues.ts";
import { Notifications } from "../../records/core/notifications.ts";
import { EpsSubmissions } from "../../records/hmrc/epsSubmissions.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { eventually } from "../../../test/eventually.ts";
import { failNext } from "../../../test/failPoint.ts";
import { startTestHmrc, type TestHmrc } from "../../../test/hmrc.ts";
import { startTestRedis, type TestRedis } from "../../../test/redis.ts";
import {
  payReportably,
  reportableEmployee,
  reportingCompany,
} from "../../../test/reportableRuns.ts";

let redis: TestRedis;
let hmrc: TestHmrc;
let api: TestApi;
let queues: Queue[];
beforeAll(async () => {
  [hmrc, redis] = await Promise.all([startTestHmrc(), startTestRedis()]);
  api = await startTestApi({ ...hmrc.settings, REDIS_URL: redis.url });
  const connection = { url: redis.url };
  queues = [SUBMIT_QUEUE, EPS_SUBMIT_QUEUE].map((name) => new Queue(name, { connection }));
});
afterAll(async () => {
  await Promise.all(queues.map((queue) => queue.close()));
  await closeQueues();
  await Promise.all([api.stop(), hmrc.stop(), redis.stop()]);
});

/** Somebody sends a pay run or an EPS, and reads that it is on its way. */
async function send(path: string, token: string): Promise<void> {
  expect((await api.call("POST", `${path}/submit`, { token })).status).toBe(202);
}

interface Sent {
  path: string;
  token: string;
}

async function sendRun(payeReference2: string): Promise<Sent> {
  const { agent, company } = await reportingCompany({ payeReference2 });
  const employee = await reportableEmployee(company);
  const { run } = await payReportably(company, "2026-10-30", [{ employee }]);
  const path = `/payroll/company/${company.id}/batch/${run.id}`;
  const token = await generateToken(agent);
  await send(path, token);
  return { path, token };
}

async function sendEps(payeReference2: string): Promise<Sent> {
  const { agent, company } = await reportingCompany({ payeReference2 });
  const token = await generateToken(agent);
  const body = { taxYearStart: 2026, taxMonth: 7, empAllce: "yes" };
  const made = await api.call("POST", `/eps/company/${company.id}`, { token, body });
  const path = `/eps/company/${company.id}/${made.body.data._id}`;
  await send(path, token);
  return { path, token };
}

/** Runs a worker until the check passes. */
async function workUntil(check: () => Promise<void>): Promise<void> {
  stopSending(false);
  const consumers = startConsumers();
  await eventually(check);
  await consumers.close();
}

const accepted = async () => {
  const filter = { submissionStatus: "accepted" } as const;
  const counts = [PayrollBatches.countDocuments(filter), EpsSubmissions.countDocuments(filter)];
  return Promise.all(counts);
};

const areEmpty = async () => {
  const left = await Promise.all(queues.map((queue) => queue.getJobCountByTypes()));
  expect(left).toEqual([0, 0]);
};

test("what is sent while the database is away, or before Redis loses its jobs, is at HMRC once", async () => {
  const errors = vi.spyOn(console, "error").mockImplementation(() => {});
  await sendRun("QV1");
  await sendEps("QV2");
  await Promise.all(queues.map((queue) => queue.obliterate()));

  // The worker can't read the run. The driver repeats a read once.
  await sendRun("QV3");
  await failNext(PayrollBatches, "find", { closeConnection: true }, 2);
  await workUntil(areEmpty);
  expect(hmrc.received()).toEqual([]);

  // The worker has taken the run, and can't read its payrolls.
  await sendRun("QV4");
  await failNext(Payrolls, "find", { closeConnection: true }, 2);
  await workUntil(async () => expect(await accepted()).toEqual([1, 0]));

  const earlier = { "hmrc.sendRequest.at": new Date(Date.now() - 2 * 60_000) };
  await PayrollBatches.updateMany({ submissionStatus: "ready" }, earlier);
  await EpsSubmissions.updateMany({ submissionStatus: "ready" }, earlier);
  await runReconciler({ cold: false });
  await runEpsReconciler({ cold: false });
  await workUntil(async () => expect(await accepted()).toEqual([3, 1]));
  expect(hmrc.received()).toHaveLength(4);
  expect(await Notifications.countDocuments({ code: "fpsSendError" })).toBe(0);
  errors.mockRestore();
});

test("while no worker runs, a check doesn't call off the sending, and a change does", async () => {
  hmrc.clear();
  const changed = await sendRun("QV5");
  for (const { path, token } of [changed, await sendRun("QV6"), await sendEps("QV7")])
    expect((await api.call("POST", `${path}/revalidate`, { token })).status).toBe(200);
  const { path, token } = changed;
  const body = { finalSubmission: "none" };
  expect((await api.call("PUT", `${path}/final-submission`, { token, body })).status).toBe(200);
  await workUntil(areEmpty);
  expect(hmrc.received()).toHaveLength(2);

  await send(path, token);
  await workUntil(areEmpty);
  expect(hmrc.received()).toHaveLength(3);
});
