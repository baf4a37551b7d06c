import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { fileURLToPath } from "node:url";
import { setTimeout as delay } from "node:timers/promises";
import { Redis } from "ioredis";
import { expect, test } from "vitest";
import { closeQueues } from "../platform/queues.ts";
import { PayrollBatches } from "../records/payrollBatches.ts";
import { Employees } from "../records/employees.ts";
import { Payrolls } from "../records/payrolls.ts";
import { addSubmitJob } from "../submissionQueues/submissionQueues.ts";
import { startTestDatabase } from "../testing/database.ts";
import { startTestHmrc } from "../testing/hmrc.ts";
import { startTestRedis } from "../testing/redis.ts";
import { payReportably, reportableEmployee, reportingCompany } from "../testing/reportableRuns.ts";
import { TEST_VALUES, useTestSettings } from "../testing/settings.ts";

const PROGRAM = fileURLToPath(new URL("worker.ts", import.meta.url));

test("stress", async () => {
  const [hmrc, redis] = await Promise.all([startTestHmrc(), startTestRedis()]);
  useTestSettings({ ...hmrc.settings, REDIS_URL: redis.url });
  const database = await startTestDatabase();
  const { company } = await reportingCompany();
  const runs = [];
  for (let i = 0; i < 40; i++) {
    const employee = await reportableEmployee(company);
    runs.push((await payReportably(company, "2026-10-30", [{ employee }])).run);
  }
  const client = new Redis(redis.url);
  const start = (): ChildProcess => {
    const env = { ...TEST_VALUES, ...hmrc.settings, PATH: process.env["PATH"], TZ: "Europe/London", MONGODB_URI: database.uri, REDIS_URL: redis.url, HMRC_SUBMIT_TIMEOUT_MS: "3000" };
    const w = spawn("node", ["--conditions=quorvex", "--import", "tsx", PROGRAM], { env });
    w.stderr?.on("data", (d) => process.stdout.write(`E ${d}`));
    return w;
  };
  const faults = [{}, {}, {}, { drop: "after" }, { drop: "before" }, { status: 500 }, { delayMs: 700 }, { answer: "response" }, { delayMs: 300, answer: "response" }, { errors: [{ number: "1", text: "no" }] }] as const;
  const click = async () => {
    const ready = await PayrollBatches.find({ submissionStatus: "ready" }).select("_id").lean();
    for (const { _id } of ready) await addSubmitJob({ batchId: String(_id), companyId: company.id, auditContext: {} });
    return ready.length;
  };
  for (let round = 0; round < 22; round++) {
    hmrc.next(faults[round % faults.length] as never, faults[(round * 7) % faults.length] as never, faults[(round * 3) % faults.length] as never);
    hmrc.next({ on: "poll", answer: "acknowledgement" }, { on: "poll", status: 500 }, { on: "poll", delayMs: 200 });
    const w = start();
    await click();
    await delay(2200 + Math.random() * 3500);
    const graceful = Math.random() < 0.3;
    w.kill(graceful ? "SIGTERM" : "SIGKILL");
    const ended = await once(w, "exit");
    if (graceful) console.log("graceful", ended);
    // time passes
    for (const key of await client.keys("bull:*:lock")) await client.del(key);
    await PayrollBatches.updateMany({ "hmrc.unsent": true }, { "hmrc.submittedAt": new Date(Date.now() - 400_000) });
    const by = await PayrollBatches.aggregate([{ $group: { _id: "$submissionStatus", n: { $sum: 1 } } }]);
    console.log(round, graceful, JSON.stringify(by), hmrc.received().length);
  }
  const w = start();
  for (let i = 0; i < 16; i++) { await click(); await delay(6000); }
  w.kill("SIGTERM"); console.log(await once(w, "exit"));
  const marks = hmrc.received().map(({ irMark }) => irMark);
  const all = await PayrollBatches.find().lean();
  const list = all.map((r) => {
    const nino = r.fpsJSON?.employeeData[0]?.nino;
    const at = hmrc.received().filter(({ xml }) => xml.includes(`<NINO>${nino}</NINO>`));
    return { s: r.submissionStatus, n: at.length, outcomes: at.map((a) => a.outcome), err: r.hmrc?.lastError, settling: r.hmrc?.settling, unsent: r.hmrc?.unsent };
  });
  console.log(JSON.stringify(list.map((x) => JSON.stringify(x)).reduce((m: Record<string, number>, k) => ({ ...m, [k]: (m[k] ?? 0) + 1 }), {}), null, 1));
  console.log("duplicates", marks.length - new Set(marks).size);
  console.log("left keys", await client.keys("bull:*"));
  console.log("inflight", await Employees.countDocuments({ "payrollIdInFlight.0": { $exists: true } }), "submitted", await Payrolls.countDocuments({ "hmrc.submitted": true }));
  client.disconnect();
  await closeQueues();
  await Promise.all([hmrc.stop(), redis.stop(), database.stop()]);
  expect(marks.length).toBe(new Set(marks).size);
}, 600_000);
