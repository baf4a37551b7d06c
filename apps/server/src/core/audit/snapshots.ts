/** The before and after states in an audit row: only changed fields, and never a secret. */
import type { AuditDiff, Fields } from "@quorvex/contracts/auditLog";
import mongoose from "mongoose";
import { isSealed } from "../../platform/secretBox.ts";

/** Removed at any depth. */
export const SENSITIVE_FIELDS: ReadonlySet<string> = new Set([
  "password",
  "passwordHash",
  "apiKey",
  "token",
  "refreshToken",
  "secret",
  "nationalInsuranceNumber",
  "nicNumber",
  "bankAccount",
  "accountNo",
  "sortCode",
  "buildingSocRef",
  "__v",
  "agentGatewayPassword",
  "passwordEnc",
  "smtpPassword",
  "resetUrl",
  "tempPassword",
  "newPassword",
  "currentPassword",
]);
const DEEPEST = 6;
const MAX_TEXT_LENGTH = 5_000;
/** The database refuses a row above 16 MB, and the change would leave no trace. */
const MAX_DETAILS_BYTES = 256 * 1024;

/** Ids, decimals and binary data are objects in JavaScript, but must be treated as scalars. */
function isSingleValue(value: object): boolean {
  return value instanceof mongoose.mongo.BSON.BSONValue || value instanceof Uint8Array;
}

/** Converts a Mongoose document to a plain object; returns any other value unchanged. */
function plain(value: unknown): unknown {
  return value instanceof mongoose.Document ? value.toObject({ flattenMaps: true }) : value;
}

/** A row with larger details is stored without them. */
export function areTooLarge(details: object): boolean {
  return mongoose.mongo.BSON.calculateObjectSize(details) > MAX_DETAILS_BYTES;
}

/** The length tells two long texts apart that begin alike. */
export function shortened(text: string): string {
  if (text.length <= MAX_TEXT_LENGTH) return text;
  return `${text.slice(0, MAX_TEXT_LENGTH)}… (${text.length})`;
}

/** A copy without secrets, and with only the start of long texts. */
export function redact(value: unknown, depth = 0): unknown {
  if (typeof value === "string") return shortened(value);
  if (typeof value !== "object" || value === null || value instanceof Date) return value;
  if (depth > DEEPEST) return Array.isArray(value) ? [] : {};
  if (isSingleValue(value)) return value;
  if (Array.isArray(value)) {
    return value.map((item) => (isSealed(item) ? undefined : redact(item, depth + 1)));
  }
  return Object.fromEntries(
    Object.entries(plain(value) as Fields)
      .filter(([key, field]) => !SENSITIVE_FIELDS.has(key) && !isSealed(field))
      .map(([key, field]) => [key, redact(field, depth + 1)]),
  );
}

/** Compares as JSON, so a date equals its ISO string and an id its hex string. */
function isSame(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}

type Given = object | null | undefined;

/** The changed fields that may be logged. A field that is sealed before or after counts as a secret. */
function changedKeys(before: Fields, after: Fields): string[] {
  return [...new Set([...Object.keys(before), ...Object.keys(after)])].filter(
    (key) =>
      !SENSITIVE_FIELDS.has(key) &&
      !isSealed(before[key]) &&
      !isSealed(after[key]) &&
      !isSame(before[key], after[key]),
  );
}

function pick(fields: Fields, keys: readonly string[]): Fields | null {
  const present = keys.filter((key) => Object.hasOwn(fields, key));
  return present.length > 0 ? Object.fromEntries(present.map((key) => [key, fields[key]])) : null;
}

/** Takes redacted copies. Keeps only the changed fields of an update, and the whole copy otherwise. */
export function buildChangedFieldsSnapshot(
  before: unknown,
  after: unknown,
): { before: unknown; after: unknown } {
  if (!before || !after) return { before: before ?? null, after: after ?? null };
  const keys = changedKeys(before as Fields, after as Fields);
  return { before: pick(before as Fields, keys), after: pick(after as Fields, keys) };
}

export function computeDiff(before: Given, after: Given): AuditDiff | undefined {
  if (!before || !after) return undefined;
  const [old, now] = [plain(before) as Fields, plain(after) as Fields];
  const diff: AuditDiff = {};
  for (const key of changedKeys(old, now)) {
    const [from, to] = [redact(old[key]), redact(now[key])];
    if (!Object.hasOwn(old, key)) (diff.added ??= {})[key] = to;
    else if (!Object.hasOwn(now, key)) (diff.removed ??= {})[key] = from;
    else (diff.changed ??= {})[key] = { from, to };
  }
  return Object.keys(diff).length > 0 ? diff : undefined;
}
