/** Which runs the banner lists, and how it names them. */
import type { ListedPayRun, PayRunTotals } from "@quorvex/contracts/payRunViews";
import { isLeaverRun } from "@quorvex/rules/employment/leaverFps";
import { formatDate, formatLongDate, formatMonth } from "../../../shared/formats/dates.ts";
import { formatTaxYear } from "../../../shared/formats/taxYears.ts";
import { SENDING_MS, waitToBeSent } from "../../fpsMessages/submissionStatus.ts";
import type { T } from "../texts.ts";

type Sending = Pick<ListedPayRun, "submissionStatus" | "hmrc">;

type ReplacedRun = Pick<ListedPayRun, "replaced" | "totalEmployees">;

export function isStuck({ submissionStatus, hmrc }: Sending, nowMs: number): boolean {
  if (submissionStatus !== "submitting") return false;
  return !hmrc?.submittedAt || nowMs - new Date(hmrc.submittedAt).getTime() > SENDING_MS;
}

export function isInFlight(batch: Sending, nowMs: number): boolean {
  return (
    batch.submissionStatus === "pending" ||
    (batch.submissionStatus === "submitting" && !isStuck(batch, nowMs)) ||
    waitToBeSent(batch, nowMs) === "short"
  );
}

/** HMRC doesn't have the run, and isn't about to get it. */
export function needsAction(batch: Sending, nowMs: number): boolean {
  return batch.submissionStatus !== "accepted" && !isInFlight(batch, nowMs);
}

/** Other runs have paid everybody in this rejected run again, so nothing is left to correct or send. */
export function isReplaced({ replaced, totalEmployees }: ReplacedRun): boolean {
  return (replaced?.count ?? 0) >= Math.max(1, totalEmployees);
}

/** A leaver FPS has no payments, and a correction belongs to the run that paid the arrears. */
export function canMakeAgain(batch: Pick<ListedPayRun, "batchId" | "closedYearCorrection">) {
  return !batch.closedYearCorrection && !isLeaverRun(batch);
}

/**
 * True if a changed record has stopped the run. What is stored of it can be out of date: `recordsChanged` says whether the
 * record still differs.
 */
export function isStoppedByRecord({ fpsValidation }: Pick<ListedPayRun, "fpsValidation">): boolean {
  return fpsValidation?.code === "PAYROLL_EMPLOYEE_CHANGED";
}

const OLD_ADVICE = /discard (?:and recreate the|this) payroll/iu;

/** True if an earlier release has stored what to do. It would lose what was entered, or pay people twice. */
export function hasOldAdvice({ fpsValidation }: Pick<ListedPayRun, "fpsValidation">): boolean {
  return OLD_ADVICE.test(fpsValidation?.reasonEn ?? "");
}

/** The names of a run's people. That of a leaver's own report has the leaving date, which can be wrong. */
export function peopleOf(run: Pick<PayRunTotals, "names" | "leftOn"> | undefined, t: T): string[] {
  const { names = [], leftOn } = run ?? {};
  return leftOn
    ? names.map((name) => t("banner.leaver.leftOn", { name, date: formatDate(leftOn) }))
    : names;
}

/** "Payday 28 June 2026 · 2026/27", or "Leaver FPS of 28 June 2026". */
export function monthLabel(
  batch: Pick<ListedPayRun, "payDate" | "taxYearStart" | "month" | "year"> &
    Partial<Pick<ListedPayRun, "batchId">>,
  t: T,
): string {
  const { payDate = "", taxYearStart, month, year } = batch;
  if (!/^\d{4}-\d\d-\d\d$/u.test(payDate)) {
    const isMonth = month >= 1 && month <= 12;
    return isMonth
      ? formatMonth(`${year}-${String(month).padStart(2, "0")}-01`, t.language)
      : String(year);
  }
  const date = formatLongDate(payDate, t.language);
  if (isLeaverRun(batch)) return t("banner.leaver.label", { date });
  const payday = t("banner.payday", { date });
  return taxYearStart ? `${payday} · ${formatTaxYear(taxYearStart)}` : payday;
}
