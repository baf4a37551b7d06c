/** Ids of records, as they arrive in paths and bodies. */
import type { Types } from "mongoose";

/** As the database has it, or as text. */
export type AnyId = Types.ObjectId | string;

const RECORD_ID = /^[\da-f]{24}$/iu;

export function isRecordId(value: unknown): value is string {
  return typeof value === "string" && RECORD_ID.test(value);
}

/** Whether both name the same record, whichever form each has; nothing is the same as nothing. */
export function isSameId(one: unknown, other: unknown): boolean {
  return Boolean(one) && Boolean(other) && String(one) === String(other);
}
