/**
 * Sends a ready record to HMRC, exactly once. A failure before sending resets the record. After sending, it
 * stays `submitting` until HMRC responds or a user resolves it.
 */
import type { AuditContext } from "@quorvex/contracts/queueJobs";
import { hasDatabaseBeenAway } from "../../../platform/database/connection.ts";
import { logFor, messageOf } from "../../../platform/log.ts";
import { settings } from "../../../platform/settings.ts";
import { COMPANY_TRANSFERRING, isCompanyLocked } from "../../../core/transferLock/transferLock.ts";
import { hmrcOutcome, submissionChanged } from "../hmrcNotify.ts";
import { isStopping } from "../stopping.ts";
import type { SubmitAnswer } from "../transport/classify.ts";
import type { SubmitResult } from "./results.ts";
import { type FinalAnswer, takeFinalAnswer } from "./settleAnswer.ts";
import type { Preparation, SubmissionKind } from "./submissionKind.ts";
import { find, type Submission } from "./submissionRecords.ts";
import {
  acknowledge,
  attemptOf,
  claim,
  type Fields,
  LONG_PATIENCE_MS,
  openForSending,
  takeBack,
} from "./transitions.ts";

async function release<R extends Submission>(kind: SubmissionKind<R>, record: R): Promise<void> {
  await kind.release(record).catch((error: unknown) => {
    // Only logged: code that needs the payroll IDs checks for itself whether this run is in flight.
    logFor(kind.type).error("payroll ID release failed:", error);
  });
}

/** The message never reached HMRC: reset the submission to `ready` and notify the company's users. */
export async function putBack<R extends Submission>(
  kind: SubmissionKind<R>,
  record: Submission,
  { reason, proof, actorId }: { reason: string; proof?: Fields; actorId?: string },
): Promise<void> {
  const fields = kind.notSent(reason);
  const ready = await takeBack<R>(kind.type, record, "ready", { fields, proof });
  if (!ready) return;
  await release(kind, ready);
  await hmrcOutcome(kind.type, ready, "sendError", { actorId });
}

/**
 * True if the database was away during this attempt: its failure says nothing about the submission then. Users are told of it
 * only once their request has waited for long.
 */
async function metOutage({ hmrc }: Submission): Promise<boolean> {
  const { submittedAt, sendRequest } = hmrc ?? {};
  if (!submittedAt || !sendRequest) return false;
  const waitedMs = Date.now() - new Date(sendRequest.at).getTime();
  return waitedMs < settings().SENDING_MS && hasDatabaseBeenAway(new Date(submittedAt));
}

/** Resets the submission to `ready` without a notification: the caller keeps the job. */
async function interrupt<R extends Submission>(
  kind: SubmissionKind<R>,
  record: R,
): Promise<SubmitResult> {
  const { submittedAt: lastAttempt, sendRequest } = record.hmrc ?? {};
  const fields = sendRequest ? { "hmrc.sendRequest": { ...sendRequest, lastAttempt } } : {};
  const ready = await takeBack<R>(kind.type, record, "ready", { fields });
  if (ready) await release(kind, ready);
  return { state: "interrupted" };
}

async function notSent<R extends Submission>(
  kind: SubmissionKind<R>,
  record: R,
  reason: string,
  { actorId }: AuditContext,
): Promise<SubmitResult> {
  if (isStopping() || (await metOutage(record))) return interrupt(kind, record);
  await putBack(kind, record, { reason, actorId });
  return { state: "submit_error", message: reason };
}

async function prepare<R extends Submission>(
  kind: SubmissionKind<R>,
  record: R,
): Promise<Preparation> {
  // Checked after the claim: either the company transfer sees the claim, or the claim sees the transfer.
  if (await isCompanyLocked(String(record.company))) throw new Error(COMPANY_TRANSFERRING.en);
  return kind.prepare(record);
}

/** The last check before sending. Once it passes, HMRC may have the message even if this process crashes. */
async function lastLook<R extends Submission>(
  { type }: SubmissionKind<R>,
  record: R,
  fields: Fields,
): Promise<void> {
  if (!(await openForSending(type, record, fields))) throw new Error("it was taken back meanwhile");
  const preparedForMs = Date.now() - new Date(record.hmrc?.submittedAt ?? 0).getTime();
  // Leave half of SENDING_MS for the request: after SENDING_MS a user may declare the message not sent.
  if (preparedForMs > settings().SENDING_MS / 2) throw new Error("the preparation took too long");
  if (isStopping()) throw new Error("the process is about to end");
}

