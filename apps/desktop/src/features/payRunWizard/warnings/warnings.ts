/**
 * Everything that the wizard warns of. Each warning has to be true for every employer, whichever days their salary pays for,
 * and an ordinary month has none. A sum may only be what the system itself paid or took off.
 *
 * To add one, write its rule in a file of this folder, with the steps that show it, and its text in `en.ts` and `tr.ts`.
 */
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { basicPayWarnings } from "./basicPay.ts";
import { benefitWarnings } from "./benefits.ts";
import { directorNicWarnings } from "./directorNic.ts";
import { earlierPaymentWarnings } from "./earlierPayments.ts";
import { employmentWarnings } from "./employment.ts";
import { hourlyPayWarnings } from "./hourlyPay.ts";
import { hoursWarnings } from "./hours.ts";
import { hoursNoticeWarnings } from "./hoursNotice.ts";
import { irregularPayWarnings } from "./irregularPay.ts";
import { leaveWarnings } from "./leave.ts";
import { openingFiguresWarnings } from "./openingFigures.ts";
import { recordWarnings } from "./record.ts";
import { sicknessWarnings } from "./sickness.ts";
import { taxCodeWarnings } from "./taxCode.ts";
import { isCalculated, type Warning, type Warnings, type WarningText } from "./warning.ts";

const WARNINGS = {
  ...openingFiguresWarnings,
  ...earlierPaymentWarnings,
  ...basicPayWarnings,
  ...employmentWarnings,
  ...irregularPayWarnings,
  ...recordWarnings,
  ...taxCodeWarnings,
  ...directorNicWarnings,
  ...benefitWarnings,
  ...leaveWarnings,
  ...sicknessWarnings,
  ...hoursNoticeWarnings,
  ...hoursWarnings,
  ...hourlyPayWarnings,
} satisfies Warnings;

export type WarningName = keyof typeof WARNINGS;

export interface FoundWarning extends WarningText {
  name: WarningName;
}

/** What can pay people twice, or can't be put right once HMRC has the pay run. */
const MOST_IMPORTANT: readonly WarningName[] = [
  "rejected",
  "netBefore",
  "netToSettle",
  "paidTwice",
  "paidSameDay",
  "paidHours",
  "tooSoon",
  "overpaidLeave",
  "neverPaid",
];
const ORDER = [...new Set([...MOST_IMPORTANT, ...(Object.keys(WARNINGS) as WarningName[])])];
const ALL = ORDER.map((name): [WarningName, Warning] => [name, WARNINGS[name]]);

/** In the order of the screen, the most important first. */
export function byImportance(a: { name: WarningName }, b: { name: WarningName }): number {
  return ORDER.indexOf(a.name) - ORDER.indexOf(b.name);
}

/** What a step warns of in this payment. */
export function warningsOf(
  worked: WorkedRow,
  step: Warning["steps"][number],
  t: T,
): FoundWarning[] {
  if (!isCalculated(worked)) return [];
  return ALL.filter(([, { steps }]) => steps.includes(step)).flatMap(([name, { textOf }]) =>
    [textOf(worked, t) ?? []]
      .flat()
      .map((found) => ({ name, ...(typeof found === "string" ? { text: found } : found) })),
  );
}
