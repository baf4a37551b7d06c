/** The worker's part in the inbox: reminders, schedules and the answers of the support staff. */
import { alertProcessor } from "../office/inbox/reminders/alertProcessor.ts";
import { REMINDER_QUEUE } from "../office/inbox/reminders/reminderQueue.ts";
import { stopRescans } from "../office/inbox/scanner/scanRuns.ts";
import { listen } from "../office/inbox/supportDelivery.ts";
import { closePresenceStore } from "../office/live/presence/presenceStore.ts";
import * as schedule from "../office/schedule/schedule.ts";
import { consume, type RunningConsumers } from "../platform/redis/consumers.ts";
import { closeLocks } from "../platform/redis/lock.ts";
import { logFor } from "../platform/log.ts";
import { makeWorkerConnection } from "../platform/redis/queues.ts";
import { SCHEDULED_WORK } from "./scheduledWork.ts";

export function startOfficeWork(): RunningConsumers {
  const consumers = consume<object>([
    {
      logTag: "fps-worker:reminders",
      queue: REMINDER_QUEUE,
      processor: alertProcessor,
      options: { concurrency: 4, lockDuration: 60_000 },
    },
    {
      logTag: "fps-worker:notif-schedule",
      queue: schedule.SCHEDULE_QUEUE,
      processor: schedule.scheduleProcessor(SCHEDULED_WORK),
      options: { concurrency: 1, lockDuration: 120_000 },
    },
  ]);
  schedule.install().catch((error: unknown) => {
    logFor("fps-worker").error("notification schedule not installed (retried in 10 min):", error);
  });
  const stopSupportDelivery = listen(makeWorkerConnection());
  return {
    async close() {
      schedule.stop();
      await Promise.all([consumers.close(), stopSupportDelivery(), stopRescans()]);
      closeLocks();
      closePresenceStore();
    },
  };
}
