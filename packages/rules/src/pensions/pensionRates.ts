/** Which contribution rates an employee's record has once its pension settings are saved. */
import type { Refusal } from "@quorvex/contracts/refusal";
import { poundsTyped as numberTyped } from "../money/typedAmounts.ts";

/** Percent: the minimum for automatic enrolment, 8 % with tax relief and at least 3 % of it the employer's. */
export const DEFAULT_EMPLOYEE_RATE = 5;
export const DEFAULT_EMPLOYER_RATE = 3;

/** Who earns more has to be enrolled: pounds a year (Pensions Act 2008 s. 3(1)(c)). The tax year's rates don't have it. */
export const ENROLMENT_TRIGGER = 10_000;

export const PENSION_RATE_MSG = {
  PENSION_RATE_INVALID: {
    code: "PENSION_RATE_INVALID",
    tr: "Emeklilik oranı 0 ile 100 arasında bir sayı olmalı.",
    en: "A pension rate must be a number from 0 to 100.",
  },
  PENSION_RATES_REQUIRED: {
    code: "PENSION_RATES_REQUIRED",
    tr: "İş yeri emeklilik planındaki çalışanın ya da işverenin oranı 0'dan büyük olmalı.",
    en: "An employee in the workplace pension needs an employee or employer rate above 0.",
  },
} as const satisfies Record<string, Refusal>;

export type PensionRateError = keyof typeof PENSION_RATE_MSG;

export type RateValue =
  | { given: false }
  | { given: true; invalid: true }
  | { given: true; invalid?: undefined; value: number };

/** Parses a rate from a request or a record. An empty value means "not given"; 0 is a valid rate. */
export function rateValue(rate: unknown): RateValue {
  const isEmpty = typeof rate === "string" && rate.trim() === "";
  if (rate === undefined || rate === null || isEmpty) return { given: false };
  const value = numberTyped(rate);
  return value >= 0 && value <= 100 ? { given: true, value } : { given: true, invalid: true };
}

function isInvalid(rate: unknown): boolean {
  const read = rateValue(rate);
  return read.given && read.invalid === true;
}

function validRate(rate: unknown): number | null {
  const read = rateValue(rate);
  return read.given && !read.invalid ? read.value : null;
}

interface Rate {
  sent: number | null;
  stored: number | null;
  /** The rate in force after the change. */
  effective: number;
}

function rateAfter(sentRate: unknown, storedRate: unknown, otherwise: number): Rate {
  const sent = validRate(sentRate);
  const stored = validRate(storedRate);
  return { sent, stored, effective: sent ?? stored ?? otherwise };
}

function changes({ sent, stored }: Rate): boolean {
  return sent !== null && sent !== stored;
}

/** A rate is saved if it was sent. For a scheme member with no stored rate, the default is saved too. */
function isWritten({ sent, stored }: Rate, isMember: boolean): boolean {
  return sent !== null || (isMember && stored === null);
}

export interface PensionRates {
  employeeRate?: number;
  employerRate?: number;
}

export interface RatesChange {
  /** `workplacePension` after the change. */
  status: unknown;
  /** The employee's and the employer's rate as they were sent. */
  ee?: unknown;
  er?: unknown;
  /** The record as it is stored. */
  cur?: { [Field in "workplacePension" | "employeeRate" | "employerRate"]?: unknown } | null;
}

/** The rates that a change of the pension settings writes. */
export function ratesFor({
  status,
  ee,
  er,
  cur,
}: RatesChange): PensionRates | { error: PensionRateError } {
  if (isInvalid(ee) || isInvalid(er)) return { error: "PENSION_RATE_INVALID" };
  const employee = rateAfter(ee, cur?.employeeRate, DEFAULT_EMPLOYEE_RATE);
  const employer = rateAfter(er, cur?.employerRate, DEFAULT_EMPLOYER_RATE);
  const isMember = status === "opt-in";
  const joins = isMember && cur?.workplacePension !== "opt-in";
  const isNew = joins || (isMember && (changes(employee) || changes(employer)));
  // A record that was stored with 0 and 0 can still be edited in other respects.
  if (isNew && employee.effective === 0 && employer.effective === 0) {
    return { error: "PENSION_RATES_REQUIRED" };
  }
  return {
    ...(isWritten(employee, isMember) && { employeeRate: employee.effective }),
    ...(isWritten(employer, isMember) && { employerRate: employer.effective }),
  };
}
