/**
 * Requests to send a pay run or an EPS. A request is stored before its job is queued: a job is lost if the database is away
 * when the worker takes it, if that worker is killed, or if Redis loses its last second.
 */
import type { AuditContext } from "@quorvex/contracts/queueJobs";
import { waitingSince } from "@quorvex/rules/rti/sendRequest";
import { logFor } from "../../platform/log.ts";
import { pick } from "../../platform/database/pick.ts";
import {
  recordsOf,
  type Submission,
  type SubmissionRef,
  type SubmissionType,
} from "../rti/lifecycle/submissionRecords.ts";
import { addEpsSubmitJob, addSubmitJob } from "./submissionQueues.ts";

function queue(
  type: SubmissionType,
  { _id, company }: SubmissionRef,
  auditContext: AuditContext,
): Promise<void> {
  const id = String(_id);
  const job = { companyId: String(company), auditContext, isRequested: true };
  return type === "fps"
    ? addSubmitJob({ batchId: id, ...job })
    : addEpsSubmitJob({ epsId: id, ...job });
}

/** `changed`: the record is no longer ready. `queueAway`: it still is, and the user can try again. */
export type Requested = "queued" | "changed" | "queueAway";

export async function requestSending(
  type: SubmissionType,
  { _id, company, hmrc }: Pick<Submission, "_id" | "company" | "hmrc">,
  auditContext: AuditContext,
): Promise<Requested> {
  const sendRequest = { at: new Date(), lastAttempt: hmrc?.submittedAt, auditContext };
  const { matchedCount } = await recordsOf(type).updateOne(
    { _id, company, submissionStatus: "ready" },
    {
      // An earlier attempt's error would look like this one's.
      $set: { "hmrc.sendRequest": sendRequest, "hmrc.lastError": null },
      $unset: { "hmrc.lastErrorCode": 1, "hmrc.detail": 1 },
    },
  );
  if (matchedCount === 0) return "changed";
  try {
    await queue(type, { _id, company }, auditContext);
    return "queued";
  } catch (error) {
    logFor(type).error(`${String(_id)} was not queued:`, error);
    await recordsOf(type).updateOne(
      { _id, company, "hmrc.sendRequest.at": sendRequest.at },
      { $set: { "hmrc.sendRequest": null } },
    );
    return "queueAway";
  }
}

/** Queues the records whose job was lost, and does nothing for the others. Throws if the queue is unavailable. */
export async function queueLostRequests(type: SubmissionType, madeBefore: Date): Promise<void> {
  const requested = await pick(recordsOf(type), ["company", "submissionStatus", "hmrc"])
    .find({ submissionStatus: "ready", "hmrc.sendRequest.at": { $lt: madeBefore } })
    // In the order in which their users sent them. It also makes the database choose this field's index.
    .sort({ "hmrc.sendRequest.at": 1 });
  for (const record of requested) {
    const { sendRequest } = record.hmrc ?? {};
    if (sendRequest && waitingSince(record) !== null)
      await queue(type, record, sendRequest.auditContext);
  }
}
