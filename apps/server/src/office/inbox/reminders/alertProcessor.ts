/** Runs an alert job: reads the record again, writes the item if the alert still holds, and plans the next. */
import type { ReminderAlertJob } from "@quorvex/contracts/queueJobs";
import { jobIdOf } from "@quorvex/rules/reminders/reminderNext";
import { DelayedError, type Job } from "bullmq";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { sync, type SyncOptions } from "./planReminder.ts";
import { type Alert, KINDS, readReminded } from "./reminderSources.ts";

/** A job may run this much before its time: the clocks of the API and the worker can differ. */
const EARLY_MS = 60_000;

export interface AlertOutcome {
  state: "created" | "raised" | "unchanged" | "no-agent" | "gone" | "changed" | "bad-job";
}

/** A task's job has no fixed time: it may be due anywhere inside its window. */
function isAlertOf(data: ReminderAlertJob, { job }: Alert): boolean {
  return jobIdOf(job) === jobIdOf(data) && (data.kind === "task" || job.at === data.at);
}

async function planNext(job: Job<ReminderAlertJob>, token?: string, options?: SyncOptions) {
  const next = await sync(job.data.kind, job.data.id, { ...options, fromJob: job.id });
  if (!next || jobIdOf(next) !== job.id) return;
  // A running job can't add its own id, so it delays itself.
  await job.updateData(next);
  await job.moveToDelayed(next.at, token);
  throw new DelayedError();
}

export async function alertProcessor(
  job: Job<ReminderAlertJob>,
  token?: string,
): Promise<AlertOutcome> {
  const { kind, id, at, taskKind } = job.data;
  if (!KINDS.includes(kind) || !isRecordId(id)) return { state: "bad-job" };
  const record = await readReminded(kind, id);
  const now = Date.now();
  const alert = record?.dueAlerts(now, EARLY_MS).find((due) => isAlertOf(job.data, due));
  if (!alert) {
    await planNext(job, token);
    return { state: record?.isLive ? "changed" : "gone" };
  }
  const written = await alert.write();
  // Failing the job makes the queue retry it.
  if (!written.ok && written.reason !== "no-agent") throw new Error(written.reason);
  await planNext(job, token, kind === "task" ? { after: now, firedKind: taskKind } : { after: at });
  return { state: written.ok ? written.state : "no-agent" };
}
