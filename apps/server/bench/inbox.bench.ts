/** The worker's first scan of a day, the dashboard of a large account, and the latency of a live event. */
import { readFileSync } from "node:fs";
import { setTimeout as delay } from "node:timers/promises";
import { Types } from "mongoose";
import { raise } from "../src/core/notifications/notify.ts";
import { closeEmitter } from "../src/core/realtime/toRooms.ts";
import { addSubmitJob } from "../src/hmrc/submissionQueues/submissionQueues.ts";
import { getSummary } from "../src/office/dashboard/summary.ts";
import { scheduleQueue } from "../src/office/schedule/schedule.ts";
import { scopeOf } from "../src/office/viewer.ts";
import { closeQueues } from "../src/platform/redis/queues.ts";
import { PayrollBatches } from "../src/records/payRuns/payrollBatches.ts";
import { Payrolls } from "../src/records/payRuns/payrolls.ts";
import { Companies } from "../src/records/workforce/companies.ts";
import { Employees } from "../src/records/workforce/employees.ts";
import { startApiProcess } from "../test/apiProcess.ts";
import { startTestDatabase } from "../test/database.ts";
import { startTestHmrc } from "../test/hmrc.ts";
import { connect, disconnectAll } from "../test/live.ts";
import { makeUser, signedIn } from "../test/people.ts";
import { countQueries } from "../test/queryCount.ts";
import { startTestRedis } from "../test/redis.ts";
import { payReportably, reportableEmployee, reportingCompany } from "../test/reportableRuns.ts";
import { type ServerProcess, spawnServer } from "../test/serverProcess.ts";
import { loadTestSettings } from "../test/settings.ts";
import { READY } from "../test/workerProcess.ts";
import { compared, inMs, type Report, sameReads, underMb } from "./report.ts";
import { elapsedMs } from "./timing.ts";

/**
 * Measures a worker's scan while a pay run is being submitted, the reads and time of a dashboard
 * summary, and the time from raising a notice to its frame on a socket. withServers starts Redis
 * and a database, passes their addresses to the measurement and clears up afterwards, also when it
 * fails. Each scan gets new servers, because the second would otherwise find the first one's
 * companies as well. The dashboard and the signals share a pair, with a separate owner for each
 * dashboard size.
 */
const STAFF = 5;
/** Month 6 has no run, so every company has deadline notifications on the benchmark's day, 26 October. */
const PAYDAYS = ["2026-04-28", "2026-05-28", "2026-06-28", "2026-07-28", "2026-08-28"];
const SIGNALS = 200;
/** The production heap limit, from ecosystem.config.cjs. */
const WORKER_FLAGS = ["--max-old-space-size=200", "--max-semi-space-size=16"];

type Environment = Record<"MONGODB_URI" | "REDIS_URL", string>;

async function withServers<T>(measure: (environment: Environment) => Promise<T>): Promise<T> {
  const redis = await startTestRedis();
  // The settings carry the address of Redis, so Redis has to be running before they are loaded.
  loadTestSettings({ REDIS_URL: redis.url });
  const database = await startTestDatabase();
  try {
    return await measure({ MONGODB_URI: database.uri, REDIS_URL: redis.url });
  } finally {
    // The queues and the emitter talk to Redis, so they close before it stops.
    await Promise.all([closeQueues(), closeEmitter()]);
    await Promise.all([database.stop(), redis.stop()]);
  }
}

async function until(isDone: () => unknown): Promise<void> {
  // Looks again 20 ms after each failed check, so a time that ends here can be about that much too
  // long.
  while (!(await isDone())) await delay(20);
}

/** Raw inserts with only the fields that scans and cards read. One employee lacks an NI number. */
async function addCompanies(agentId: Types.ObjectId, count: number): Promise<void> {
  // A company comes to 36 documents: itself, 5 employees, 5 runs and 5 × 5 payrolls. The scan of
  // 2,000 companies therefore has 72,000 of them to deal with.
  for (let made = 0; made < count; made += 1) {
    const company = new Types.ObjectId();
    const staff = Array.from({ length: STAFF }, (_, index) => ({
      _id: new Types.ObjectId(),
      companyId: company,
      status: "active",
      payrollType: "M1",
      dateOfBirth: new Date("1990-01-01"),
      nicNumber: index === 0 ? "" : "AB123456C",
    }));
    const runs = PAYDAYS.map((payDate) => ({
      company,
      payDate,
      batchId: `${company.toHexString()}-${payDate}`,
      submissionStatus: "accepted",
    }));
    const payrolls = runs.flatMap(({ batchId, payDate }) =>
      staff.map(({ _id }) => ({
        company,
        employee: _id,
        multiPayrollId: batchId,
        payment: { paymentDate: payDate },
      })),
    );
    // The ids were made above and not by the inserts, so the four can refer to each other's
    // documents and still run at the same time.
    await Promise.all([
      Companies.collection.insertOne({
        _id: company,
        agentId,
        companyName: `Client ${made}`,
        status: "active",
      }),
      Employees.collection.insertMany(staff),
      PayrollBatches.collection.insertMany(runs),
      Payrolls.collection.insertMany(payrolls),
    ]);
  }
}

