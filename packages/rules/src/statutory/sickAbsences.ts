/** Sickness absences as the rules of sick pay read them, and the days that they cover. */
import type { SickPayMode, SickPayRecord, SicknessAbsence } from "@quorvex/contracts/employee";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { toYmd } from "../calendar/days.ts";
import { normaliseFreq, periodRange } from "../calendar/payPeriods.ts";
import { penceOf } from "../money/pounds.ts";
import { type Fraction, fractionOf, wholePence } from "./fraction.ts";

/** Average weekly earnings: a stored fraction of pence, or a number of pounds entered by the user. */
export type StoredOrTyped = { num?: number | null; den?: number | null } | number | null;

export interface SickAbsence {
  start: Day;
  /** None while the employee is still off sick. */
  end?: Day | null;
  awe?: StoredOrTyped;
  /** Qualifying weekdays in place of the employee's own. */
  pattern?: readonly number[] | null;
  payMode?: SickPayMode;
  ineligibleReason?: string | null;
}

/** Where no qualifying days were agreed, the law takes Wednesday (SSP Regulations 1982 reg. 5). */
const DAY_BY_LAW = 3;

export function normalisePattern(pattern: readonly number[] | null | undefined): number[] {
  const days = [0, 1, 2, 3, 4, 5, 6].filter((weekday) => pattern?.includes(weekday));
  return days.length > 0 ? days : [DAY_BY_LAW];
}

export function aweFraction(awe: StoredOrTyped | undefined): Fraction | null {
  if (typeof awe !== "number") return fractionOf(awe);
  return Number.isFinite(awe) && awe >= 0 ? wholePence(penceOf(awe)) : null;
}

function absenceOf(stored: SicknessAbsence): SickAbsence[] {
  const start = toYmd(stored.start);
  if (start === null) return [];
  const { awe, pattern, payMode, ineligibleReason } = stored;
  return [
    {
      start,
      end: toYmd(stored.end),
      awe: awe ?? null,
      pattern: pattern?.length ? pattern : null,
      payMode: payMode === "company" ? "company" : "deduct",
      ineligibleReason: ineligibleReason || null,
    },
  ];
}

/** The absences of a stored record, in its order. */
export function absencesFromRecord(record: SickPayRecord | null | undefined): SickAbsence[] {
  return record?.absences?.flatMap(absenceOf) ?? [];
}

/** The tax period that sick pay is paid for: irregular payments take the tax week. */
export function sickPayPeriod(payDay: Day, frequency: unknown): DayRange {
  return periodRange(payDay, normaliseFreq(frequency) ?? "M1");
}

export function isSickIn(period: DayRange, { start, end }: SickAbsence): boolean {
  return start <= period.end && (!end || end >= period.start);
}

/** Whether an absence overlaps the tax period of a payday. */
export function sspTouchesPeriod(
  record: SickPayRecord | null | undefined,
  payDay: unknown,
  frequency: unknown,
): boolean {
  const absences = absencesFromRecord(record);
  const day = toYmd(payDay);
  if (absences.length === 0 || day === null) return false;
  const period = sickPayPeriod(day, frequency);
  return absences.some((absence) => isSickIn(period, absence));
}

export function sickActiveOn(record: SickPayRecord | null | undefined, day: Day): boolean {
  const thatDay = { start: day, end: day };
  return absencesFromRecord(record).some((absence) => isSickIn(thatDay, absence));
}
