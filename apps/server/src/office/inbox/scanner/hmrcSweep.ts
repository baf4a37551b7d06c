/**
 * Keeps the HMRC problem items true: resolves those whose submission has been fixed, deleted or accepted since, and
 * brings back those that were dismissed before a payday on which HMRC still doesn't have the pay run.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd } from "@quorvex/rules/calendar/days";
import { raiseAgain, resolve } from "../../../core/notifications/notify.ts";
import { isEpsReplaced } from "../../../hmrc/eps/figures/replacedEps.ts";
import {
  recordsOf,
  type Submission,
  type SubmissionType,
} from "../../../hmrc/rti/lifecycle/submissionRecords.ts";
import { clock } from "../../../platform/clock.ts";
import { type Notification, Notifications } from "../../../records/core/notifications.ts";
import { isRunReplaced } from "../../../workforce/payrollHistory/replacedPayrolls.ts";

const PROBLEM_KEY = /^(fps|eps)\.problem:([\da-f]{24}):([A-Za-z]+):/u;

/** Above the stages of a new problem, so that the item is new to its readers again. */
const PAYDAY_STAGE = 4;

/** `payDate` is a pay run's. */
type State = Pick<Submission, "_id" | "company" | "submissionStatus" | "hmrc"> & { payDate?: Day };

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

/** Nothing is left to correct once other runs have paid a rejected run's people, or another EPS has reported the same. */
async function isReplaced(type: SubmissionType, kind: string, record: State | undefined) {
  if (kind !== "rejected" || record?.company === undefined) return false;
  return type === "fps" ? isRunReplaced(record.company, record._id) : isEpsReplaced(record._id);
}

function wasDismissedBefore(payDate: Day | undefined, { dismissedBy }: Notification): boolean {
  return (
    payDate !== undefined &&
    payDate <= clock.today() &&
    dismissedBy.some(({ at }) => (toYmd(at) ?? payDate) < payDate)
  );
}

async function sweepType(type: SubmissionType): Promise<number> {
  const items = await Notifications.find({
    dedupeKey: new RegExp(`^${type}\\.problem:`, "u"),
    resolvedAt: null,
  }).lean();
  const problems = items.flatMap((item) => {
    const [, , id, kind] = PROBLEM_KEY.exec(item.dedupeKey) ?? [];
    return id && kind ? [{ item, id, kind }] : [];
  });
  if (problems.length === 0) return 0;
  const records = await recordsOf(type)
    .find({ _id: { $in: problems.map(({ id }) => id) } })
    .select("company submissionStatus hmrc.lastError payDate")
    .lean<State[]>();
  const states = new Map(records.map((record) => [String(record._id), record]));
  let resolved = 0;
  for (const { item, id, kind } of problems) {
    const record = states.get(id);
    if (isGone(kind, record) || (await isReplaced(type, kind, record))) {
      resolved += await resolve({ agentId: item.agentId, dedupeKey: item.dedupeKey });
    } else if (wasDismissedBefore(record?.payDate, item)) {
      await raiseAgain(item, PAYDAY_STAGE);
    }
  }
  return resolved;
}

/** Returns the number resolved. Needs no lock: a second run changes nothing. */
export async function runHmrcSweep(): Promise<number> {
  return (await sweepType("fps")) + (await sweepType("eps"));
}
