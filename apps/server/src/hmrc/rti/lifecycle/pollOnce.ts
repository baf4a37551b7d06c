/** Polls HMRC once for a submission and stores the answer. */
import type { AuditContext } from "@quorvex/contracts/queueJobs";
import type { PollResult } from "./results.ts";
import { takeFinalAnswer } from "./settleAnswer.ts";
import type { SubmissionKind } from "./submissionKind.ts";
import { find, type Submission } from "./submissionRecords.ts";
import { countPoll, SHORT_PATIENCE_MS } from "./transitions.ts";

/**
 * The stored status decides whether HMRC is asked at all: only a `pending` record with a
 * correlation ID reaches the transport, and the other returns before that write nothing.
 */
export async function pollOnce<R extends Submission>(
  kind: SubmissionKind<R>,
  id: string,
  companyId: string,
  auditContext: AuditContext = {},
): Promise<PollResult> {
  const record = await find<R>(kind.type, { _id: id, company: companyId });
  if (!record) return { state: "not_found" };
  const { submissionStatus: state = "draft", hmrc } = record;
  if (state === "submitting") return { state };
  if (state !== "pending") return { state, terminal: true };
  if (!hmrc?.correlationId) return { state, noCorrelation: true };

  const { correlationId, pollUrl, attempts = 0 } = hmrc;
  const answer = await kind.transport.poll(correlationId, { pollUrl, auditContext });
  // Match the polled correlation ID: the record may have been sent again meanwhile.
  const from = {
    submissionStatus: { $in: ["pending", "submitting"] as const },
    "hmrc.correlationId": correlationId,
  };
  if (answer.state === "pending") {
    // The new count is worked out from the record read before the poll: 4 stored attempts give 5
    // in the result, while the database increments its own value.
    await countPoll(kind.type, record, from, answer.pollUrl);
    const { pollInterval, transient } = answer;
    return { state, pollInterval, transient, attempts: attempts + 1 };
  }
  const said = { ...answer, state: answer.state, raw: answer.raw ?? "" };
  // Storing comes before deleting. If the database stays away past the patience, this throws, the
  // delete is never requested, and a later poll can fetch the answer again.
  await takeFinalAnswer(kind, record, said, { from, auditContext, patienceMs: SHORT_PATIENCE_MS });
  void kind.transport.delete(correlationId, { pollUrl: answer.pollUrl });
  return answer.state === "accepted"
    ? { state: "accepted" }
    : { state: "rejected", hmrcErrors: answer.hmrcErrors };
}
