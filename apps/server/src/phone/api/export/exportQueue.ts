/** The queue between a person's request for their data and the worker that packs it. */
import { randomBytes } from "node:crypto";
import type { Queue } from "bullmq";
import { logFor } from "../../../platform/log.ts";
import { addWithTimeout, producerQueue } from "../../../platform/redis/queues.ts";
import { settings } from "../../../platform/settings.ts";
import { refusal } from "../frame/refusals.ts";

export const EXPORT_QUEUE = "mobile-export";

/** The worker reads the account's address and state itself, so Redis holds no personal data. */
export interface ExportJob {
  accountId: string;
  exportId: string;
}

export function exportQueue(): Queue<ExportJob> {
  return producerQueue(EXPORT_QUEUE, { attempts: 3, removeOnComplete: 100, removeOnFail: 200 });
}

/** Refuses unless the queue has confirmed the job. Every call tries the queue afresh. */
export async function enqueue(accountId: string): Promise<void> {
  const exportId = randomBytes(8).toString("hex");
  try {
    await addWithTimeout(
      exportQueue(),
      "export",
      { accountId, exportId },
      { jobId: `export-${accountId}-${exportId}` },
      settings().MOBILE_QUEUE_ADD_TIMEOUT_MS,
    );
  } catch (error) {
    logFor("mobile export").error("enqueue failed:", error);
    throw refusal("exportUnavailable");
  }
}