type Acknowledged = Extract<SubmitAnswer, { state: "pending" }>;

/** The poll job carries the acknowledgement, in case it could not be stored on the record. */
function acknowledged(
  { hmrc }: Submission,
  { correlationId, pollUrl, pollInterval }: Omit<Acknowledged, "state" | "raw">,
) {
  const submittedAt = hmrc?.submittedAt ?? new Date();
  const acknowledgement = { correlationId, pollUrl, submittedAt };
  return { state: "pending", pollInterval, correlationId, acknowledgement } as const;
}

async function takeAcknowledgement<R extends Submission>(
  { type }: SubmissionKind<R>,
  record: R,
  answer: Acknowledged,
): Promise<SubmitResult> {
  const result = acknowledged(record, answer);
  try {
    const pending = await acknowledge(type, record, result.acknowledgement, LONG_PATIENCE_MS);
    if (pending) void submissionChanged(type, pending);
  } catch (error) {
    const what = `${String(record._id)} is at HMRC as ${answer.correlationId}`;
    logFor(type).error(`${what}, which isn't stored yet:`, error);
  }
  return result;
}

async function takeOutcome<R extends Submission>(
  kind: SubmissionKind<R>,
  record: R,
  answer: FinalAnswer,
  auditContext: AuditContext,
): Promise<SubmitResult> {
  const how = { from: attemptOf(record), auditContext, patienceMs: LONG_PATIENCE_MS };
  const { correlationId } = answer;
  try {
    await takeFinalAnswer(kind, record, answer, how);
  } catch (error) {
    if (!correlationId) throw error;
    // HMRC repeats an immediate answer when polled.
    return acknowledged(record, { correlationId, pollUrl: "", pollInterval: null });
  }
  if (correlationId) void kind.transport.delete(correlationId);
  return answer.state === "accepted"
    ? { state: "accepted" }
    : { state: "rejected", hmrcErrors: answer.hmrcErrors };
}

async function takeAnswer<R extends Submission>(
  kind: SubmissionKind<R>,
  record: R,
  answer: SubmitAnswer,
  auditContext: AuditContext,
): Promise<SubmitResult> {
  switch (answer.state) {
    case "pending":
      return takeAcknowledgement(kind, record, answer);
    case "accepted":
    case "rejected":
      return takeOutcome(kind, record, answer, auditContext);
    case "submit_error":
      return notSent(kind, record, answer.message, auditContext);
    case "submit_unknown": {
      const id = String(record._id);
      logFor(kind.type).error(`${id} may or may not be at HMRC: ${answer.message}`);
      return answer;
    }
  }
}

/** A record that was changed after its user sent it waits for another press. */
const STILL_REQUESTED: Fields = { "hmrc.sendRequest.at": { $ne: null } };

export async function claimAndSubmit<R extends Submission>(
  kind: SubmissionKind<R>,
  id: string,
  companyId: string,
  auditContext: AuditContext = {},
  isRequested = false,
): Promise<SubmitResult> {
  const ref = { _id: id, company: companyId };
  const found = await find<R>(kind.type, ref);
  if (!found) return { state: "not_found" };
  if (await kind.mustWait(found)) return { state: "waiting" };
  const claimable = { ...kind.claimable, ...(isRequested && STILL_REQUESTED) };
  const record = await claim<R>(kind.type, ref, claimable);
  if (!record) return { state: "noop" };

  let message: Preparation;
  try {
    message = await prepare(kind, record);
  } catch (error) {
    return notSent(kind, record, messageOf(error), auditContext);
  }
  if ("refused" in message) {
    // A check that can't read the records refuses, too.
    if (await metOutage(record)) return interrupt(kind, record);
    const draft = await takeBack(kind.type, record, "draft", { fields: message.refused });
    const { actorId } = auditContext;
    if (draft) await hmrcOutcome(kind.type, draft, "changed", { actorId });
    return { state: "changed" };
  }

  const { build, fields } = message;
  const answer = await kind.transport.submit({
    build,
    lastLook: () => lastLook(kind, record, fields),
  });
  // In parallel, so that the audit log doesn't delay storing an answer that only this process has.
  const [result] = await Promise.all([
    takeAnswer(kind, record, answer, auditContext),
    kind.transport.auditSubmission(answer, auditContext),
  ]);
  return result;
}
