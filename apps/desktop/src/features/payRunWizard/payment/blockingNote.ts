/** Why an employee can't have an ordinary payment on the payday. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow, RejectedPayment } from "@quorvex/contracts/payrollCreateRow";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { aggregationRefusal } from "@quorvex/rules/ni/aggregationRefusals";
import type { RunFlags } from "@quorvex/rules/pay/guards/runEligibility";
import type { Tone } from "@quorvex/ui/tone.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import type { T } from "../texts.ts";

export interface RunNote {
  tone: Tone | "rose";
  label: string;
  why: string;
  /** Of the employee's record, if it has to be corrected. */
  field?: keyof PayrollCreateRow;
}

export interface PaydayFlags extends RunFlags {
  /** A rejected payment that has to count before another one is made. */
  uncounted?: RejectedPayment | null;
  /** The payday of a discarded run that has this payment, and waits to be made again. */
  keptPayday?: Day | null;
  /** The payment is in the run that is made again now. */
  isMadeAgain?: boolean;
}

/** The advice is the same wherever a rejected payment is named. */
export function rejectedAdvice({ isOvertaken, isPartlyReplaced }: RejectedPayment, t: T): string {
  if (isOvertaken) return t("blocked.overtakenWhy");
  return t(isPartlyReplaced ? "blocked.partlyReplacedWhy" : "blocked.rejectedWhy");
}

export function rejectedNote(payment: RejectedPayment, t: T): RunNote {
  const label = t("blocked.rejected", { date: formatDate(payment.paymentDate) });
  return { tone: "danger", label, why: rejectedAdvice(payment, t) };
}

export function keptNote(payday: Day, t: T): RunNote {
  const label = t("blocked.kept", { date: formatDate(payday) });
  return { tone: "warning", label, why: t("blocked.keptWhy") };
}

type Blocker = "opening" | "firstPeriod" | "laterPayroll" | "paid" | "atHmrc" | "unsent";

/** What a run of the same period says about its payment. */
const RUN_BLOCKERS: Partial<Record<SubmissionStatus, Blocker>> = {
  accepted: "paid",
  pending: "atHmrc",
  submitting: "atHmrc",
};

function periodBlocker(flags: RunFlags): [Blocker, Day | null] {
  const {
    openPayrollBatch: run,
    laterPaymentDate: later = null,
    openingUntil,
    firstPeriodFrom = null,
  } = flags;
  if (run) {
    const blocker = RUN_BLOCKERS[run.submissionStatus ?? "draft"] ?? "unsent";
    // "Already paid" would read as if the person had the money for the days until then.
    return blocker === "paid" && firstPeriodFrom
      ? ["firstPeriod", firstPeriodFrom]
      : [blocker, null];
  }
  if (later) return ["laterPayroll", later];
  return openingUntil ? ["opening", openingUntil] : ["firstPeriod", firstPeriodFrom];
}

/** The one reason that is shown for an employee who can't have an ordinary payment. */
export function blockingNote(flags: PaydayFlags, t: T): RunNote | null {
  const { aggBlock: code, aggReason, niLetterNotAllowed: letter = "" } = flags;
  if (!flags.hasOpenPayrollThisPeriod) return null;
  if (flags.taxCodeMissing || letter) {
    const key =
      `createPayrollModal.p11.${letter ? "niLetterNotAllowed" : "taxCodeMissing"}` as const;
    return {
      tone: "danger",
      label: t(key, { letter }),
      why: t(`${key}Why`, { letter }),
      field: letter ? "nicCategory" : "taxCode",
    };
  }
  if (code) {
    const key =
      `createPayrollModal.p51.${code === "AGG_OTHER_OPEN_RUN" ? "openRun" : "other"}` as const;
    return {
      tone: "warning",
      label: t(key),
      why: t(`${key}Why`, { reason: aggregationRefusal(code, aggReason)[t.language] }),
    };
  }
  if (flags.payFrequencyMissing) {
    return {
      tone: "danger",
      label: t("createPayrollModal.payFrequencyMissing"),
      why: t("createPayrollModal.payFrequencyMissingWhy"),
      field: "payrollType",
    };
  }
  if (flags.keptPayday) return keptNote(flags.keptPayday, t);
  if (flags.uncounted) return rejectedNote(flags.uncounted, t);
  const [blocker, day] = periodBlocker(flags);
  const isOvertaken = blocker === "laterPayroll" && flags.isMadeAgain;
  return {
    tone: "warning",
    label: t(`blocked.${blocker}`, { date: formatDate(day) }),
    why: t(isOvertaken ? "blocked.laterThanKeptWhy" : `blocked.${blocker}Why`),
  };
}
