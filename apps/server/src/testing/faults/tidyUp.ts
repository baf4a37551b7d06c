/** A patient clerk, once everything works again: brings every run to an end, and pays everybody once more. */
import { addDays } from "@quorvex/rules/calendar/days";
import { vi } from "vitest";
import { PayrollBatches } from "../../records/payrollBatches.ts";
import { settings } from "../../platform/settings.ts";
import type { Answer, Caller } from "../httpCaller.ts";
import { payRunWizard } from "../payRunWizard.ts";
import { hiddenAcceptance, isUncertain, readBooks, type Run } from "./audit.ts";
import type { Office } from "./clerk.ts";
import type { TestHmrc } from "../hmrc.ts";

const MOST_STEPS = 200;
const WAIT = { timeout: 60_000, interval: 100 };

/** Gives the runs that nobody could bring to an end, each with the last answer about it. */
export async function tidyUp(office: Office, call: Caller, hmrc: TestHmrc): Promise<string[]> {
  const { token, company } = office;
  const stuck = new Map<string, string>();

  const ask = (run: Pick<Run, "_id">, method: string, action = "", body: object = {}) =>
    call(method, `/payroll/company/${company.id}/batch/${String(run._id)}${action}`, {
      token,
      body,
    });

  const isOnItsWay = (run: Run | null): boolean =>
    run?.hmrc?.settling === true ||
    (run?.submissionStatus === "ready" && !run.hmrc?.lastError) ||
    run?.submissionStatus === "pending" ||
    (run?.submissionStatus === "submitting" && !isUncertain(run));

  async function send(run: Run): Promise<Answer> {
    const answer = await ask(run, "POST", "/submit");
    if (answer.status !== 202) return answer;
    await vi.waitFor(async () => {
      const now = await PayrollBatches.findById(run._id).lean<Run>();
      if (isOnItsWay(now)) throw new Error(`${run.batchId} is still ${now?.submissionStatus}`);
    }, WAIT);
    return answer;
  }

  /** Somebody has asked HMRC, which has nothing of it. */
  async function sendAgain(run: Run): Promise<Answer> {
    const confirmation = { action: "resend", confirmNotReceived: true };
    const claimedAt = new Date(run.hmrc?.submittedAt ?? 0).getTime();
    await vi.waitFor(() => {
      if (Date.now() - claimedAt < settings().SENDING_MS) throw new Error("too early");
    }, WAIT);
    return ask(run, "POST", "/resolve-stuck", confirmation);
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
      ? sendAgain(run)
      : status === "ready"
        ? send(run)
        : checkOrDiscard(run));
    if (answer.status >= 400) stuck.set(run.batchId, JSON.stringify(answer.body));
  }

  async function nextOpenRun(): Promise<Run | undefined> {
    const books = await readBooks(hmrc.received());
    return books.runs.find(
      (run) =>
        String(run.company) === company.id &&
        run.submissionStatus !== "accepted" &&
        !stuck.has(run.batchId) &&
        !(isUncertain(run) && hiddenAcceptance(books, run)),
    );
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
  // Who started in a run that HMRC never confirmed isn't sent again.
  const staff = [...(await wizard.rows())].filter(
    ([, { status, payrollIdInFlight = [] }]) =>
      status === "active" && payrollIdInFlight.length === 0,
  );
  if (staff.length === 0) return [...stuck].map(([run, answer]) => `${run} is stuck: ${answer}`);
  const people = Object.fromEntries(staff.map(([id]) => [id, { salary: 500 }]));
  const made = await wizard.pay(addDays(last?.payDate ?? "2026-04-03", 7), people);
  const run = (made.body as { data?: { batch: Run } }).data?.batch;
  if (run?.submissionStatus !== "ready") stuck.set("the next run", JSON.stringify(made.body));
  else await send(run);
  return [...stuck].map(([run, answer]) => `${run} is stuck: ${answer}`);
}
