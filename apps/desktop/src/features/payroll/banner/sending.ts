/** What the answers to sending a run mean. */
import type { PayRunStatus } from "@quorvex/contracts/api/payroll";
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { HmrcExchange } from "@quorvex/contracts/payRun";
import { changedFieldNames } from "@quorvex/rules/rti/recordMessages";
import type { Failure } from "../../../shared/api/failure.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { pickLanguage, pickServerMessage } from "../../../shared/i18n/serverMessage.ts";
import type { T } from "../texts.ts";

export const MOST_POLLS = 12;

export type SendPhase =
  | { phase: "pending" | "pending_timeout"; attempts: number }
  | { phase: "submit_unknown" | "submit_error"; message: string };

export type PollAnswer = Pick<PayRunStatus, "state"> & {
  data: Partial<PayRunStatus["data"]> & { pollInterval?: number };
};

function pollWaitMs(answer: PollAnswer | null): number {
  return Math.min(60, Math.max(5, answer?.data.pollInterval || 10)) * 1000;
}

/** A queued run stays "ready" until the worker takes it. The worker's refusals end in "draft", or in "ready" with an error. */
function isSettled({ state, data }: PollAnswer): boolean {
  return state === "ready"
    ? Boolean(data.lastError)
    : state !== "submitting" && state !== "pending";
}

interface Polling {
  poll: () => Promise<PollAnswer>;
  /** Resolves with false to stop polling. */
  wait: (ms: number) => Promise<boolean>;
  onAttempt: (attempts: number) => void;
}

/** The answer that settles the send, or null if none came. A failed poll counts as unanswered. */
export async function followSubmission(polling: Polling, attempts = 0): Promise<PollAnswer | null> {
  if (attempts === MOST_POLLS) return null;
  const answer = await polling.poll().catch(() => null);
  if (answer && isSettled(answer)) return answer;
  polling.onAttempt(attempts + 1);
  return (await polling.wait(pollWaitMs(answer))) ? followSubmission(polling, attempts + 1) : null;
}

/** HMRC's first error, after the name of the employee whom it is about. */
export function rejectionText({ errors, lastError }: PollAnswer["data"]): string {
  const [error] = errors ?? [];
  if (!error?.text) return lastError ?? "";
  return error.employeeName ? `${error.employeeName}: ${error.text}` : error.text;
}

type LastError = Pick<HmrcExchange, "lastError" | "lastErrorCode" | "detail">;

/** Runs that failed before `lastErrorCode` existed have only this sentence, followed by the reason. */
const OLD_SENTENCE = "HMRC'ye gönderilemedi: ";

/** A run that is ready again also keeps the error of an earlier rejection or recovery, which is no failed send. */
export function isSendFailure({ lastError, lastErrorCode }: LastError): boolean {
  return lastErrorCode === "FPS_SEND_FAILED" || lastError?.startsWith(OLD_SENTENCE) === true;
}

export function notSentText({ lastError, detail }: LastError, t: T): string {
  const reason = pickLanguage(detail ?? lastError?.replace(OLD_SENTENCE, ""), t.language);
  return reason ? `${t("banner.notSent")} ${t("banner.reason", { reason })}` : t("banner.notSent");
}

export interface SendFailure {
  text: string;
  tone?: "info";
  durationMs?: number;
  phase?: SendPhase;
  /** An employee's record has changed since the run was calculated. */
  changed?: boolean;
  reload?: boolean;
}

export function changedYearText(taxYear: TaxYearLabel, t: T): string {
  return t("again.ratesChanged", { taxYear: `20${taxYear}` });
}

/** What to do with a run that was worked out on other records. */
export function changedAdvice(hasNewTaxCode: boolean, t: T): string {
  return t(hasNewTaxCode ? "again.newTaxCode" : "again.kept");
}

const TAX_FIELDS: readonly string[] = ["taxCode", "basisNonCumulative"];

/** The server's own words ask to delete the run, which would lose what was entered. */
export function recordsChangedText(thrown: Failure, t: T): string {
  const { data } = thrown as Failure<{ data: Pick<FpsValidation, "employees" | "changedYear"> }>;
  if (data?.changedYear) return changedYearText(data.changedYear, t);
  const names = data?.employees
    ?.map(({ name, fields }) => `${name} (${changedFieldNames(fields, t.language)})`)
    .join(", ");
  const hasNewTaxCode =
    data?.employees?.some(({ fields }) => fields.some((one) => TAX_FIELDS.includes(one))) === true;
  const advice = changedAdvice(hasNewTaxCode, t);
  return names
    ? t("again.recordsOfChanged", { names, advice })
    : t("again.recordsChanged", { advice });
}

export function sendFailureOf(failure: Failure<{ state: string }>, t: T): SendFailure {
  const { code, state, statusCode, unconfirmed } = failure;
  const message = pickServerMessage(failure, t.language);
  if (unconfirmed) return { text: serverErrorText(failure, t), durationMs: 9000, reload: true };
  if (code === "BATCH_CARRIED_REVIEW")
    return { text: t("companyTransfer.errors.BATCH_CARRIED_REVIEW"), durationMs: 8000 };
  if (code === "PAYROLL_EMPLOYEE_CHANGED")
    return { text: recordsChangedText(failure, t), durationMs: 10_000, changed: true };
  if (code === "SUBMIT_QUEUE_UNAVAILABLE")
    return { text: serverErrorText(failure, t), durationMs: 8000 };
  if (state === "submit_unknown") {
    const text = message || t("banner.submitUnknown");
    return { text, durationMs: 9000, phase: { phase: state, message: text }, reload: true };
  }
  if (state === "submit_error") {
    const text = message || t("banner.submitError");
    return { text, phase: { phase: state, message: text }, reload: true };
  }
  if (statusCode === 409)
    return {
      text: message || t("banner.statusChanged"),
      tone: "info",
      durationMs: 8000,
      reload: true,
    };
  return { text: statusCode === 400 ? message || t("banner.notReady") : t("banner.submitFailed") };
}

export function stuckFailureText(failure: Failure, t: T): string {
  if (failure.unconfirmed) return serverErrorText(failure, t);
  const fallback = failure.statusCode === 409 ? "banner.statusChanged" : "banner.actionFailed";
  return pickServerMessage(failure, t.language) || t(fallback);
}
