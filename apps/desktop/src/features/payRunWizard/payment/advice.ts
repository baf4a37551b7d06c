/**
 * The buttons beside a warning. Where the program knows the sum, a button adds it or takes it off. The payment remembers which button was
 * pressed: its figures don't tell whether the advice was followed.
 */
import type { AdvisedPay, SettledAdvice } from "@quorvex/contracts/payroll";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addPounds, sumPounds } from "@quorvex/rules/money/pounds";
import type { AdditionalFieldKey } from "@quorvex/rules/pay/salaryInputs";
import { usualPayOn } from "@quorvex/rules/pay/payment/usualPayOn";
import type { UsualPay } from "@quorvex/rules/pay/usualPay";
import { formatMoney } from "../../../shared/formats/money.ts";
import type { T } from "../texts.ts";
import { weeksWith } from "./hoursByWeek.ts";
import { withBasicTyped } from "./importedLines.ts";
import { type Facts, removeField, type RunRow, withLine } from "./runRow.ts";

export interface PayChange extends AdvisedPay {
  /** A line among the adjustments, which shows that it was added. */
  netPay?: { amount: number; label: string };
  /** An extra pay item that the payment loses. */
  removed?: { field: AdditionalFieldKey; amount: number };
}

export interface Advice {
  /** The reason. Another one makes another advice. */
  about: string;
  /** Each has a button. Without any, the clerk has to find out the sum. */
  changes: readonly PayChange[];
  /** The payment is wrong until this is done, so there is no “No change needed”. */
  isDue?: true;
  /** The sum can be all of the basic pay, so the box for that can be empty. */
  canBeAll?: true;
}

export const isChange = ({ salary, workingHours }: AdvisedPay) => Boolean(salary ?? workingHours);

export const opposite = (change: AdvisedPay): AdvisedPay =>
  Object.fromEntries(Object.entries(change).map(([field, amount]) => [field, -amount]));

function payText(
  { salary = 0, workingHours = 0 }: AdvisedPay,
  [more, less]: readonly ["add", "takeOff"] | readonly ["added", "takenOff"],
  t: T,
): string {
  const way = salary + workingHours > 0 ? more : less;
  return salary
    ? t(`advice.${way}.salary`, { amount: formatMoney(Math.abs(salary)) })
    : t(`advice.${way}.workingHours`, { count: Math.abs(workingHours) });
}

export function changeText({ netPay, removed, ...pay }: PayChange, t: T): string {
  if (removed) return t("advice.takeOff.salary", { amount: formatMoney(removed.amount) });
  if (!netPay) return payText(pay, ["add", "takeOff"], t);
  const way = netPay.amount > 0 ? "add" : "takeOff";
  return t(`advice.${way}.netPay`, { amount: formatMoney(Math.abs(netPay.amount)) });
}

/** What a pressed button has changed. */
export const doneText = (pay: AdvisedPay, t: T) => payText(pay, ["added", "takenOff"], t);

/** A salary that was typed with the sum, to the penny, is what the button makes. */
export const isTypedWith = ({ row, usual }: { row: RunRow; usual: UsualPay }, pounds: number) =>
  row.salary === addPounds(usual.salary, pounds);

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
  { changes, canBeAll }: Advice,
): readonly PayChange[] | undefined {
  const basicPay = basicPayOf(row);
  if (basicPay === null && !row.pal && !canBeAll && changes.some(isChange)) return undefined;
  // Hours have no exact sum in pounds, and nothing can be taken off pay that isn't there.
  const field = row.salaryType === "fixed" ? "salary" : "workingHours";
  return changes.filter(
    (change) => !isChange(change) || (change[field] && addPounds(basicPay, change[field]) >= 0),
  );
}

function changed(row: RunRow, facts: Facts, { salary, workingHours, netPay }: PayChange) {
  if (netPay) return { adjustments: withLine(row.adjustments, netPay) };
  if (salary) return { salary: addPounds(row.salary, salary) };
  if (!workingHours) return {};
  if (row.hourLines) {
    const normal = row.hourLines.find(({ kind }) => kind === "normal");
    return withBasicTyped(row, facts, { hours: addPounds(normal?.hours, workingHours) });
  }
  const { hoursBeforeReduce: before } = row;
  const hours = addPounds(row.workingHours, workingHours);
  return {
    workingHours: hours,
    ...weeksWith(row, hours),
    ...(before && { hoursBeforeReduce: addPounds(before, workingHours) }),
  };
}

/** What a button changes in the row. After one that takes back what another has added, there is nothing to remember. */
export function withAdvice(
  row: RunRow,
  facts: Facts,
  { netPay, removed, ...settled }: SettledAdvice & PayChange,
): Partial<RunRow> {
  // The payment itself tells, and whoever changes it back is asked again.
  if (netPay) return changed(row, facts, { netPay });
  if (removed) return removeField(row, removed.field);
  // Unlike typing, a button answers no other question about the pay.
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
    salary: sumPounds(advice.map((one) => one.salary)),
    workingHours: sumPounds(advice.map((one) => one.workingHours)),
  };
}

/** Nobody has typed what the buttons have added. */
export function withAdvised(usual: UsualPay, row: Pick<RunRow, "advice">): UsualPay {
  const { salary, workingHours } = advisedPay(row);
  // Two buttons can add and take off as many.
  const hasHours = row.advice?.some((one) => one.workingHours);
  return {
    ...usual,
    salary: addPounds(usual.salary, salary),
    ...(hasHours && { workingHours: addPounds(usual.workingHours, workingHours) }),
  };
}

/** What the row would pay if nobody had typed anything. */
export function usualOf(row: RunRow, facts: Facts, payday: Day): UsualPay {
  return withAdvised(usualPayOn(facts, payday, row.periodsCovered), row);
}
