/** A patient clerk, once everything works again: brings every run to an end, and pays everybody once more. */
import { addDays } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import { expect, vi } from "vitest";
import { PayrollBatches } from "../../records/payrollBatches.ts";
import { type Answer, callerAt } from "../httpCaller.ts";
import { payRunWizard } from "../payRunWizard.ts";
import { isUncertain, readBooks, type Run } from "./audit.ts";
import type { Office } from "./clerk.ts";
import { canBeLookedUp, lookUp, NOT_RECEIVED } from "./lookUp.ts";
import type { TroubledSystem } from "./troubledSystem.ts";

const MOST_STEPS = 200;
const WAIT = { timeout: 60_000, interval: 100 };

function told(stuck: ReadonlyMap<string, string>): string[] {
  return [...stuck].map(([run, answer]) => `${run} is stuck: ${answer}`);
}

/** Gives the runs that nobody could bring to an end, each with the last answer about it. */
export async function tidyUp(
  office: Office,
  { urls: [url], hmrc }: Pick<TroubledSystem, "urls" | "hmrc">,
): Promise<string[]> {
  const { token, company } = office;
  const call = callerAt(url);
  const stuck = new Map<string, string>();

  const ask = (run: Pick<Run, "_id">, method: string, action = "", body: object = {}) =>
    call(method, `/payroll/company/${company.id}/batch/${idText(run._id)}${action}`, {
      token,
      body,
    });

  const isOnItsWay = (run: Run | null): boolean =>
    run?.hmrc?.settling === true ||
    (run?.submissionStatus === "ready" && !run.hmrc?.lastError) ||
    run?.submissionStatus === "pending" ||
    (run?.submissionStatus === "submitting" && !isUncertain(run));

  async function untilAnswered(run: Run): Promise<void> {
    await vi.waitFor(async () => {
      const now = await PayrollBatches.findById(run._id).lean<Run>();
      if (isOnItsWay(now)) throw new Error(`${run.batchId} is still ${now?.submissionStatus}`);
    }, WAIT);
  }

  async function send(run: Run): Promise<Answer> {
    const answer = await ask(run, "POST", "/submit");
    if (answer.status === 202) await untilAnswered(run);
    return answer;
  }

  async function settleUncertain(run: Run): Promise<Answer | null> {
    await vi.waitFor(() => expect(canBeLookedUp(run)).toBe(true), WAIT);
    if (!(await lookUp(run, hmrc))) return ask(run, "POST", "/resolve-stuck", NOT_RECEIVED);
    await untilAnswered(run);
    return null;
  }

  const checked = new Set<string>();

  /** One that came back from its sending has something in its way that stays. */
  async function checkOrDiscard(run: Run): Promise<Answer> {
    if (checked.has(run.batchId)) return ask(run, "DELETE");
    checked.add(run.batchId);
    const { body } = await ask(run, "POST", "/revalidate");
    const status = (body as { data?: { submissionStatus?: string } }).data?.submissionStatus;
    return status === "ready" ? send(run) : ask(run, "DELETE");
  }

  async function goOnWith(run: Run): Promise<void> {
    const { submissionStatus: status } = run;
    const answer = await (status === "submitting"
      ? settleUncertain(run)
      : status === "ready"
        ? send(run)
        : checkOrDiscard(run));
    if (answer && answer.status >= 400) stuck.set(run.batchId, JSON.stringify(answer.body));
  }

  /** The oldest, but first whatever may be at HMRC, which others wait for. */
  async function nextOpenRun(): Promise<Run | undefined> {
    const { runs } = await readBooks([]);
    const open = runs.filter(
      (run) =>
        idText(run.company) === company.id &&
        run.submissionStatus !== "accepted" &&
        !stuck.has(run.batchId),
    );
    return open.find(isUncertain) ?? open[0];
  }

  for (let step = 0; step < MOST_STEPS; step += 1) {
    // eslint-disable-next-line no-await-in-loop
    const run = await nextOpenRun();
    if (!run) break;
    // eslint-disable-next-line no-await-in-loop
    await goOnWith(run);
  }

  const last = await PayrollBatches.findOne({ company: company._id }).sort({ payDate: -1 }).lean();
  const wizard = payRunWizard({ call }, office);
  const staff = [...(await wizard.rows())].filter(([, { status }]) => status === "active");
  if (staff.length === 0) return told(stuck);
  const people = Object.fromEntries(staff.map(([id]) => [id, { salary: 500 }]));
  const answer = await wizard.pay(addDays(last?.payDate ?? "2026-04-03", 7), people);
  const next = (answer.body as { data?: { batch: Run } }).data?.batch;
  if (next?.submissionStatus !== "ready") stuck.set("the next run", JSON.stringify(answer.body));
  else await send(next);
  return told(stuck);
}
