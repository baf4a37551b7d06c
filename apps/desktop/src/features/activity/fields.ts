/** Reads the snapshots and the `meta` of an audit record, which may have any shape. */
import { type Fields, NOISE_KEYS } from "@quorvex/contracts/auditLog";
import { NO_VALUE } from "../../shared/formats/money.ts";
import type { en as shared } from "../../shared/i18n/en.ts";
import { humanize } from "./logTitle.ts";
import type { T } from "./texts.ts";

const MAX_FIELDS = 6;
const MAX_VALUE_LENGTH = 44;
/**
 * `pickFields` puts these ahead of the record's own order, so they survive the cut to `max`.
 */
const PRIORITY_KEYS = [
  "companyName",
  "firstName",
  "lastName",
  "title",
  "name",
  "status",
  "payrollId",
  "jobTitle",
];
/**
 * These keys share one group of texts, "auditValues.status", instead of having one each.
 */
const STATUS_VALUE_KEYS = new Set(["status", "previousStatus", "newStatus"]);
/** Fields whose values have their names in the shared texts. */
const SHARED_VALUES = new Map<string, keyof typeof shared>([
  ["payrollType", "frequency"],
  ["leavingDetails.reasonForLeaving", "leavingReasons"],
  ["schemeCeased.reason", "ceaseReasons"],
]);

/**
 * Lists pass this test too, so code that treats them differently has to check `Array.isArray` as
 * well.
 */
const isFields = (value: unknown): value is Fields => typeof value === "object" && value !== null;

/** The text of a plain value; empty for anything else. */
export function textOf(value: unknown): string {
  return typeof value === "string" || typeof value === "number" || typeof value === "boolean"
    ? String(value)
    : "";
}

/**
 * Anything but a list gives []. Empty texts, null and nested records are dropped, while 0 stays as
 * "0".
 */
export const namesOf = (value: unknown): string[] =>
  Array.isArray(value) ? value.map(textOf).filter(Boolean) : [];

/** A snapshot's values. Those of a nested record are named "schemeCeased.date"; a list is one value. */
function valuesOf(fields: Fields, parent = ""): [string, unknown][] {
  // Noise keys are tested by their bare name at each level, before the parent's prefix is added.
  // An empty nested record yields no entry.
  return Object.entries(fields)
    .filter(([key]) => !NOISE_KEYS.has(key))
    .flatMap(([key, value]) =>
      isFields(value) && !Array.isArray(value)
        ? valuesOf(value, `${parent}${key}.`)
        : [[parent + key, value]],
    );
}

/** A missing mark, such as `paymentAfterLeaving`, counts as false. */
function compared(value: unknown): string {
  // False, null, a missing key and an empty list all compare as "", so a change among them is not
  // reported. Lists with items compare as JSON, so a new order counts as a change.
  if (value === false) return "";
  return Array.isArray(value) && value.length > 0 ? JSON.stringify(value) : textOf(value);
}

/**
 * Needs both snapshots: a creation or deletion with just one gives []. Keys of `before` come
 * first, then those found only in `after`, and the limit applies after unchanged ones are removed.
 */
export function diffFields(before: unknown, after: unknown) {
  if (!isFields(before) || !isFields(after)) return [];
  const [old, now] = [new Map(valuesOf(before)), new Map(valuesOf(after))];
  return [...new Set([...old.keys(), ...now.keys()])]
    .map((key) => ({ key, from: old.get(key), to: now.get(key) }))
    .filter(({ from, to }) => compared(from) !== compared(to))
    .slice(0, MAX_FIELDS);
}

/**
 * Reads the top level only: nested records and lists have no text and fall out, but false stays.
 * The Set keeps a priority key from appearing twice.
 */
export function pickFields(object: unknown, max = MAX_FIELDS) {
  if (!isFields(object)) return [];
  return [...new Set([...PRIORITY_KEYS, ...Object.keys(object)])]
    .map((key) => ({ key, value: object[key] }))
    .filter(({ key, value }) => !NOISE_KEYS.has(key) && textOf(value) !== "")
    .slice(0, max);
}

export function prettyVal(value: unknown, t: T): string {
  if (typeof value === "boolean") return t(value ? "common.yes" : "common.no");
  // Has to come before the `isFields` test, which would also accept a list and show "…" for it.
  if (Array.isArray(value)) return t("companyTimeline.itemCount", { count: value.length });
  if (isFields(value)) return "…";
  const text = textOf(value) || NO_VALUE;
  return text.length > MAX_VALUE_LENGTH ? `${text.slice(0, MAX_VALUE_LENGTH)}…` : text;
}

export function fieldValue(
  key: string,
  value: unknown,
  t: T,
  { periodNo }: { periodNo?: unknown } = {},
): string {
  const n = textOf(periodNo);
  // Without a period number a pay frequency uses the "NoNum" variant of its text, which avoids a
  // gap where `n` would go. A period of 0 counts as given, because it is the text "0" by now.
  const suffix = key === "payFrequency" && !n ? "NoNum" : "";
  const group = STATUS_VALUE_KEYS.has(key) ? "status" : key;
  // "newStatus" with "accepted" gives "auditValues.status.accepted"; "payrollType" looks under
  // "frequency" instead.
  const path = `${SHARED_VALUES.get(key) ?? `auditValues.${group}`}.${textOf(value)}${suffix}`;
  return (textOf(value) && t.find(path, { n })) || prettyVal(value, t);
}

/** "1257L → BR" */
export const changeText = (key: string, from: unknown, to: unknown, t: T): string =>
  `${fieldValue(key, from, t)} → ${fieldValue(key, to, t)}`;

/**
 * A nested key without a text still reads as words: "schemeCeased.date" becomes "Scheme Ceased
 * date".
 */
export const fieldLabel = (key: string, t: T): string =>
  t.find(`auditFields.${key}`) ?? humanize(key);

/**
 * Takes the first list that holds a name, in this order, and does not merge them; null means none
 * did.
 */
export function getCompanyNames({ meta }: { meta?: Fields }): string[] | null {
  const lists = ["companyNames", "assignedCompanyNames", "affectedCompanyNames"].map((key) =>
    namesOf(meta?.[key]),
  );
  return lists.find((names) => names.length > 0) ?? null;
}
