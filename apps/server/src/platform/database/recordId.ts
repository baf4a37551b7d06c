/** Record ids in paths and bodies. */
import type { Types } from "mongoose";

/** An ObjectId or its hex string. */
export type AnyId = Types.ObjectId | string;

const RECORD_ID = /^[\da-f]{24}$/iu;

export function isRecordId(value: unknown): value is string {
  return typeof value === "string" && RECORD_ID.test(value);
}

/** True if an optional id was sent as an object, a list, a number or a boolean instead of text. */
export function isMalformedId(value: unknown): boolean {
  return Boolean(value) && typeof value !== "string";
}

/** Compares ids in either form. False when either is missing. */
export function isSameId(one: unknown, other: unknown): boolean {
  return Boolean(one) && Boolean(other) && String(one) === String(other);
}
