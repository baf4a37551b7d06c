/** Handles HMRC's final answer: stores it on the record first, then settles it (applies its side effects). */
import type { AuditContext } from "@quorvex/contracts/queueJobs";
import type { QueryFilter } from "mongoose";
import { logFor } from "../../../platform/log.ts";
import { hmrcOutcome } from "../hmrcNotify.ts";
import type { SubmitAnswer } from "../transport/classify.ts";
import { readAnswer } from "../transport/readAnswer.ts";
import type { SubmissionKind } from "./submissionKind.ts";
import { recordsOf, type Submission, WITHOUT_MESSAGE } from "./submissionRecords.ts";
import { finish, settled } from "./transitions.ts";

export type FinalAnswer = Extract<SubmitAnswer, { state: "accepted" | "rejected" }>;

/** Stored responses are truncated; the beginning holds the outcome. */
const LONGEST_KEPT = 20_000;

/**
 * Applies the side effects of HMRC's answer. Idempotent. After a failure the record keeps `hmrc.settling`, so
 * this is retried later.
 */
export async function settle<R extends Submission>(
  kind: SubmissionKind<R>,
  record: R,
  auditContext: AuditContext,
): Promise<void> {
  const { actorId } = auditContext;
  if (record.submissionStatus === "accepted") {
    await kind.onAccepted(record, auditContext);
    await hmrcOutcome(kind.type, record, "accepted", { actorId });
  } else {
    await kind.release(record);
    const errors = record.hmrc?.hmrcErrors ?? readAnswer(record.responseXML ?? "").errors;
    await hmrcOutcome(kind.type, record, "rejected", { errors, actorId });
  }
  await settled(kind.type, record);
}

/** Finds records whose settling was interrupted by a crash or a database outage. */
export function leftToSettle<R extends Submission>(
  kind: SubmissionKind<R>,
  where: QueryFilter<Submission>,
): Promise<R[]> {
  return recordsOf(kind.type)
    .find({ ...where, "hmrc.settling": true }, WITHOUT_MESSAGE)
    .lean<R[]>()
    .exec();
}

/** `from` describes the attempt that HMRC has answered. */
export async function takeFinalAnswer<R extends Submission>(
  kind: SubmissionKind<R>,
  record: R,
  answer: FinalAnswer,
  how: { from: QueryFilter<Submission>; auditContext: AuditContext; patienceMs: number },
): Promise<void> {
  const { state, correlationId, raw } = answer;
  const said =
    state === "accepted"
      ? { "hmrc.lastError": null }
      : await kind.rejected(answer.hmrcErrors, record);
  const set = {
    ...said,
    submissionStatus: state,
    responseXML: raw.slice(0, LONGEST_KEPT),
    ...(correlationId && { "hmrc.correlationId": correlationId }),
  };
  const { from, patienceMs } = how;
  const finished = await finish<R>(kind.type, record, { from, set, patienceMs });
  if (!finished) return;
  await settle(kind, finished, how.auditContext).catch((error: unknown) => {
    logFor(kind.type).error(`${String(record._id)} is ${state}, and will be settled later:`, error);
  });
}
