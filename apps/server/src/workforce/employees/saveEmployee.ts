/**
 * Saving a loaded record. Its changes were judged on the record as it was read, so they are written only while it is
 * still that; otherwise the request is handled again on what is stored now.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { Response } from "express";
import mongoose, { type QueryFilter } from "mongoose";
import { refuse } from "../../platform/answers.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";

const MOST_ATTEMPTS = 4;

/** What an attempt gives when somebody else has changed the record since it was read. */
export const CHANGED = Symbol("changed");

const RECORD_CHANGED: Refusal = {
  code: "EMPLOYEE_CHANGED_MEANWHILE",
  tr: "Kayıt bu sırada değişti",
  en: "The record changed in the meantime",
};

/** A value that its field can't hold leaves the field as it was, and unchanged fields aren't checked at the save. */
async function refuseUnfitValues(record: EmployeeRecord): Promise<void> {
  const { CastError, ValidationError } = mongoose.Error;
  try {
    await record.validate();
  } catch (error) {
    if (!(error instanceof ValidationError)) throw error;
    // The others are old values, or are refused by the save itself.
    const unfit = Object.entries(error.errors).filter(([, one]) => one instanceof CastError);
    if (unfit.length === 0) return;
    error.errors = Object.fromEntries(unfit);
    throw error;
  }
}

/**
 * False when somebody else has changed the record since it was read. Only changed fields are checked: an old record
 * with a value that today's rules would refuse can still be edited in other fields.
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
    // The second is what a change inside a list, such as a car's, ends in.
    const { DocumentNotFoundError, VersionError } = mongoose.Error;
    if (error instanceof DocumentNotFoundError || error instanceof VersionError) return false;
    throw error;
  }
}

/** Does a handler's work again, from reading the record on, as long as the record changes under it. */
export async function untilUnchanged(res: Response, attempt: () => unknown): Promise<void> {
  for (let count = 1; count <= MOST_ATTEMPTS; count += 1) {
    // Each attempt begins where the one before was overtaken.
    // eslint-disable-next-line no-await-in-loop
    if ((await attempt()) !== CHANGED) return;
  }
  refuse(res, 409, RECORD_CHANGED);
}
