import type { Day } from "@quorvex/contracts/payPeriod";
import { isLateReported } from "@quorvex/rules/rti/lateReason";
import type { Language } from "../../../shared/i18n/dictionary.ts";
import { lateReasonOptionsFor } from "../../fpsMessages/lateReasons.ts";
import { dayPeriodText } from "../periodText.ts";
import type { T } from "../texts.ts";
import type { ReviewRun } from "./reviewRun.ts";

/** One line for each distinct pay period, in the order of the rows. */
export function periodLines(
  { payrollDetails, paymentDate }: ReviewRun,
  language: Language,
): string[] {
  const kinds = new Map(
    payrollDetails.map(({ payFreq, summary }) => {
      const covered = summary?.periodsCovered ?? 1;
      return [`${payFreq} ${covered}`, { payFreq, covered }];
    }),
  );
  const lines = [...kinds.values()].map(({ payFreq, covered }) =>
    dayPeriodText(paymentDate, payFreq, language, covered),
  );
  return [...new Set(lines)].filter(Boolean);
}

export function lateReportingText(run: ReviewRun, today: Day, t: T): string {
  if (!isLateReported(run.paymentDate, run.reportedOn ?? today))
    return t("createPayrollPage.submission.onTime");
  const options = lateReasonOptionsFor(t.language, run.paymentDate ?? today);
  const reasons = run.payrollDetails.flatMap(({ name, lateReason }) => {
    const label = options.find(({ value }) => value === lateReason)?.label ?? lateReason;
    return lateReason ? `${name}: ${label}` : [];
  });
  return reasons.join(" · ") || t("createPayrollPage.submission.lateNoReason");
}
