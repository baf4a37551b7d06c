/**
 * What the worker does with a job: one sending, or one poll. A chain of polls is one job that is put off again and again,
 * so that its id keeps a second chain away.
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

/** Of one chain. The record stays pending, and the next reconciliation begins a new one. */
export const POLL_MAX = 48;
/** Of those that HMRC could not be reached by. */
export const TRANSIENT_MAX = 60;
/** Whatever HMRC asks for: while a chain waits, no other can begin. */
const LONGEST_WAIT_MS = 3_600_000;

export type ChainEnd = { state: "poll_timeout" } & Pick<PollChain, "pollCount" | "transientCount">;

/** HMRC's wish is in seconds. */
export function waitMs(pollInterval: number | null): number {
  const wantedMs = (pollInterval ?? 0) * 1000;
  return Math.min(Math.max(wantedMs, settings().HMRC_POLL_WAIT_MS), LONGEST_WAIT_MS);
}

/** Ends this run of the job, which counts as neither done nor failed. */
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
  // Nothing was sent, and whoever asked for it still wants it: the next start of this process takes it up.
  return result.state === "interrupted" ? putOff(job, token, 0) : result;
}

export async function submitProcessor(
  job: Job<FpsSubmitJob>,
  token?: string,
): Promise<SubmitResult> {
  const { batchId, companyId, auditContext } = job.data;
  const result = await fps.claimAndSubmit(batchId, companyId, auditContext);
  return follow(result, job, token, (chain, delayMs) =>
    addPollJob({ batchId, companyId, auditContext, ...chain }, delayMs),
  );
}

export async function epsSubmitProcessor(
  job: Job<EpsSubmitJob>,
  token?: string,
): Promise<SubmitResult> {
  const { epsId, companyId, auditContext } = job.data;
  const result = await eps.claimAndSubmit(epsId, companyId, auditContext);
  return follow(result, job, token, (chain, delayMs) =>
    addEpsPollJob({ epsId, companyId, auditContext, ...chain }, delayMs),
  );
}

type PollJob = PollChain & { companyId: string; auditContext: AuditContext };
type Poll = (id: string, companyId: string, auditContext: AuditContext) => Promise<PollResult>;

/** The database was away when HMRC acknowledged: the job alone knows of it. False when it is away still. */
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
  // A job that failed would end after some tries, and what it knows with it.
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
