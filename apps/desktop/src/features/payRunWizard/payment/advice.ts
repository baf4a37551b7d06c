/**
 * What a warning advises by a sum that the program knows. A button does it, and the payment remembers that: its figures don't tell
 * whether the advice was followed.
 */
import type { AdvisedPay, SettledAdvice } from "@quorvex/contracts/payroll";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toPenny } from "@quorvex/rules/money/pounds";
import { usualPayOn } from "@quorvex/rules/pay/payment/usualPayOn";
import type { UsualPay } from "@quorvex/rules/pay/usualPay";
import { formatMoney } from "../../../shared/formats/money.ts";
import type { T } from "../texts.ts";
import { withBasicTyped } from "./importedLines.ts";
import { type Facts, type RunRow, withLine } from "./runRow.ts";

export interface PayChange extends AdvisedPay {
  /** A line among the adjustments, which shows that it was added. */
  netPay?: { amount: number; label: string };
}

export interface Advice {
  /** The reason. Another one makes another advice. */
  about: string;
  /** Each has a button. Without any, the clerk has to find out the sum. */
  changes: readonly PayChange[];
  /** Wrong until it is done. */
  isDue?: true;
}

export const isChange = ({ salary, workingHours }: AdvisedPay) => Boolean(salary ?? workingHours);

export const opposite = (change: AdvisedPay): AdvisedPay =>
  Object.fromEntries(Object.entries(change).map(([field, amount]) => [field, -amount]));

export function changeText({ salary = 0, workingHours = 0, netPay }: PayChange, t: T): string {
  const way = (netPay?.amount ?? salary + workingHours) > 0 ? "add" : "takeOff";
  if (netPay) return t(`advice.${way}.netPay`, { amount: formatMoney(Math.abs(netPay.amount)) });
  return salary
    ? t(`advice.${way}.salary`, { amount: formatMoney(Math.abs(salary)) })
    : t(`advice.${way}.workingHours`, { count: Math.abs(workingHours) });
}

const sumOf = (pounds: number | null | undefined, more = 0) => toPenny((pounds ?? 0) + more);

/** A salary that was typed with the sum, to the penny, is what the button makes. */
export const isTypedWith = ({ row, usual }: { row: RunRow; usual: UsualPay }, pounds: number) =>
  row.salary === sumOf(usual.salary, pounds);

export const isSettled = ({ advice = [] }: Pick<RunRow, "advice">, about: string) =>
  advice.some((one) => one.about === about);

/** What a change is added to. Null if the box is empty. */
function basicPayOf({ salaryType, salary, workingHours, hourLines }: RunRow): number | null {
  if (salaryType === "fixed") return salary;
  const normal = hourLines?.find(({ kind }) => kind === "normal");
  return normal ? (normal.hours ?? null) : workingHours;
}

/** The changes that have a button. Undefined while the box for the basic pay is empty: the button's sum would pass for the answer. */
export function changesOffered(
  row: RunRow,
  changes: readonly PayChange[],
): readonly PayChange[] | undefined {
  const basicPay = basicPayOf(row);
  if (basicPay === null && !row.pal && changes.some(isChange)) return undefined;
  // Hours have no exact sum in pounds, and nothing can be taken off pay that isn't there.
  const field = row.salaryType === "fixed" ? "salary" : "workingHours";
  return changes.filter(
    (change) => !isChange(change) || sumOf(basicPay, change[field] ?? Number.NaN) >= 0,
  );
}

function changed(row: RunRow, facts: Facts, { salary, workingHours, netPay }: PayChange) {
  if (netPay) return { adjustments: withLine(row.adjustments, netPay) };
  if (salary) return { salary: sumOf(row.salary, salary) };
  if (!workingHours) return {};
  if (row.hourLines) {
    const normal = row.hourLines.find(({ kind }) => kind === "normal");
    return withBasicTyped(row, facts, { hours: sumOf(normal?.hours, workingHours) });
  }
  const { hoursBeforeReduce: before } = row;
  return {
    workingHours: sumOf(row.workingHours, workingHours),
    ...(before && { hoursBeforeReduce: sumOf(before, workingHours) }),
  };
}

/** The row after a button, which answers no other question. The one that takes off what another has added leaves nothing to remember. */
export function withAdvice(
  row: RunRow,
  facts: Facts,
  { netPay, ...settled }: SettledAdvice & PayChange,
): Partial<RunRow> {
  // The line itself tells, and whoever removes it is asked again.
  if (netPay) return changed(row, facts, { netPay });
  const { recordChanged = false, linesEdited = false } = row;
  const before = row.advice ?? [];
  const others = before.filter(({ about }) => about !== settled.about);
  const isTakenBack = others.length < before.length && isChange(settled);
  const advice = isTakenBack ? others : [...others, settled];
  return { ...changed(row, facts, settled), recordChanged, linesEdited, advice };
}

/** What the buttons have added to the payment. */
export function advisedPay({ advice = [] }: Pick<RunRow, "advice">): Required<AdvisedPay> {
  return {
    salary: advice.reduce((sum, { salary }) => sumOf(sum, salary), 0),
    workingHours: advice.reduce((sum, { workingHours }) => sumOf(sum, workingHours), 0),
  };
}

/** Nobody has typed what the buttons have added. */
export function withAdvised(usual: UsualPay, row: Pick<RunRow, "advice">): UsualPay {
  const { salary, workingHours } = advisedPay(row);
  return {
    ...usual,
    salary: sumOf(usual.salary, salary),
    ...(workingHours && { workingHours: sumOf(usual.workingHours, workingHours) }),
  };
}

/** What the row would pay if nobody had typed anything. */
export function usualOf(row: RunRow, facts: Facts, payday: Day): UsualPay {
  return withAdvised(usualPayOn(facts, payday, row.periodsCovered), row);
}
