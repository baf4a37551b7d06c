/**
 * Warns the desktop, once, about a request that nobody has answered for two working days. A delayed job fires
 * at the due time; a sweep finds the requests whose job was lost.
 */
import { PHONE_QUEUES, type RequestReminderJob } from "@quorvex/contracts/phoneEvents";
import { OPEN_STATUSES } from "@quorvex/contracts/serviceRequest";
import { bestEffortQueue } from "../../../platform/redis/bestEffortQueue.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { logged } from "../../../platform/log.ts";
import { type ServiceRequest, ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { log, tellDesktop } from "./notices.ts";
import { resolveIfAnswered } from "./waitingNotices.ts";

export type ReminderResult =
  | { reminded: string; ref: string }
  | { skipped: "bad_id" | "not_due" }
  | { skipped: "raise_failed"; ref: string };

const addReminderJob = bestEffortQueue<RequestReminderJob>({
  queue: PHONE_QUEUES.reminders,
  jobName: "remind",
  log,
  failure: "enqueue reminder failed:",
});

/** Nobody waits for the queue. */
export function scheduleReminder({ _id, remindAt }: ServiceRequest): void {
  const requestId = String(_id);
  const delay = Math.max((remindAt?.getTime() ?? 0) - Date.now(), 0);
  void addReminderJob({ requestId }, { jobId: `reminder-${requestId}`, delay });
}

function unanswered(dueBy: Date | undefined) {
  return {
    status: { $in: OPEN_STATUSES },
    firstResponseAt: null,
    remindedAt: null,
    remindAt: dueBy ? { $lte: dueBy } : { $ne: null },
  };
}

/** Without `dueBy` it reminds at once, whenever the reminder is due. */
export async function runReminder(requestId: unknown, dueBy?: Date): Promise<ReminderResult> {
  if (!isRecordId(requestId)) return { skipped: "bad_id" };
  const request = await ServiceRequests.findOne({ _id: requestId, ...unanswered(dueBy) })
    .select("-thread -payload")
    .lean();
  if (!request) return { skipped: "not_due" };
  const { ref, remindAt, reopenedAt } = request;
  // A reopened request has the same key: only a higher stage alerts the desktop again.
  const raised = await tellDesktop(request, "request.reminder", {
    severity: "warning",
    stage: reopenedAt ? 2 : 1,
  });
  if (!raised.ok) return { skipped: "raise_failed", ref };
  // Marked after the notice, so that a failed notice stays due. A failed mark only repeats the same notice.
  const marked = await ServiceRequests.findOneAndUpdate(
    { _id: requestId, remindedAt: null, remindAt },
    { $set: { remindedAt: new Date() } },
    { timestamps: false, returnDocument: "after" },
  )
    .select("-thread -payload")
    .lean()
    .catch(logged("requests", "reminder not marked as sent:", null));
  await resolveIfAnswered(marked);
  return { reminded: requestId, ref };
}

/** For the queue's consumer. A job from before a reopen fires too early, and is skipped. */
export function runReminderJob({ requestId }: RequestReminderJob): Promise<ReminderResult> {
  return runReminder(requestId, new Date());
}

export async function sweepReminders({ now = new Date(), limit = 200 } = {}): Promise<{
  scanned: number;
  reminded: number;
}> {
  const due = await ServiceRequests.find(unanswered(now)).select("_id").limit(limit).lean();
  let reminded = 0;
  for (const { _id } of due) {
    if ("reminded" in (await runReminder(String(_id), now))) reminded += 1;
  }
  return { scanned: due.length, reminded };
}
