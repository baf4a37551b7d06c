/** The lines of an hours breakdown: their kinds, how one is made, and what they come to. */
import type { HourLine, HourLineKind, HoursKind } from "@quorvex/contracts/hourLine";
import type { PayrollAdditions } from "@quorvex/contracts/payroll";
import { poundsOf } from "../money/pounds.ts";
import { textOf } from "../rti/fieldText.ts";
import {
  centiHours,
  hoursLinePence,
  hundredths,
  pence,
  type PricedHours,
} from "./hourLinesPence.ts";

export const LINE_KINDS: readonly HourLineKind[] = [
  "normal",
  "overtime",
  "holiday",
  "rolledUpHoliday",
  "bonus",
  "commission",
];
export const HOUR_KINDS: readonly HoursKind[] = ["normal", "overtime", "holiday"];

/** The extra pay items that lines can carry. */
export type CarriedAddition = keyof Pick<
  PayrollAdditions,
  "overtimePay" | "holidayPay" | "bonus" | "commission"
>;

/** The part of the pay that a line's amount belongs to. */
export const KIND_TARGET = {
  normal: "basic",
  overtime: "overtimePay",
  holiday: "holidayPay",
  rolledUpHoliday: "holidayPay",
  bonus: "bonus",
  commission: "commission",
} as const satisfies Readonly<Record<HourLineKind, "basic" | CarriedAddition>>;

export const MAX_MULTIPLIER = 5;
export const MAX_LINES = 60;

export function isLineKind(kind: unknown): kind is HourLineKind {
  return LINE_KINDS.some((known) => known === kind);
}

export function isHoursKind(kind: unknown): kind is HoursKind {
  return HOUR_KINDS.some((known) => known === kind);
}

/** False for an amount, and for overtime of which only the pay is known. An emptied box is null, so such a line still has hours. */
export function hasHours<Line extends { kind?: unknown; hours?: unknown; rate?: unknown }>(
  line: Line,
): line is Line & { kind: HoursKind } {
  const { kind, hours, rate } = line;
  return isHoursKind(kind) && (kind !== "overtime" || hours !== undefined || rate !== undefined);
}

export interface HoursLineInput extends PricedHours {
  kind: HoursKind;
  code?: unknown;
  multiplier?: number | string | null;
}

/** A line being edited. `amount` is null until the line can be priced. */
export type HoursLineDraft = Omit<HourLine, "amount"> & { amount: number | null };

function twoDecimals(value: unknown): number | null {
  const whole = hundredths(value);
  return whole === null ? null : whole / 100;
}

export function makeHoursLine(input: HoursLineInput): HoursLineDraft {
  const { kind, hours, rate, multiplier = 1 } = input;
  const code = textOf(input.code);
  const amountPence = hoursLinePence({ hours, rate, multiplier });
  return {
    kind,
    ...(code && { code }),
    hours: twoDecimals(hours),
    rate: twoDecimals(rate),
    multiplier,
    amount: amountPence === null ? null : poundsOf(amountPence),
  };
}

export interface LinesTotals extends Record<`${"basic" | CarriedAddition}Pence`, number> {
  /** Hundredths of an hour. */
  hours: Record<HoursKind, number>;
}

/** Accepts unvalidated lines from a client or a record. Invalid values count as zero. */
export function linesTotals(lines: readonly unknown[] | null | undefined): LinesTotals {
  const totals: LinesTotals = {
    basicPence: 0,
    overtimePayPence: 0,
    holidayPayPence: 0,
    bonusPence: 0,
    commissionPence: 0,
    hours: { normal: 0, overtime: 0, holiday: 0 },
  };
  for (const line of lines ?? []) {
    const { kind, hours, amount }: Record<string, unknown> = { ...(line as object | null) };
    if (!isLineKind(kind)) continue;
    totals[`${KIND_TARGET[kind]}Pence`] += pence(amount) ?? 0;
    if (isHoursKind(kind)) totals.hours[kind] += centiHours(hours) ?? 0;
  }
  return totals;
}
