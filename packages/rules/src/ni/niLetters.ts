/** Which NI category letter applies to a payment, who may hold it, and whether NICs are due at all. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { nextDay, toYmd } from "../calendar/days.ts";
import { addYearsMonths } from "../calendar/monthSteps.ts";

/** Held only by women who made the reduced-rate election, open until 1977 (RTI rules 7849 and 7955). */
export const MARRIED_WOMEN_LETTERS: readonly string[] = ["B", "E", "I", "T"];
export const MARRIED_WOMEN_LAST_DOB: Day = "1961-04-05";

/** Age-limited letters: the age at which each ends and the letter that replaces it (CA44 §58). */
export const LETTER_FROM_AGE: ReadonlyMap<string, { age: number; next: string }> = new Map([
  ["M", { age: 21, next: "A" }],
  ["Z", { age: 21, next: "J" }],
  ["H", { age: 25, next: "A" }],
]);
const of36Months = (next: string) => ({ months: 36, next });
/**
 * Letters that veterans, Freeports and Investment Zones have only in the first months of a job, with the letter that follows. HMRC
 * can count from an earlier day than the record's start, after a move of the business for example.
 */
export const LETTER_FROM_START: ReadonlyMap<string, { months: number; next: string }> = new Map([
  ["V", { months: 12, next: "A" }],
  ["F", of36Months("A")],
  ["I", of36Months("B")],
  ["L", of36Months("J")],
  ["S", of36Months("C")],
  ["N", of36Months("A")],
  ["E", of36Months("B")],
  ["D", of36Months("J")],
  ["K", of36Months("C")],
]);
/** Class 1 NICs begin on the 16th birthday (SSCBA 1992 s. 6(1)(a)). */
const LIABLE_FROM_AGE = 16;

/** Normalises an NI letter to upper case. Defaults to A. */
export function niLetterOf(letter: string | null | undefined): string {
  return letter?.trim().toUpperCase() || "A";
}

/** Dates of birth are stored at UTC midnight, so an instant means its UTC date. */
function birthDayOf(value: unknown): Day | null {
  if (value instanceof Date) {
    return Number.isNaN(value.getTime()) ? null : value.toISOString().slice(0, 10);
  }
  return typeof value === "string" && /^\d{4}-\d{2}-\d{2}/.test(value) ? toYmd(value) : null;
}

/** Whole years; a 29 February birthday is reached on 1 March in a common year. */
export function ageOn(dateOfBirth: unknown, day: unknown): number | null {
  const born = birthDayOf(dateOfBirth);
  const on = birthDayOf(day);
  if (born === null || on === null) return null;
  const years = Number(on.slice(0, 4)) - Number(born.slice(0, 4));
  return on.slice(5) < born.slice(5) ? years - 1 : years;
}

export interface LetterFacts {
  letter?: string | null;
  dateOfBirth?: unknown;
  payDate?: unknown;
}

/** The letter that a payment is worked out and reported with. */
export function effectiveLetter({ letter, dateOfBirth, payDate }: LetterFacts): string {
  const held = niLetterOf(letter);
  const change = LETTER_FROM_AGE.get(held);
  if (!change) return held;
  const age = ageOn(dateOfBirth, payDate);
  return age !== null && age >= change.age ? change.next : held;
}

export interface LetterHolder {
  letter?: string | null;
  gender?: string | null;
  dateOfBirth?: unknown;
}

export function letterAllowed({ letter, gender, dateOfBirth }: LetterHolder): boolean {
  if (!MARRIED_WOMEN_LETTERS.includes(niLetterOf(letter))) return true;
  const recorded = gender?.trim() ?? "";
  if (recorded === "M" || recorded.toLowerCase() === "male") return false;
  const born = birthDayOf(dateOfBirth);
  return born !== null && born <= MARRIED_WOMEN_LAST_DOB;
}

export interface LiabilityFacts {
  niLiable?: boolean | null;
  dateOfBirth?: unknown;
  payDate?: unknown;
}

/** Whether Class 1 NICs are due on a payment; without a date of birth they are. */
export function niLiableOn({ niLiable, dateOfBirth, payDate }: LiabilityFacts): boolean {
  if (niLiable === false) return false;
  const age = ageOn(dateOfBirth, payDate);
  return age === null || age >= LIABLE_FROM_AGE;
}

/** Numbers the bands from the 6th of one month to the 5th of the next; band 1 begins on 6 April of `year`. */
function birthBand(born: Day, year: number): number {
  const months = (Number(born.slice(0, 4)) - year) * 12 + Number(born.slice(5, 7)) - 4;
  return Number(born.slice(8, 10)) < 6 ? months : months + 1;
}

/** As in `ageOn`, a 29 February birthday is on 1 March in a common year. */
function birthday(born: Day, age: number): Day {
  const day = addYearsMonths(born, age, 0);
  return day.slice(5) === born.slice(5) ? day : nextDay(day);
}

/** The day of reaching State Pension age (Pensions Act 1995 sch. 4, Pensions Act 2014 s. 26). */
export function statePensionAge(dateOfBirth: unknown): Day | null {
  const born = birthDayOf(dateOfBirth);
  if (born === null) return null;
  // Everyone born before this date reached State Pension age before the first supported tax year.
  if (born < "1960-04-06") return birthday(born, 66);
  if (born < "1961-03-06") return addYearsMonths(born, 66, birthBand(born, 1960));
  if (born < "1977-04-06") return birthday(born, 67);
  // One fixed day for each band, two months apart: from 6 May 2044 to 6 March 2046.
  if (born < "1978-04-06") return addYearsMonths("2044-03-06", 0, 2 * birthBand(born, 1977));
  return birthday(born, 68);
}

export function reachedStatePensionAge(dateOfBirth: unknown, day: unknown): boolean {
  const reached = statePensionAge(dateOfBirth);
  const on = birthDayOf(day);
  return reached !== null && on !== null && on >= reached;
}
