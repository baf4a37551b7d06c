/**
 * The job processors: one submission or one poll. A poll chain is a single job that is delayed repeatedly, so
 * its job id prevents a second chain.
 */
import type {
  AuditContext,
  EpsPollJob,
  EpsSubmitJob,
  FpsPollJob,
  FpsSubmitJob,
  PollChain,
} from "@quorvex/contracts/queueJobs";
import { DelayedError, type Job } from "bullmq";
import { logFor } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";
import { addEpsPollJob, addPollJob } from "../submissionQueues/submissionQueues.ts";
import * as eps from "./epsSubmission.ts";
import * as fps from "./fpsSubmission.ts";
import { submissionChanged } from "./hmrcNotify.ts";
import type { PollResult, SubmitResult } from "./lifecycle/results.ts";
import type { SubmissionRef, SubmissionType } from "./lifecycle/submissionRecords.ts";
import { acknowledge } from "./lifecycle/transitions.ts";

/** Polls per chain. After that the record stays pending, and the next reconciliation starts a new chain. */
export const POLL_MAX = 48;
/** The limit for polls that fail to reach HMRC. */
export const TRANSIENT_MAX = 60;
/** Caps HMRC's poll interval, because no other chain can start while one waits. */
const LONGEST_WAIT_MS = 3_600_000;

export type ChainEnd = { state: "poll_timeout" } & Pick<PollChain, "pollCount" | "transientCount">;

/** `pollInterval` is HMRC's requested interval in seconds. */
export function waitMs(pollInterval: number | null): number {
  const wantedMs = (pollInterval ?? 0) * 1000;
  return Math.min(Math.max(wantedMs, settings().HMRC_POLL_WAIT_MS), LONGEST_WAIT_MS);
}

/** Delays the job, which counts as neither completed nor failed. */
async function putOff(job: Job, token: string | undefined, delayMs: number): Promise<never> {
  await job.moveToDelayed(Date.now() + delayMs, token);
  throw new DelayedError();
}

async function follow(
  result: SubmitResult,
  job: Job,
  token: string | undefined,
  addPoll: (chain: PollChain, delayMs: number) => Promise<void>,
): Promise<SubmitResult> {
  if (result.state === "pending") {
    const { pollInterval, acknowledgement } = result;
    await addPoll({ pollCount: 0, acknowledgement }, waitMs(pollInterval));
  }
  // Keep the job, for this process or the next one.
  return result.state === "interrupted" ? putOff(job, token, 0) : result;
}

export async function submitProcessor(
  job: Job<FpsSubmitJob>,
  token?: string,
): Promise<SubmitResult> {
  const { batchId, companyId, auditContext, isRequested } = job.data;
  const result = await fps.claimAndSubmit(batchId, companyId, auditContext, isRequested);
  return follow(result, job, token, (chain, delayMs) =>
    addPollJob({ batchId, companyId, auditContext, ...chain }, delayMs),
  );
}

export async function epsSubmitProcessor(
  job: Job<EpsSubmitJob>,
  token?: string,
): Promise<SubmitResult> {
  const { epsId, companyId, auditContext, isRequested } = job.data;
  const result = await eps.claimAndSubmit(epsId, companyId, auditContext, isRequested);
  return follow(result, job, token, (chain, delayMs) =>
    addEpsPollJob({ epsId, companyId, auditContext, ...chain }, delayMs),
  );
}

type PollJob = PollChain & { companyId: string; auditContext: AuditContext };
type Poll = (id: string, companyId: string, auditContext: AuditContext) => Promise<PollResult>;

/**
 * Stores an acknowledgement that only the job has, after a database outage. False if the outage continues.
 */
async function storeAcknowledgement(
  type: SubmissionType,
  ref: SubmissionRef,
  { acknowledgement }: PollChain,
): Promise<boolean> {
  try {
    const pending = acknowledgement && (await acknowledge(type, ref, acknowledgement, 0));
    if (pending) void submissionChanged(type, pending);
    return true;
  } catch (error) {
    logFor(type).error(`${String(ref._id)}: HMRC's acknowledgement isn't stored yet:`, error);
    return false;
  }
}

function nextInChain({ pollCount, transientCount = 0 }: PollChain, isTransient: boolean) {
  return isTransient
    ? { pollCount, transientCount: transientCount + 1 }
    : { pollCount: pollCount + 1, transientCount };
}

async function runPoll(
  job: Job<PollJob>,
  token: string | undefined,
  { type, id, poll }: { type: SubmissionType; id: string; poll: Poll },
): Promise<PollResult | ChainEnd> {
  const { companyId, auditContext } = job.data;
  const ref = { _id: id, company: companyId };
  // Delay instead of failing: a failed job has limited retries, and the acknowledgement would be lost.
  if (!(await storeAcknowledgement(type, ref, job.data))) {
    return putOff(job, token, settings().HMRC_RETRY_WAIT_MS);
  }
  const result = await poll(id, companyId, auditContext);
  if (result.state !== "pending") return result;

  const isTransient = "transient" in result && result.transient;
  const chain = nextInChain(job.data, isTransient);
  if (chain.pollCount >= POLL_MAX || chain.transientCount >= TRANSIENT_MAX) {
    return { state: "poll_timeout", ...chain };
  }
  const { acknowledgement: _stored, ...data } = job.data;
  await job.updateData({ ...data, ...chain });
  const pollInterval = "pollInterval" in result ? result.pollInterval : null;
  return putOff(job, token, isTransient ? settings().HMRC_RETRY_WAIT_MS : waitMs(pollInterval));
}

export function pollProcessor(job: Job<FpsPollJob>, token?: string) {
  return runPoll(job, token, { type: "fps", id: job.data.batchId, poll: fps.pollOnce });
}

export function epsPollProcessor(job: Job<EpsPollJob>, token?: string) {
  return runPoll(job, token, { type: "eps", id: job.data.epsId, poll: eps.pollOnce });
}