function peakMegabytes({ child }: ServerProcess): number {
  // The peak doesn't fall when memory is freed, so the later of two readings covers the whole life
  // of the worker up to then. The process must still be running, or the file is gone.
  const status = readFileSync(`/proc/${child.pid}/status`, "utf8");
  return Math.round(Number(/^VmHWM:\s*(\d+) kB$/mu.exec(status)?.[1]) / 1024);
}

/** Returns the scan's time. A pay run is submitted as soon as the scan has been asked for. */
async function benchScan(size: number, environment: Environment, report: Report): Promise<number> {
  await addCompanies((await makeUser())._id, size);
  const { company } = await reportingCompany();
  const { run } = await payReportably(company, "2026-10-30", [
    { employee: await reportableEmployee(company) },
  ]);
  const hmrc = await startTestHmrc();
  // The environment is spread last, so its database and Redis addresses win over equal names in
  // HMRC's settings.
  const worker = spawnServer("worker", { ...hmrc.settings, ...environment }, WORKER_FLAGS);
  try {
    // The first memory reading waits for this, so that it includes the worker's start but not the
    // scan.
    await until(() => worker.printed().includes(READY));
    const idleMegabytes = peakMegabytes(worker);
    await scheduleQueue().add("companies", {});
    // Both clocks start together once the scan is queued, so the submission competes with it. The
    // scan ends with its line in the worker's output, the submission with the status in the
    // database.
    const [scanMs, submissionMs] = await Promise.all([
      elapsedMs(() => until(() => worker.printed().includes("[notif-scan] employees {"))),
      elapsedMs(async () => {
        await addSubmitJob({ batchId: run.id, companyId: company.id, auditContext: {} });
        await until(() => PayrollBatches.exists({ _id: run._id, submissionStatus: "accepted" }));
      }),
    ]);
    const peak = peakMegabytes(worker);
    report(
      `a submission during the scan of ${size.toLocaleString("en-GB")} companies`,
      inMs(submissionMs),
    );
    report(
      "the worker's peak memory: before, after",
      `${idleMegabytes} MB, ${peak} MB`,
      underMb(peak, 300),
    );
    return scanMs;
  } finally {
    // The worker goes before the HMRC server that it calls. Its memory has been read by now.
    worker.child.kill("SIGKILL");
    await hmrc.stop();
  }
}

async function benchSummary(size: number): Promise<{ ms: number; reads: number }> {
  const owner = await makeUser();
  await addCompanies(owner._id, size);
  const summary = async () => {
    // Finding the scope is part of the summary here, so its reads and its time count too.
    const scope = await scopeOf(owner.id);
    return scope && getSummary(scope);
  };
  // This call counts the reads and the next one takes the time, so the counting doesn't slow the
  // timed call. An empty count throws, because the sum has no starting value.
  const reads = Object.values(await countQueries(summary)).reduce((sum, count) => sum + count);
  return { ms: await elapsedMs(summary), reads };
}

/** This process has no socket server, so it sends through Redis as the worker does. */
async function benchSignal(environment: Environment, report: Report): Promise<void> {
  const api = await startApiProcess(environment.MONGODB_URI, environment);
  try {
    const { token, user } = await signedIn("agent");
    const { socket } = await connect(api.url, token);
    const times: number[] = [];
    for (let sent = 0; sent < SIGNALS; sent += 1) {
      // The listener is in place before the notice is raised; a frame that came earlier would be
      // missed, and the wait would not end. Each signal waits for its frame before the next is
      // sent.
      const frame = new Promise((resolve) => {
        socket.once("notification:new", resolve);
      });
      const notice = {
        agentId: user._id,
        dedupeKey: `k${sent}`,
        code: "p60Due",
        channel: "deadline.yearend",
      } as const;
      times.push(await elapsedMs(() => Promise.all([raise(notice), frame])));
    }
    // With 200 times the indexes are 100 and 190, counted from 0. SIGNALS times the share must be
    // a whole number: a fraction finds no element and shows as 0.
    const percentile = (share: number) =>
      inMs(times.toSorted((a, b) => a - b)[SIGNALS * share] ?? 0);
    report(
      "from raise to the frame at a client: median, 95%",
      `${percentile(0.5)}, ${percentile(0.95)}`,
    );
  } finally {
    disconnectAll();
    await api.kill();
  }
}

export default async function benchInbox(report: Report): Promise<void> {
  const small = await withServers((environment) => benchScan(200, environment, report));
  const large = await withServers((environment) => benchScan(2_000, environment, report));
  // Linear growth would give 10, so 12 leaves a fifth for noise.
  report("the day's first scan of 200 companies, and of 2,000", ...compared(small, large, 12));
  await withServers(async (environment) => {
    const [few, many] = [await benchSummary(5), await benchSummary(500)];
    report("the dashboard of 5 companies, and of 500", ...sameReads(few.reads, many.reads));
    report("its time", `${inMs(few.ms)}, ${inMs(many.ms)}`);
    await benchSignal(environment, report);
  });
}
