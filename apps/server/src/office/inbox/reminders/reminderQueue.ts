/** The queue `reminders`. Each record has at most one waiting job: the job of its next alert. */
import { QUEUES, type ReminderAlertJob, type ReminderKind } from "@quorvex/contracts/queueJobs";
import { DAY_MS, MINUTE_MS } from "@quorvex/rules/reminders/londonTime";
import { jobIdOf } from "@quorvex/rules/reminders/reminderNext";
import type { Queue } from "bullmq";
import type { Redis } from "ioredis";
import { connectionOf, producerQueue } from "../../../platform/redis/queues.ts";
import { connected } from "../../../platform/redis/redisClients.ts";
import { within } from "../../../platform/limits/timeLimit.ts";

export const REMINDER_QUEUE = QUEUES.reminders;
const REDIS_TIMEOUT_MS = 5_000;

export function reminderQueue(): Queue<ReminderAlertJob> {
  return producerQueue(REMINDER_QUEUE, {
    attempts: 3,
    backoff: { type: "exponential", delay: 30_000 },
    removeOnComplete: true,
    // A failed job must not keep its id: the catch-up writes its alert.
    removeOnFail: true,
  });
}

/** The key that holds the id of the record's current job. */
function currentJobKey(kind: ReminderKind, id: string): string {
  return `rem:cur:${kind}:${id}`;
}

/** Every call has a time limit: the queue waits for ever when Redis was never up. */
function call<T>(
  command: (queue: Queue<ReminderAlertJob>, redis: Redis) => Promise<T>,
): Promise<T> {
  const queue = reminderQueue();
  const result = connected(connectionOf(queue)).then((redis) => command(queue, redis));
  return within(REDIS_TIMEOUT_MS, "reminders: Redis", result);
}

const jobWithId = (jobId: string) => call((queue) => queue.getJob(jobId));

/** A running job can't be removed. That is harmless: every job checks its record before it writes. */
async function removeJob(jobId: string): Promise<void> {
  await call((queue) => queue.remove(jobId)).catch(() => {});
}

async function addJob(alert: ReminderAlertJob): Promise<void> {
  const jobId = jobIdOf(alert);
  // An event's job keeps its id when only the alert's lead time changes.
  const waiting = await jobWithId(jobId);
  if (waiting && waiting.data.at !== alert.at) await removeJob(jobId);
  const delay = Math.max(0, alert.at - Date.now());
  await call((queue) => queue.add("alert", alert, { jobId, delay }));
}

/** Makes `next` the record's only job. The running job `fromJob` is neither removed nor added. */
export async function replaceJob(
  kind: ReminderKind,
  id: string,
  next: ReminderAlertJob | null,
  fromJob?: string,
): Promise<void> {
  const key = currentJobKey(kind, id);
  const nextId = next && jobIdOf(next);
  const oldId = await call((_queue, redis) => redis.get(key));
  if (oldId && oldId !== nextId && oldId !== fromJob) await removeJob(oldId);
  if (next && nextId) {
    if (nextId !== fromJob) await addJob(next);
    const ttlMs = Math.round(Math.max(MINUTE_MS, next.at - Date.now() + 2 * DAY_MS));
    await call((_queue, redis) => redis.set(key, nextId, "PX", ttlMs));
  } else if (oldId) {
    await call((_queue, redis) => redis.del(key));
  }
}

/** True when this alert is queued for its time, or an earlier alert of the record is still due or retrying. */
export async function hasJob(alert: ReminderAlertJob): Promise<boolean> {
  const own = await jobWithId(jobIdOf(alert));
  if (own) return own.data.at === alert.at;
  const currentId = await call((_queue, redis) => redis.get(currentJobKey(alert.kind, alert.id)));
  return currentId !== null && (await jobWithId(currentId)) !== undefined;
}
