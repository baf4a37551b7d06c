/** Resolves the HMRC problem items whose submission has been fixed, deleted or accepted since. */
import { resolve } from "../../../core/notifications/notify.ts";
import {
  recordsOf,
  type Submission,
  type SubmissionType,
} from "../../../hmrc/rti/lifecycle/submissionRecords.ts";
import { Notifications } from "../../../records/core/notifications.ts";
import { isRunReplaced } from "../../../workforce/payrollHistory/replacedPayrolls.ts";

const PROBLEM_KEY = /^(fps|eps)\.problem:([\da-f]{24}):([A-Za-z]+):/u;

type State = Pick<Submission, "_id" | "company" | "submissionStatus" | "hmrc">;

function isGone(kind: string, record: State | undefined): boolean {
  if (!record || record.submissionStatus === "accepted") return true;
  const { submissionStatus: status, hmrc } = record;
  switch (kind) {
    case "rejected":
      return status !== "rejected";
    case "uncertain":
      return status !== "submitting" && !(status === "pending" && hmrc?.lastError);
    case "changed":
      return status !== "draft";
    case "sendError":
      return status !== "ready";
    default:
      return false;
  }
}

/** Nothing is left to correct once other runs have paid a rejected run's people. */
async function isReplaced(type: SubmissionType, kind: string, record: State | undefined) {
  return type === "fps" && kind === "rejected" && record?.company !== undefined
    ? isRunReplaced(record.company, record._id)
    : false;
}

async function sweepType(type: SubmissionType): Promise<number> {
  const items = await Notifications.find({
    dedupeKey: new RegExp(`^${type}\\.problem:`, "u"),
    resolvedAt: null,
  })
    .select("agentId dedupeKey")
    .lean();
  const problems = items.flatMap(({ agentId, dedupeKey }) => {
    const [, , id, kind] = PROBLEM_KEY.exec(dedupeKey) ?? [];
    return id && kind ? [{ agentId, dedupeKey, id, kind }] : [];
  });
  if (problems.length === 0) return 0;
  const records = await recordsOf(type)
    .find({ _id: { $in: problems.map(({ id }) => id) } })
    .select("company submissionStatus hmrc.lastError")
    .lean();
  const states = new Map(records.map((record) => [String(record._id), record]));
  let resolved = 0;
  for (const { agentId, dedupeKey, id, kind } of problems) {
    const record = states.get(id);
    if (isGone(kind, record) || (await isReplaced(type, kind, record)))
      resolved += await resolve({ agentId, dedupeKey });
  }
  return resolved;
}

/** Returns the number resolved. Needs no lock: a second run changes nothing. */
export async function runHmrcSweep(): Promise<number> {
  return (await sweepType("fps")) + (await sweepType("eps"));
}
