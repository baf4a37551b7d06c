import type { Day } from "@quorvex/contracts/payPeriod";
import { isLateReported } from "@quorvex/rules/rti/lateReason";
import type { Language } from "../../../shared/i18n/dictionary.ts";
import { lateReasonOptionsFor } from "../../fpsMessages/lateReasons.ts";
import { dayPeriodText } from "../payment/periodText.ts";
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
  const labelOf = (reason: string) =>
    options.find(({ value }) => value === reason)?.label ?? reason;
  const rows = run.payrollDetails;
  const [common, ...others] = new Set(rows.map(({ lateReason }) => lateReason));
  if (common && others.length === 0 && rows.length > 1)
    return t("createPayrollPage.submission.sameReason", { reason: labelOf(common) });
  const reasons = rows.flatMap(({ name, lateReason }) =>
    lateReason ? `${name}: ${labelOf(lateReason)}` : [],
  );
  return reasons.join(" · ") || t("createPayrollPage.submission.lateNoReason");
}
