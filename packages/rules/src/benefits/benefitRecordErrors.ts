/** Validation of a benefit record. Every payment also revalidates the records that it taxes. */
import type { BenefitFrequency, EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import { isBlank } from "../employment/starterAnswers.ts";
import { recordDay } from "./benefitYear.ts";
import { numberGiven, type RecordError } from "./recordErrors.ts";

/**
 * Checks a record step by step and reports the first problem only, or null when there is none.
 * benefitRecordErrors looks at the frequency, the amount and the match with the recurrence, then
 * leaves the dates to datesError. That order matters, because the date rules depend on the
 * frequency.
 */
export const BENEFIT_FREQUENCIES = [
  "one-time",
  "weekly",
  "monthly",
  "annual",
] as const satisfies BenefitFrequency[];
/** Pounds. */
export const BENEFIT_AMOUNT_MAX = 999_999.99;

export type BenefitErrorCode =
  | "BENEFIT_FIELD_INVALID"
  | "BENEFIT_DATES_INVALID"
  | "BENEFIT_RECURRENCE_MISMATCH";

/** An unvalidated benefit record, from the database, a form or a request. */
export type BenefitAnswers = { [Field in keyof EmployeeBenefit]?: unknown };

type BenefitError = RecordError<BenefitErrorCode>;

function amountError(amount: unknown): BenefitError | null {
  const pounds = numberGiven(amount);
  const field = { code: "BENEFIT_FIELD_INVALID", field: "amount" } as const;
  // Must come before the range check: NaN is neither below 0 nor above the maximum, so it would
  // pass there. Both ends of the range are allowed, while 1,000,000 gives "range".
  if (!Number.isFinite(pounds)) return { ...field, reason: "notNumber" };
  return pounds < 0 || pounds > BENEFIT_AMOUNT_MAX ? { ...field, reason: "range" } : null;
}

function dateError(field: string, reason: string): BenefitError {
  return { code: "BENEFIT_DATES_INVALID", field, reason };
}

function datesError(record: BenefitAnswers): BenefitError | null {
  const { effectiveDate, endDate, paymentFrequency, recurrenceType } = record;
  const start = recordDay(effectiveDate);
  if (start === null)
    return dateError("effectiveDate", isBlank(effectiveDate) ? "missing" : "format");
  // A one-time benefit needs only its start, so its end date isn't read, even if it is malformed.
  if (paymentFrequency === "one-time") return null;
  if (isBlank(endDate)) {
    // An ongoing benefit may run without an end; a fixed-term one may not.
    return recurrenceType === "fixed_term" ? dateError("endDate", "missing") : null;
  }
  const end = recordDay(endDate);
  if (end === null) return dateError("endDate", "format");
  // The same day is allowed for both. A start of 2026-04-06 with an end of 2026-04-05 gives
  // "beforeStart".
  return end < start ? dateError("endDate", "beforeStart") : null;
}

export function benefitRecordErrors(
  record: BenefitAnswers | null | undefined,
): RecordError<BenefitErrorCode> | null {
  // With no record at all, the error names the amount as the missing field.
  if (!record) return { code: "BENEFIT_FIELD_INVALID", field: "amount", reason: "missing" };
  const { amount, paymentFrequency, recurrenceType } = record;
  if (!BENEFIT_FREQUENCIES.some((known) => known === paymentFrequency)) {
    return { code: "BENEFIT_FIELD_INVALID", field: "paymentFrequency", reason: "unknown" };
  }
  const wrongAmount = amountError(amount);
  if (wrongAmount) return wrongAmount;
  // Only this direction is refused. A one-time frequency with another recurrence goes on to the
  // date check.
  if (recurrenceType === "one_time" && paymentFrequency !== "one-time") {
    return {
      code: "BENEFIT_RECURRENCE_MISMATCH",
      field: "recurrenceType",
      reason: "oneTimeFrequency",
    };
  }
  return datesError(record);
}
