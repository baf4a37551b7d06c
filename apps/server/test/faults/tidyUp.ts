/** A patient clerk, once everything works again: brings every run to an end, and pays everybody once more. */
import { addDays } from "@quorvex/rules/calendar/days";
import { expect, vi } from "vitest";
import { PayrollBatches } from "../../src/records/payRuns/payrollBatches.ts";
import type { Answer, Caller } from "../httpCaller.ts";
import { payRunWizard } from "../payRunWizard.ts";
import type { SignedInOwner } from "../people.ts";
import { isUncertain, type Run } from "./audit.ts";
import { patientCaller } from "./callers.ts";
import { canBeLookedUp, lookUp, NOT_RECEIVED } from "./lookUp.ts";
import { type RunCaller, runCaller } from "./runCalls.ts";
import type { TroubledSystem } from "./troubledSystem.ts";

const MOST_STEPS = 200;
const WAIT = { timeout: 60_000, interval: 100 };

function isOnItsWay(run: Run): boolean {
  const { submissionStatus: status, hmrc } = run;
  const isWaiting = status === "ready" && !hmrc?.lastError;
  const isSent = status === "pending" || (status === "submitting" && !isUncertain(run));
  return hmrc?.settling === true || isWaiting || isSent;
}

async function untilAnswered({ _id, batchId }: Run): Promise<void> {
  await vi.waitFor(async () => {
    const run = await PayrollBatches.findById(_id).lean<Run>().orFail();
    if (isOnItsWay(run)) throw new Error(`${batchId} is still ${run.submissionStatus}`);
  }, WAIT);
}

/** Each step gives the API's answer to it. */
function steps(ask: RunCaller, { hmrc }: Pick<TroubledSystem, "hmrc">) {
  const checked = new Set<string>();

  async function follow(run: Run): Promise<Answer> {
    await untilAnswered(run);
    return ask(run, "GET", "/poll-status");
  }

  /** Somebody may have asked for it before: then it is on its way by now, and the API says so. */
  async function send(run: Run): Promise<Answer> {
    const answer = await ask(run, "POST", "/submit");
    const { data } = answer.body as { data?: { submissionStatus?: string } };
    const isGone = answer.status === 409 && data?.submissionStatus !== undefined;
    return answer.status === 202 || isGone ? follow(run) : answer;
  }

  async function settleUncertain(run: Run): Promise<Answer> {
    await vi.waitFor(() => expect(canBeLookedUp(run)).toBe(true), WAIT);
    const isAtHmrc = await lookUp(run, hmrc);
    return isAtHmrc ? follow(run) : ask(run, "POST", "/resolve-stuck", NOT_RECEIVED);
  }

  /** One that came back from its sending has something in its way that stays. */
  async function checkOrDiscard(run: Run): Promise<Answer> {
    if (checked.has(run.batchId)) return ask(run, "DELETE");
    checked.add(run.batchId);
    const { body } = await ask(run, "POST", "/revalidate");
    const status = (body as { data?: { submissionStatus?: string } }).data?.submissionStatus;
    return status === "ready" ? send(run) : ask(run, "DELETE");
  }

  return (run: Run): Promise<Answer> => {
    const { submissionStatus: status } = run;
    if (isUncertain(run)) return settleUncertain(run);
    if (status === "submitting" || status === "pending") return follow(run);
    return status === "ready" ? send(run) : checkOrDiscard(run);
  };
}

/** The oldest, but first whatever may be at HMRC, which others wait for. */
async function nextOpenRun(
  { company }: SignedInOwner,
  stuck: ReadonlyMap<string, string>,
): Promise<Run | undefined> {
  const filter = {
    company: company._id,
    submissionStatus: { $ne: "accepted" },
    batchId: { $nin: [...stuck.keys()] },
  } as const;
  const open = await PayrollBatches.find(filter).sort({ payDate: 1, createdAt: 1 }).lean<Run[]>();
  return open.find(isUncertain) ?? open[0];
}

/** Makes the next pay run, and gives what the API said. */
async function payEverybody(office: SignedInOwner, call: Caller): Promise<Answer | null> {
  const { company } = office;
  const last = await PayrollBatches.findOne({ company: company._id }).sort({ payDate: -1 }).lean();
  const wizard = payRunWizard({ call }, office);
  const staff = [...(await wizard.rows())].filter(([, { status }]) => status === "active");
  if (staff.length === 0) return null;
  const people = Object.fromEntries(staff.map(([id]) => [id, { salary: 500 }]));
  return wizard.pay(addDays(last?.payDate ?? "2026-04-03", 7), people);
}

/** Gives the runs that could not be brought to an end, each with the API's last answer about it. */
export async function tidyUp(
  office: SignedInOwner,
  system: Pick<TroubledSystem, "apis" | "hmrc">,
): Promise<string[]> {
  const call = patientCaller(system.apis[0].call);
  const goOnWith = steps(runCaller(office, call), system);
  const stuck = new Map<string, string>();

  async function finishAll(): Promise<void> {
    for (let step = 0; step < MOST_STEPS; step += 1) {
      const run = await nextOpenRun(office, stuck);
      if (!run) return;
      const answer = await goOnWith(run);
      if (answer.status >= 400) stuck.set(run.batchId, JSON.stringify(answer.body));
    }
  }

  await finishAll();
  const made = await payEverybody(office, call);
  const { data } = (made?.body ?? {}) as { data?: { batch: Run } };
  if (made && data?.batch.submissionStatus !== "ready") {
    stuck.set("the next run", JSON.stringify(made.body));
  }
  await finishAll();
  return [...stuck].map(([run, answer]) => `${run} is stuck: ${answer}`);
}
