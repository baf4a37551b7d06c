/** Reads single values of a request. */
import mongoose, { Types } from "mongoose";
import { isRecordId } from "../platform/database/recordId.ts";

/** Throws the error that is answered 400 INVALID_ID. Unlike a query's own cast, it refuses a list. */
export function idOf(value: unknown): Types.ObjectId {
  if (!isRecordId(value)) throw new mongoose.Error.CastError("ObjectId", typeof value, "id");
  return new Types.ObjectId(value);
}

/** Null for a missing or empty value. */
export function optionalIdOf(value: unknown): Types.ObjectId | null {
  return value ? idOf(value) : null;
}

/** The elements of a list that are objects, with untrusted fields. */
export function objectsIn(list: readonly unknown[]): Readonly<Record<string, unknown>>[] {
  return list.filter((item): item is Record<string, unknown> => item instanceof Object);
}
