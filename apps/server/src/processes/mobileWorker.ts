/** Entry of the mobile worker: pushes, data exports, request reminders and payslip publication. */
import {
  PHONE_QUEUES,
  type PublishJob,
  type PushJob,
  type RequestReminderJob,
} from "@quorvex/contracts/phoneEvents";
import type { Job, WorkerOptions } from "bullmq";
import { EXPORT_QUEUE } from "../phone/api/export/exportQueue.ts";
import { processExport } from "../phone/api/export/processExport.ts";
import { backoffFor, type Delivery, deliverNotification } from "../phone/push/deliver.ts";
import { publishBatch } from "../phone/services/publication/publish.ts";
import { markUnmarkedChats } from "../phone/services/chat/unmarkedChats.ts";
import { reconcile } from "../phone/services/publication/reconcile.ts";
import { runReminderJob, sweepReminders } from "../phone/services/requests/reminders.ts";
import { consume, type Consumer } from "../platform/redis/consumers.ts";
import { logFor } from "../platform/log.ts";
import { settings } from "../platform/settings.ts";
import { finishWork } from "./finishWork.ts";
import { closeConnections, configureMobileProcess, openConnections } from "./mobileProcess.ts";
import { runProcess } from "./runProcess.ts";

const log = logFor("mobile worker");
const REMINDER_SWEEP_MS = 5 * 60_000;
const DAY_MS = 24 * 60 * 60_000;
/** Shorter than the process manager's time limit for a stop. */
const MAIL_LIMIT_MS = 25_000;

async function processPush({ data }: Job<PushJob>): Promise<Delivery> {
  const delivery = await deliverNotification(data.notificationId);
  if (delivery.failed > 0) throw new Error(`push_retryable:${delivery.failed}`);
  return delivery;
}

const processPublish = ({ data }: Job<PublishJob>) => publishBatch(data.batchId, data.by);
const processReminder = ({ data }: Job<RequestReminderJob>) => runReminderJob(data);

function consumer(
  queue: string,
  processor: Consumer["processor"],
  options: Partial<WorkerOptions>,
): Consumer {
  return { logTag: `mobile worker:${queue}`, queue, processor, options };
}

const CONSUMERS = [
  // The queue counts the attempts made, so it passes 1 before the first retry.
  consumer(PHONE_QUEUES.push, processPush, {
    concurrency: 20,
    settings: { backoffStrategy: (attemptsMade) => backoffFor(attemptsMade - 1) },
  }),
  consumer(PHONE_QUEUES.publish, processPublish, { concurrency: 5 }),
  consumer(PHONE_QUEUES.reminders, processReminder, { concurrency: 5 }),
  consumer(EXPORT_QUEUE, processExport, { concurrency: 2 }),
];

/** Runs the work now and then at every period. Returns the function that stops it, after the run under way. */
function repeat(
  name: string,
  periodMs: number,
  work: () => Promise<unknown>,
): () => Promise<unknown> {
  const run = (label: string) => work().catch((error: unknown) => log.error(`${label}:`, error));
  let running = run(`cold ${name}`);
  const timer = setInterval(() => {
    running = running.then(() => run(name));
  }, periodMs);
  return () => {
    clearInterval(timer);
    return running;
  };
}

await runProcess(async () => {
  await openConnections(configureMobileProcess(), (error) => log.error("db:", error));
  const consumers = consume(CONSUMERS);
  const stopTimers = [
    repeat("reconcile", settings().MOBILE_RECONCILE_MS, () => reconcile()),
    repeat("reminder sweep", REMINDER_SWEEP_MS, () => sweepReminders()),
    repeat("unmarked chats", DAY_MS, () => markUnmarkedChats()),
  ];
  log.info(
    `hazır — mobile-push + mobile-publish + mobile-reminders + pusula uzlaştırıcı (worker sayısı ${CONSUMERS.length})`,
  );
  return async () => {
    const jobs = Promise.all([consumers.close(), ...stopTimers.map((stop) => stop())]);
    await finishWork(jobs, MAIL_LIMIT_MS);
    await closeConnections();
  };
});
