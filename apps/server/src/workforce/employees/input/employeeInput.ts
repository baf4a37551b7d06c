/**
 * The employee fields that a request may write. Each rule in this folder normalises the input in place, or
 * returns a refusal.
 */
import type { Employee } from "@quorvex/contracts/employee";
import { isoDateInput } from "@quorvex/rules/rti/dateInput";
import type { StoredEmployee } from "../employeeToClient.ts";

/** A key that is present without a value removes the field from the record. */
export type EmployeeInput = Partial<Record<keyof Employee, unknown>> & {
  /** The starter answers of the form, which become `starterType`, `previousEmployment` and `openingYtd`. */
  starter?: unknown;
};

/** The record before an edit; null on a create. */
export type RecordBefore = Partial<StoredEmployee> | null;

export function has(input: EmployeeInput, field: keyof EmployeeInput): boolean {
  return input[field] !== undefined;
}

/** The field's value after the save: the input if given, otherwise the stored value. */
export function saved(input: EmployeeInput, before: RecordBefore, field: keyof Employee): unknown {
  return input[field] === undefined ? before?.[field] : input[field];
}

/** Absent, null, or empty text. */
export function isBlank(value: unknown): boolean {
  return value === undefined || value === null || (typeof value === "string" && !value.trim());
}

/**
 * A day in stored form: midnight UTC. Input that isn't a real day becomes an invalid Date, which fails on
 * save.
 */
export function storedDay(sent: unknown): Date | null {
  return isBlank(sent) ? null : new Date(isoDateInput(sent) ?? Number.NaN);
}

/** Undefined for anything but true or false, as a boolean or as text. */
export function readYesNo(value: unknown): boolean | undefined {
  if (value === true || value === "true") return true;
  return value === false || value === "false" ? false : undefined;
}
