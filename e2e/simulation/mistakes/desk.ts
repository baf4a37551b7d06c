/** The pay run wizard, the Payroll page and the employees' records, as a clerk uses them. What can't be done is a refusal. */
import type { Json } from "@quorvex/contracts/api/route";
import type { KeptPayRunSummary } from "@quorvex/contracts/keptPayRun";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { ListedPayRun } from "@quorvex/contracts/payRunViews";
import type { Instruction } from "@quorvex/hmrc-stand-in";
import { toYmd } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { claimAndSubmit } from "@quorvex/server/hmrc/rti/fpsSubmission";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import { Payrolls } from "@quorvex/server/records/payRuns/payrolls";
import type { CompanyRecord } from "@quorvex/server/records/workforce/companies";
import type { TestApi } from "@quorvex/server/test/api";
import type { TestHmrc } from "@quorvex/server/test/hmrc";
import { fpsProblems } from "../../../apps/desktop/src/features/fpsMessages/fpsMessages.ts";
import { isStoppedByRecord } from "../../../apps/desktop/src/features/payroll/banner/listedRuns.ts";
import {
  changedAdvice,
  recordsChangedText,
} from "../../../apps/desktop/src/features/payroll/banner/sending.ts";
import { texts as pageTexts } from "../../../apps/desktop/src/features/payroll/texts.ts";
import { blockingNote } from "../../../apps/desktop/src/features/payRunWizard/payment/blockingNote.ts";
import type { Facts } from "../../../apps/desktop/src/features/payRunWizard/payment/runRow.ts";
import type { WorkedRow } from "../../../apps/desktop/src/features/payRunWizard/payment/workRow.ts";
import type { KeptRun } from "../../../apps/desktop/src/features/payRunWizard/run/madeAgain.ts";
import {
  newPayRunOf,
  workedRowsOf,
} from "../../../apps/desktop/src/features/payRunWizard/run/newPayRun.ts";
import {
  betterPayday,
  farPayday,
} from "../../../apps/desktop/src/features/payRunWizard/run/paydays.ts";
import { leaverNote } from "../../../apps/desktop/src/features/payRunWizard/run/notAdded.ts";
import * as wizard from "../../../apps/desktop/src/features/payRunWizard/run/runState.ts";
import { rowSelectable } from "../../../apps/desktop/src/features/payRunWizard/run/selection.ts";
import { texts } from "../../../apps/desktop/src/features/payRunWizard/texts.ts";
import { serverErrorText } from "../../../apps/desktop/src/shared/api/serverErrorText.ts";
import type { HmrcAnswer } from "./plot.ts";

const t = texts.en;
const page = pageTexts.en;

export interface Refusal {
  code: string;
  /** As the clerk reads it. */
  text: string;
  who: readonly number[];
  /** The run that it is about. */
  run?: string;
}

export const isRefusal = (one: object): one is Refusal => "code" in one && "text" in one;

/** A run that HMRC doesn't have. */
export interface OpenRun {
  id: string;
  payday: Day;
  status: string;
  people: readonly number[];
}

export interface People {
  idOf: (who: number) => string;
  whoIs: (id: string) => number;
}

export interface Bureau {
  api: TestApi;
  hmrc: TestHmrc;
  token: string;
  company: CompanyRecord;
}

const ANSWERS: Readonly<Record<HmrcAnswer, Instruction>> = {
  accepted: { answer: "response" },
  rejected: {
    answer: "error",
    errors: [{ number: "5001", text: "The submission couldn't be read." }],
  },
  lost: { drop: "after" },
};

const BLOCKED = [
  "opening",
  "firstPeriod",
  "laterPayroll",
  "kept",
  "paid",
  "atHmrc",
  "unsent",
  "rejected",
  "partlyReplaced",
] as const;

export class Desk {
  readonly #bureau: Bureau;
  readonly #people: People;
  readonly #runs: string;

  constructor(bureau: Bureau, people: People) {
    this.#bureau = bureau;
    this.#people = people;
    this.#runs = `/payroll/company/${bureau.company.id}`;
  }

