/** The format of validation rules for benefit records, and the helpers shared by cars and vans. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { isBlank } from "../employment/starterAnswers.ts";
import { poundsTyped as numberTyped } from "../money/typedAmounts.ts";
import { textOf } from "../rti/fieldText.ts";
import { recordDay } from "./benefitYear.ts";

export interface RecordError<Code extends string = string> {
  code: Code;
  /** The field at fault, where there is one. */
  field?: string;
  reason: string;
}

/** A validation rule: the code, field and reason to report, and a predicate that is true if it is broken. */
export type RecordRule<Facts, Code extends string = string> = readonly [
  code: Code,
  field: string,
  reason: string,
  breaks: (facts: Facts) => boolean,
];

export function firstBroken<Facts, Code extends string>(
  rules: readonly RecordRule<Facts, Code>[],
  facts: Facts,
): RecordError<Code> | null {
  const broken = rules.find(([, , , breaks]) => breaks(facts));
  return broken ? { code: broken[0], field: broken[1], reason: broken[2] } : null;
}

/** The days on which a car or van is available, and fuel for it. */
export interface VehicleDays {
  from: Day | null;
  to: Day | null;
  fuelFrom: Day | null;
  fuelTo: Day | null;
}

/** Car and van dates must be exactly YYYY-MM-DD. Text with a time part is rejected. */
export function vehicleDay(value: unknown): Day | null {
  return typeof value === "string" && value.length !== 10 ? null : recordDay(value);
}

export function isNoDay(value: unknown): boolean {
  return !isBlank(value) && vehicleDay(value) === null;
}

export function isBefore(day: Day | null, other: Day | null): boolean {
  return day !== null && other !== null && day < other;
}

export function isOutside(day: Day | null, { from, to }: VehicleDays): boolean {
  return isBefore(day, from) || isBefore(to, day);
}

/** NaN for empty or blank input. Treating it as 0 would look like the CO2 figure of an electric car. */
export function numberGiven(value: unknown): number {
  return textOf(value).trim() === "" ? Number.NaN : numberTyped(value);
}

export function isWholeBetween(value: unknown, least: number, most: number): boolean {
  const number = numberGiven(value);
  return Number.isInteger(number) && number >= least && number <= most;
}
