/** The worker's periodic jobs: repeatable jobs on the queue `notif-schedule`, in London time. */
import { QUEUES } from "@quorvex/contracts/queueJobs";
import type { Job, Queue } from "bullmq";
import { withLock } from "../../platform/redis/lock.ts";
import { logFor } from "../../platform/log.ts";
import { addWithTimeout, producerQueue } from "../../platform/redis/queues.ts";
import { within } from "../../platform/limits/timeLimit.ts";

export const SCHEDULE_QUEUE = QUEUES.schedule;
export const TZ = "Europe/London";
const MINUTE_MS = 60_000;
const REFRESH_MS = 10 * MINUTE_MS;
const REDIS_TIMEOUT_MS = 5_000;

interface Schedule {
  id: string;
  pattern: string;
  /** Run under a lock of the job's name, so that two workers overlapping in a restart don't both run it. */
  lockMs?: number;
  /** Also run this long after the worker starts. */
  bootDelayMs?: number;
}

export const JOBS = [
  // Takes its lock itself, because the rescan after an acceptance shares it.
  { id: "companies", pattern: "0 * * * *", bootDelayMs: 20_000 },
  { id: "hmrc-sweep", pattern: "*/5 * * * *" },
  {
    id: "reminders-reconcile",
    pattern: "*/15 * * * *",
    lockMs: 14 * MINUTE_MS,
    bootDelayMs: 5_000,
  },
  { id: "presence-sample", pattern: "*/5 * * * *" },
  { id: "support-deliver", pattern: "* * * * *" },
  { id: "transfers-sweep", pattern: "*/5 * * * *", lockMs: 4 * MINUTE_MS },
  { id: "unverified-cleanup", pattern: "30 3 * * *", lockMs: 30 * MINUTE_MS },
  { id: "uploads-cleanup", pattern: "0 4 * * *", lockMs: 30 * MINUTE_MS },
] as const satisfies readonly Schedule[];

const SCHEDULES: readonly Schedule[] = JOBS;

/** What each job does. The worker process supplies it, since some of the work lives in later folders. */
export type ScheduledWork = Partial<Record<(typeof JOBS)[number]["id"], () => Promise<object>>>;

export function scheduleQueue(): Queue {
  return producerQueue(SCHEDULE_QUEUE, { attempts: 1, removeOnComplete: true, removeOnFail: true });
}

/** Rewriting an unchanged scheduler would drop a tick that fell due while the worker was busy or down. */
export async function writeSchedulers(): Promise<void> {
  const queue = scheduleQueue();
  for (const { id, pattern } of JOBS) {
    const stored = await within(REDIS_TIMEOUT_MS, "scheduler read", queue.getJobScheduler(id));
    if (stored?.pattern === pattern && stored.tz === TZ) continue;
    const written = queue.upsertJobScheduler(id, { pattern, tz: TZ }, { name: id, data: {} });
    await within(REDIS_TIMEOUT_MS, "scheduler write", written);
  }
}

let refreshTimer: NodeJS.Timeout | undefined;

function refresh(): void {
  writeSchedulers().catch((error: unknown) => {
    logFor(SCHEDULE_QUEUE).error("schedulers not refreshed:", error);
  });
}

/** Rejects when Redis is down. The refresh timer then writes the schedulers later, as it does after a data loss. */
export async function install(): Promise<void> {
  refreshTimer ??= setInterval(refresh, REFRESH_MS).unref();
  await writeSchedulers();
  for (const { id, bootDelayMs: delay } of SCHEDULES) {
    // The fixed id keeps quick restarts from stacking these jobs.
    const options = { jobId: `boot-${id}`, delay };
    if (delay) await addWithTimeout(scheduleQueue(), id, { boot: true }, options);
  }
}

export function stop(): void {
  clearInterval(refreshTimer);
  refreshTimer = undefined;
}

export function scheduleProcessor(work: ScheduledWork) {
  return async ({ name }: Pick<Job, "name">): Promise<object> => {
    const job = JOBS.find(({ id }) => id === name);
    const run = job && work[job.id];
    if (!run) return { unknown: name };
    return "lockMs" in job ? withLock(job.id, job.lockMs, run) : run();
  };
}
