/**
 * Saves a loaded record with optimistic locking: the write succeeds only if the record is unchanged since it
 * was read. Otherwise the request is retried on the current record.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { Refusal } from "@quorvex/contracts/refusal";
import mongoose, { type QueryFilter } from "mongoose";
import { refused } from "../../platform/requests/refused.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";

const MOST_ATTEMPTS = 4;

/** Returned by an attempt when the record was changed concurrently. */
export const CHANGED = Symbol("changed");

const RECORD_CHANGED: Refusal = {
  code: "EMPLOYEE_CHANGED_MEANWHILE",
  tr: "Kayıt bu sırada değişti",
  en: "The record changed in the meantime",
};

/**
 * Throws cast errors. A value that fails to cast leaves its field unmodified, and the save validates only
 * modified fields, so it would be silently dropped.
 */
async function refuseUnfitValues(record: EmployeeRecord): Promise<void> {
  const { CastError, ValidationError } = mongoose.Error;
  try {
    await record.validate();
  } catch (error) {
    if (!(error instanceof ValidationError)) throw error;
    // Other errors concern existing values, or are raised by the save itself.
    const unfit = Object.entries(error.errors).filter(([, one]) => one instanceof CastError);
    if (unfit.length === 0) return;
    error.errors = Object.fromEntries(unfit);
    throw error;
  }
}

/**
 * Returns false if the record was changed concurrently. Validates only modified fields, so a legacy record
 * with a value that is invalid today can still be edited in other fields.
 */
export async function saveIfUnchanged(
  record: EmployeeRecord,
  condition: QueryFilter<Employee> = {},
): Promise<boolean> {
  await refuseUnfitValues(record);
  record.$where = { $and: [{ updatedAt: record.updatedAt ?? null }, condition] };
  try {
    await record.save({ validateModifiedOnly: true });
    return true;
  } catch (error) {
    // VersionError is thrown for a change inside an array, such as the cars.
    const { DocumentNotFoundError, VersionError } = mongoose.Error;
    if (error instanceof DocumentNotFoundError || error instanceof VersionError) return false;
    throw error;
  }
}

/** Retries `attempt`, which must reload the record, while it returns CHANGED. Refuses with 409 at the limit. */
export async function untilUnchanged(attempt: () => unknown): Promise<unknown> {
  for (let count = 1; count <= MOST_ATTEMPTS; count += 1) {
    // Retries are sequential.
    const outcome = await attempt();
    if (outcome !== CHANGED) return outcome;
  }
  return refused(409, RECORD_CHANGED);
}
