/**
 * What a request may write of an employee. The rules of this room bring it into the form that the record keeps: each
 * changes the input in place, and gives the refusal when it can't.
 */
import type { Employee } from "@quorvex/contracts/employee";
import { isoDateInput } from "@quorvex/rules/rti/dateInput";
import type { StoredEmployee } from "../employeeToClient.ts";

/** A field that is there without a value is removed from the record. */
export type EmployeeInput = Partial<Record<keyof Employee, unknown>> & {
  /** The starter answers of the form, which become `starterType`, `previousEmployment` and `openingYtd`. */
  starter?: unknown;
};

/** The record before an edit; null on a create. */
export type RecordBefore = Partial<StoredEmployee> | null;

export function has(input: EmployeeInput, field: keyof EmployeeInput): boolean {
  return input[field] !== undefined;
}

/** A field as it will be saved. */
export function saved(input: EmployeeInput, before: RecordBefore, field: keyof Employee): unknown {
  return input[field] === undefined ? before?.[field] : input[field];
}

/** Absent, null, or empty text. */
export function isBlank(value: unknown): boolean {
  return value === undefined || value === null || (typeof value === "string" && !value.trim());
}

/**
 * A day as records keep it: midnight UTC, which every reader takes for the same day. What was sent and is no real day
 * becomes an invalid date, which no record takes.
 */
export function storedDay(sent: unknown): Date | null {
  return isBlank(sent) ? null : new Date(isoDateInput(sent) ?? Number.NaN);
}

/** Yes, no, or undefined for what is neither. */
export function readYesNo(value: unknown): boolean | undefined {
  if (value === true || value === "true") return true;
  return value === false || value === "false" ? false : undefined;
}
