/** Lenient readers for the bodies and queries of the task, calendar, note and support routes. */
import mongoose from "mongoose";
import { isRecordId } from "../../platform/database/recordId.ts";
import { containing } from "../../platform/database/searchPattern.ts";
import { trimmed } from "../../platform/requests/texts.ts";

/** The fields of an object; anything else has none. */
export function fieldsOf(value: unknown): Readonly<Record<string, unknown>> {
  return typeof value === "object" && value !== null ? { ...value } : {};
}

/** A copy without the undefined fields, for a filter or for changes to a record. */
export function definedFields<Fields extends object>(fields: Fields): Partial<Fields> {
  const defined = Object.entries(fields).filter(([, value]) => value !== undefined);
  return Object.fromEntries(defined) as Partial<Fields>;
}

/** A list as it is; of an object, the values under its whole-number keys in ascending order. */
export function normalizeArray(value: unknown): unknown[] {
  if (Array.isArray(value)) return value;
  return Object.entries(fieldsOf(value))
    .filter(([key]) => /^\d+$/u.test(key))
    .toSorted(([one], [other]) => Number(one) - Number(other))
    .map(([, item]) => item);
}

/** A finite number, sent as a number or as text. */
export function numberOf(value: unknown): number | undefined {
  const number = typeof value === "number" ? value : Number(trimmed(value) || Number.NaN);
  return Number.isFinite(number) ? number : undefined;
}

const ISO_DAY = /^\d{4}-\d{2}-\d{2}(?=T|$)/u;

/**
 * Reads ISO 8601 text; a time without a zone is London time, the zone of the process. Anything else
 * gives an Invalid Date, which a record or a filter refuses under the field's name.
 */
export function readDate(value: unknown): Date {
  const text = trimmed(value) ?? "";
  const day = ISO_DAY.exec(text)?.[0];
  // `Date` would read 30 February as 2 March.
  const dayExists = day !== undefined && new Date(day).getUTCDate() === Number(day.slice(-2));
  return new Date(dayExists ? text : Number.NaN);
}

/** Undefined leaves the field as it is; an empty value clears it. */
export function optionalDate(value: unknown): Date | null | undefined {
  if (value === undefined) return undefined;
  return value ? readDate(value) : null;
}

/** The id of a list filter. A malformed one throws the error that is answered with INVALID_ID. */
export function idFilter(value: unknown, field: string): string | undefined {
  if (!value) return undefined;
  if (!isRecordId(value)) throw new mongoose.Error.CastError("ObjectId", value, field);
  return value;
}

/** The filter of a search in title and description. It is an `$or`: join it to another one with `$and`. */
export function searchFilter(search: unknown) {
  if (typeof search !== "string" || !search) return {};
  return { $or: [{ title: containing(search) }, { description: containing(search) }] };
}
