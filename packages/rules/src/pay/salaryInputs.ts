/** Validation of a payroll row's salary and extra pay inputs. */
import type { PayrollAdditions } from "@quorvex/contracts/payroll";
import type { Refusal } from "@quorvex/contracts/refusal";
import { penceOf } from "../money/pounds.ts";

export type AdditionalFieldKey = keyof PayrollAdditions;

/** True for extra pay that comes on top of basic pay. The rest can take its place. */
const COMES_ON_TOP: Record<AdditionalFieldKey, boolean> = {
  bonus: true,
  overtimePay: true,
  commission: true,
  holidayPay: false,
  sickPay: false,
  maternity: false,
};

/** The supported extra pay items. Any other key is refused, never silently added to gross pay. */
export const ADDITIONAL_FIELD_KEYS = Object.keys(COMES_ON_TOP) as readonly AdditionalFieldKey[];
export const PAID_ON_TOP = ADDITIONAL_FIELD_KEYS.filter((key) => COMES_ON_TOP[key]);

function isAdditionalFieldKey(key: string): key is AdditionalFieldKey {
  return ADDITIONAL_FIELD_KEYS.some((known) => known === key);
}

/** The first key that isn't in `ADDITIONAL_FIELD_KEYS`, or null. */
export function unknownAdditionalField(fields: unknown): string | null {
  if (typeof fields !== "object" || fields === null) return null;
  return Object.keys(fields).find((key) => !isAdditionalFieldKey(key)) ?? null;
}

export type SalaryPartProblem = "NOT_A_NUMBER" | "NEGATIVE" | "ABOVE_FULL_SALARY";

export interface SalaryPartInput {
  /** The part of the salary that is still paid during statutory pay. */
  salaryPart: unknown;
  fullSalary: unknown;
  hourly?: boolean;
  sickDeduction?: unknown;
}

export function isFiniteNumber(value: unknown): value is number {
  return typeof value === "number" && Number.isFinite(value);
}

/** Checks only the range of the salary part, because the days worked during the leave aren't known here. */
export function checkSalaryPart({
  salaryPart,
  fullSalary,
  hourly = false,
  sickDeduction = 0,
}: SalaryPartInput): SalaryPartProblem | null {
  if (!isFiniteNumber(salaryPart) || !isFiniteNumber(sickDeduction)) return "NOT_A_NUMBER";
  const lowest = Math.min(penceOf(salaryPart), penceOf(sickDeduction));
  if (lowest < 0) return "NEGATIVE";
  if (hourly) return null;
  const highest = Math.max(penceOf(salaryPart), penceOf(sickDeduction));
  const fullPence = isFiniteNumber(fullSalary) ? penceOf(fullSalary) : 0;
  return highest > fullPence ? "ABOVE_FULL_SALARY" : null;
}

/** HMRC takes the year-to-date loan figures in whole pounds only. */
export function isWholePounds(value: unknown): boolean {
  return Number.isInteger(value);
}

export function salaryValueRefusal(field: string): Refusal {
  return {
    code: "SALARY_VALUE_INVALID",
    field,
    tr: `Maaş ya da ek kalem değeri geçerli bir sayı olmalı: ${field}.`,
    en: `The salary or extra item must be a valid number: ${field}.`,
  };
}

export function salaryPartRefusal(field: string, reason: SalaryPartProblem): Refusal {
  return {
    code: "SALARY_PART_INVALID",
    field,
    tr: `Yasal ödeme döneminde maaş kısmı geçersiz: ${reason}.`,
    en: `The salary part is not valid for a statutory pay period: ${reason}.`,
  };
}

export function loanNotWholePoundsRefusal(field: string): Refusal {
  return {
    code: "LOAN_NOT_WHOLE_POUNDS",
    field,
    tr: "Öğrenim kredisi tutarı tam sterlin olmalı.",
    en: "The student loan amount must be whole pounds.",
  };
}