  async ask<Data extends object>(
    method: string,
    path: string,
    { body, who = [], run }: { body?: object; who?: readonly number[]; run?: string } = {},
  ): Promise<Data | Refusal> {
    const { api, token } = this.#bureau;
    const said = await api.call(method, path, { token, ...(body && { body }) });
    const { status } = said;
    const answer = said.body as { code?: string; message?: string; data?: Data };
    if (status < 400) return answer.data ?? (answer as Data);
    const failure = { message: "", ...answer, statusCode: status };
    const isChanged = answer.code === "PAYROLL_EMPLOYEE_CHANGED";
    const text = isChanged ? recordsChangedText(failure, page) : serverErrorText(failure, t);
    return { code: answer.code ?? String(status), text, who, ...(run && { run }) };
  }

  async #read<Data extends object>(path: string): Promise<Data> {
    const data = await this.ask<Data>("GET", path);
    if (isRefusal(data)) throw new Error(`${path}: ${data.code}`);
    return data;
  }

  employees = (): Promise<Facts[]> =>
    this.#read(`/employees/company/${this.#bureau.company.id}/payroll-create`);

  async isAtHmrc(who: readonly number[]): Promise<boolean> {
    const { company } = this.#bureau;
    const employee = { $in: who.map(this.#people.idOf) };
    const keys = await Payrolls.distinct("multiPayrollId", { company: company._id, employee });
    const accepted = { batchId: { $in: keys }, submissionStatus: "accepted" as const };
    return (await PayrollBatches.exists(accepted)) !== null;
  }

  /** Oldest payday first. */
  async openRuns(): Promise<OpenRun[]> {
    const { company } = this.#bureau;
    const filter = { company: company._id, submissionStatus: { $ne: "accepted" as const } };
    const runs = await PayrollBatches.find(filter).lean();
    const open = runs.map(async ({ _id, batchId, payDate, submissionStatus = "draft" }) => {
      const paid = await Payrolls.find({ multiPayrollId: batchId }).select("employee").lean();
      const people = paid.map(({ employee }) => this.#people.whoIs(idText(employee)));
      return { id: String(_id), payday: toYmd(payDate) ?? "", status: submissionStatus, people };
    });
    return (await Promise.all(open)).toSorted((a, b) => a.payday.localeCompare(b.payday));
  }

  /** Why the list of employees doesn't offer somebody on this payday. */
  async whyNotPayable(who: number, payday: Day): Promise<Refusal | null> {
    const state = wizard.opened(await this.employees(), payday);
    const candidate = state.candidates.find(({ id }) => id === this.#people.idOf(who));
    if (!candidate) return { code: "NOT_LISTED", text: "", who: [who] };
    const { flags, extraOffer } = candidate;
    if (rowSelectable(candidate) || extraOffer?.ok) return null;
    if (extraOffer) {
      const { reason } = extraOffer;
      const text = t(`createPayrollModal.extra.why.${reason}`);
      return { code: `extra.${reason}`, text, who: [who] };
    }
    const note = blockingNote(flags, t);
    const ofLeaver = leaverNote(candidate.facts, t);
    const known = BLOCKED.find((name) => t(`blocked.${name}Why`) === note?.why);
    // The list shows both notes. In the period of the final payment, the leaver's says what to do.
    const isPaidLeaver = known === "paid" && ofLeaver !== null;
    const { label = "", why = "" } = (isPaidLeaver ? ofLeaver : (note ?? ofLeaver)) ?? {};
    if (isPaidLeaver) return { code: "LEFT_AND_PAID", text: `${label}. ${why}`, who: [who] };
    const code = flags.aggBlock ?? (known ? `blocked.${known}` : note ? label : "LEFT");
    return { code, text: `${label}. ${why}`, who: [who] };
  }

  /** A new run, as far as these people can be ticked. */
  async opened(payday: Day, people: readonly number[]): Promise<wizard.RunState> {
    const start = wizard.opened(await this.employees(), payday);
    const ids = new Set(people.map(this.#people.idOf));
    const chosen = start.candidates.filter(({ id }) => ids.has(id));
    const ticked = chosen.reduce(
      (state, one) => wizard.ticked(state, one.id, rowSelectable(one) ? "normal" : "extra"),
      start,
    );
    return wizard.rowsPrepared(ticked);
  }

  /** What was entered in runs that wait to be made again, oldest payday first. With `from`, only those for this payday or later. */
  async kept(from: Day = ""): Promise<string[]> {
    const { runs } = await this.#read<{ runs: Json<KeptPayRunSummary>[] }>(
      `${this.#runs}/kept-runs`,
    );
    return runs
      .filter(({ payDate }) => payDate >= from)
      .toSorted((a, b) => a.payDate.localeCompare(b.payDate))
      .map(({ _id }) => _id);
  }

  async reopened(kept: string): Promise<wizard.RunState> {
    const run = await this.#read<KeptRun>(`${this.#runs}/kept-runs/${kept}`);
    return wizard.madeAgain(run, await this.employees());
  }

  worked(state: wizard.RunState, today: Day): WorkedRow[] {
    return workedRowsOf(state, { rates: config, today, t });
  }

  save(state: wizard.RunState, worked: readonly WorkedRow[]) {
    const body = newPayRunOf(state, worked, this.#bureau.company);
    const who = worked.map(({ row }) => this.#people.whoIs(row.id));
    return this.ask<{ batch: { _id: string } }>("POST", `${this.#runs}/multi`, { body, who });
  }

  #change(method: string, { id, people }: OpenRun, action = "") {
    return this.ask(method, `${this.#runs}/batch/${id}${action}`, { who: people, run: id });
  }

  discard = (run: OpenRun) => this.#change("DELETE", run);
  makeAgain = (run: OpenRun) => this.#change("POST", run, "/make-again");
  check = (run: OpenRun) => this.#change("POST", run, "/revalidate");

  /** What the Payroll page says of a run that can't be sent. "done" if nothing is left to do, null if it can be sent. */
  async whyNotSent({ id: run, people: who }: OpenRun): Promise<Refusal | "done" | null> {
    const path = `${this.#runs}/batch?limit=100`;
    const { batches } = await this.#read<{ batches: Json<ListedPayRun>[] }>(path);
    const listed = batches.find(({ _id }) => idText(_id) === run);
    if (!listed || listed.submissionStatus === "accepted") return "done";
    const { replaced, recordsChanged, newTaxCode, oldPay, submissionStatus, fpsValidation } =
      listed;
    const said = (code: string, text: string): Refusal => ({ code, text, who, run });
    if (replaced && replaced.count >= who.length) return "done";
    if (replaced) {
      return said("PARTLY_REPLACED", page("banner.partlyReplaced", { count: replaced.count }));
    }
    if (recordsChanged) {
      const advice = changedAdvice(newTaxCode === true, page);
      return said("PAYROLL_EMPLOYEE_CHANGED", page("again.recordsChanged", { advice }));
    }
    if (submissionStatus === "ready") {
      const names = oldPay?.names.join(", ");
      return names ? said("OLD_PAY", page("again.oldPay", { names })) : null;
    }
    if (submissionStatus === "submitting") {
      return said("STUCK", `${page("banner.stuck.text")} ${page("banner.stuck.received")}`);
    }
    // The page doesn't show what was stored of the change.
    if (isStoppedByRecord(listed)) return said("CHANGED_BACK", page("banner.checkAgain"));
    const problems = fpsProblems(fpsValidation, "en").map(({ text }) => text);
    const { detail, code = "" } = fpsValidation ?? {};
    if (problems.length > 0) return said(code || (detail ?? ""), problems.join(" "));
    return said("REJECTED", page("banner.rejectedText"));
  }

  /** HMRC answers at once. */
  async send(run: OpenRun, answer: HmrcAnswer): Promise<Refusal | null> {
    const { hmrc, company } = this.#bureau;
    const asked = await this.#change("POST", run, "/submit");
    if (isRefusal(asked)) return asked;
    hmrc.next(ANSWERS[answer]);
    await claimAndSubmit(run.id, company.id);
    hmrc.calmDown();
    return null;
  }

  /** The clerk has seen in the employer's HMRC account that the FPS arrived. */
  async sayReceived(run: OpenRun): Promise<void> {
    const sentLongAgo = { "hmrc.submittedAt": new Date(Date.now() - 3_600_000) };
    await PayrollBatches.updateOne({ _id: run.id }, sentLongAgo);
    const path = `${this.#runs}/batch/${run.id}/resolve-stuck`;
    await this.ask("POST", path, { body: { action: "received" } });
  }

  /** True if the wizard asks about this payment date, or names another. */
  async doubts(payday: Day, today: Day): Promise<boolean> {
    const better = betterPayday(await this.employees(), [], payday, today);
    return farPayday(payday, today) !== null || (better !== null && better.day !== payday);
  }
}
