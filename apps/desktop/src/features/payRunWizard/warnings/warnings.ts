/**
 * Everything that the wizard warns of. To add a warning, write its rule in a file of this folder, with the steps that
 * show it, and its text in `en.ts` and `tr.ts`. A new file also has to be listed here, in the order of the screen.
 */
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { besideLeaveWarnings } from "./besideLeave.ts";
import { earlierPaymentWarnings } from "./earlierPayments.ts";
import { endedDeductionsWarnings } from "./endedDeductions.ts";
import { finalPaymentWarnings } from "./finalPayment.ts";
import { hoursWarnings } from "./hoursNotice.ts";
import { leaveEndedWarnings } from "./leaveEnded.ts";
import { leftOutWarnings } from "./leftOut.ts";
import { newPayWarnings } from "./newPay.ts";
import { openSicknessWarnings } from "./openSickness.ts";
import { overpayWarnings } from "./overpay.ts";
import { phoneHoursWarnings } from "./phoneHours.ts";
import { plannedHolidayWarnings } from "./plannedHoliday.ts";
import { recordPayWarnings } from "./recordPay.ts";
import { startedBeforeWarnings } from "./startedBefore.ts";
import { statutoryWarnings } from "./statutory.ts";
import { taxCodeWarnings } from "./taxCode.ts";
import { unpaidWarnings } from "./unpaid.ts";
import type { AdvisedText, Warning, Warnings } from "./warning.ts";

const WARNINGS = {
  ...earlierPaymentWarnings,
  ...recordPayWarnings,
  ...newPayWarnings,
  ...taxCodeWarnings,
  ...overpayWarnings,
  ...besideLeaveWarnings,
  ...finalPaymentWarnings,
  ...unpaidWarnings,
  ...startedBeforeWarnings,
  ...endedDeductionsWarnings,
  ...statutoryWarnings,
  ...leaveEndedWarnings,
  ...openSicknessWarnings,
  ...hoursWarnings,
  ...phoneHoursWarnings,
  ...leftOutWarnings,
  ...plannedHolidayWarnings,
} satisfies Warnings;

export type WarningName = keyof typeof WARNINGS;

export interface FoundWarning {
  name: WarningName;
  text: string;
  parts?: AdvisedText;
}

function found(name: WarningName, text: string | AdvisedText): FoundWarning {
  if (typeof text === "string") return { name, text };
  return { name, text: `${text.detail} ${text.advice}`, parts: text };
}

const ALL = Object.entries(WARNINGS) as [WarningName, Warning][];

/** What a step warns of in this payment. A refused payment has no figures to check. */
export function warningsOf(
  payment: WorkedRow,
  step: Warning["steps"][number],
  t: T,
): FoundWarning[] {
  if (payment.refusal) return [];
  return ALL.filter(([, { steps }]) => steps.includes(step)).flatMap(([name, { textOf }]) =>
    [textOf(payment, t) ?? []].flat().map((text) => found(name, text)),
  );
}
