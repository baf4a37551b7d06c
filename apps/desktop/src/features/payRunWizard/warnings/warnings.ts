/**
 * Everything that the wizard warns of. Each warning has to be true for every employer, whichever days their salary pays for,
 * and an ordinary month has none. A sum may only be what the system itself paid or took off.
 *
 * To add one, write its rule in a file of this folder, with the steps that show it, and its text in `en.ts` and `tr.ts`. Where the
 * program knows the sum, `advice` gives it a button.
 */
import type { SettledAdvice } from "@quorvex/contracts/payroll";
import { changesOffered, changeText, isChange, isSettled, opposite } from "../payment/advice.ts";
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
import {
  type CalculatedRow,
  EVERYWHERE,
  isCalculated,
  type Warning,
  type Warnings,
  type WarningText,
} from "./warning.ts";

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
  outdatedAdvice: { steps: EVERYWHERE, textOf: outdatedAdviceWarning },
} satisfies Warnings;

export type WarningName = keyof typeof WARNINGS;

export interface FoundWarning extends WarningText {
  name: WarningName;
}

/** What can pay people twice, or can't be put right once HMRC has the pay run. */
const MOST_IMPORTANT: readonly WarningName[] = [
  "outdatedAdvice",
  "rejected",
  "netBefore",
  "netToSettle",
  "paidTwice",
  "paidSameDay",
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

export function isAboutStarter({ name }: Pick<FoundWarning, "name">): boolean {
  const warning: Warning = WARNINGS[name];
  return warning.isAboutStarter === true;
}

function found(
  warnings: readonly [WarningName, Warning][],
  worked: CalculatedRow,
  t: T,
): FoundWarning[] {
  return warnings.flatMap(([name, { textOf }]) =>
    [textOf(worked, t) ?? []]
      .flat()
      .map((one) => ({ name, ...(typeof one === "string" ? { text: one } : one) })),
  );
}

/** What a button has added for a reason that has changed since: all that is advised now would come on top of it. */
function outdatedAdviceWarning(worked: CalculatedRow, t: T): WarningText[] {
  const { row, basis } = worked;
  // The reason for hours is on the phone.
  const isKnown = ({ workingHours }: SettledAdvice) => !workingHours || basis.entered;
  const added = row.advice?.filter((one) => isChange(one) && isKnown(one)) ?? [];
  if (added.length === 0) return [];
  const others = ALL.filter(([name]) => name !== "outdatedAdvice");
  const reasons = found(others, worked, t).map(({ advice }) => advice?.about);
  return added
    .filter(({ about }) => !reasons.includes(about))
    .map(({ about, ...change }) => ({
      text: t("advice.outdated", { change: changeText(change, t) }),
      advice: { about, changes: [opposite(change)], isDue: true },
    }));
}

/** The warning with its buttons. Null once one of them was pressed. */
export function openWarning<Found extends WarningText>(
  { row }: WorkedRow,
  { advice, ...warning }: Found,
): (Omit<Found, "advice"> & Pick<WarningText, "advice">) | null {
  if (!advice || advice.isDue) return { ...warning, ...(advice && { advice }) };
  if (isSettled(row, advice.about)) return null;
  const changes = changesOffered(row, advice);
  return { ...warning, ...(changes && { advice: { ...advice, changes } }) };
}

/** What was answered with “No change needed” or “Done”. A slip can be taken back. */
export function answeredWarnings(worked: WorkedRow, t: T): WarningText[] {
  const answers = (worked.row.advice ?? []).filter((one) => !isChange(one));
  if (answers.length === 0 || !isCalculated(worked)) return [];
  return found(ALL, worked, t).filter(({ advice }) =>
    answers.some(({ about }) => about === advice?.about),
  );
}

/** What a step warns of in this payment, without what its buttons have settled. */
export function warningsOf(
  worked: WorkedRow,
  step: Warning["steps"][number],
  t: T,
): FoundWarning[] {
  if (!isCalculated(worked)) return [];
  const warnings = ALL.filter(([, { steps }]) => steps.includes(step));
  return found(warnings, worked, t).flatMap((warning) => openWarning(worked, warning) ?? []);
}
