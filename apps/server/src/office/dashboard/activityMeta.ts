/**
 * The details of an activity item, built key by key from an allow-list. Nothing is copied from the log row, so
 * one person's pay, an NI number or an address can't reach the card even if a writer puts it into a log.
 */
import {
  type ActivityChange,
  type ActivityFile,
  type ActivityMeta,
  type ActivityPayroll,
  type ChangeValue,
  SHARE_TARGET_KINDS,
  type ShareTarget,
} from "@quorvex/contracts/api/dashboard";
import { type Fields, NOISE_KEYS, VALUE_FIELDS } from "@quorvex/contracts/auditLog";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { isoOrNull } from "../../platform/isoTime.ts";
import type { Log } from "../../records/core/logs.ts";

/**
 * Length limit for text on the card, counted in string units. `label` trims before it cuts, while
 * `changeValue` cuts the text as it stands.
 */
export const MAX_TEXT = 80;
const MAX_CHANGES = 8;
const MAX_FIELD_NAME = 64;
const MAX_TARGETS = 5;

/**
 * The single list behind both the type below and the names that `payrollOf` reads. A key added
 * here still needs a line there before the card shows it.
 */
export const RUN_TOTALS = [
  "totalEmployees",
  "totalGrossAmount",
  "totalNetAmount",
  "totalEmployerNIC",
  "totalEmployerPension",
  "totalEmployerCost",
  "payDate",
] as const;
export type RunTotals = Pick<PayrollBatch, (typeof RUN_TOTALS)[number]>;

/**
 * `diff` and `meta` may hold any shape, so `metaOf` passes both through `plain` before a key is
 * read.
 */
type Row = Pick<Log, "category" | "entity"> & { diff?: unknown; meta?: unknown };

/**
 * Goes by the entity's type and not by the category: a row of category "FPS" without such an
 * entity still gets its tax month, but no totals.
 */
export function isPayRunRow({ entity }: Pick<Log, "entity">): boolean {
  return entity?.type === "PayrollBatch" || entity?.type === "FPS";
}

/**
 * Gives undefined for a non-string and for text that is blank after trimming, so callers can chain
 * sources with `??`. " 7 " becomes "7".
 */
export function label(value: unknown, maxLength = MAX_TEXT): string | undefined {
  return (typeof value === "string" && value.trim().slice(0, maxLength)) || undefined;
}

function isFiniteNumber(value: unknown): value is number {
  // Unlike the global `isFinite`, this converts nothing: the text "12" is refused, as are NaN and
  // Infinity.
  return Number.isFinite(value);
}

function count(value: unknown): number | undefined {
  return isFiniteNumber(value) ? Math.trunc(value) : undefined;
}

/**
 * Rounds to two decimals: 10.126 becomes 1012.6, then 1013, then 10.13.
 */
function money(value: unknown): number | undefined {
  return isFiniteNumber(value) ? Math.round(value * 100) / 100 : undefined;
}

/**
 * Null, arrays and other objects give undefined, so a nested record that stands as a change's
 * value doesn't get through.
 */
function changeValue(value: unknown): ChangeValue | undefined {
  if (isFiniteNumber(value) || typeof value === "boolean") return value;
  if (value instanceof Date) return isoOrNull(value) ?? undefined;
  return typeof value === "string" ? value.slice(0, MAX_TEXT) : undefined;
}

/** Anything but a plain object counts as empty. */
function plain(value: unknown): Fields {
  // The `?.` is for null, whose typeof is also "object". The constructor test then turns away
  // arrays, dates and class instances.
  const isPlain = typeof value === "object" && value?.constructor === Object;
  return isPlain ? (value as Fields) : {};
}

/** Undefined when no key has a value. JSON leaves out the keys that have none. */
function block<T extends object>(fields: T): T | undefined {
  return Object.values(fields).some((value) => value !== undefined) ? fields : undefined;
}

/**
 * The field's name is shown for any change, but its values only if VALUE_FIELDS has the name. A
 * salary going from 1 to 2 is told as "fixedSalary changed". The lookup takes the full name, not
 * the shortened one.
 */
function change(field: string, kind: ActivityChange["kind"], values: Fields = {}): ActivityChange {
  const row = { field: field.slice(0, MAX_FIELD_NAME), kind };
  if (!VALUE_FIELDS.has(field)) return row;
  return { ...row, from: changeValue(values["from"]), to: changeValue(values["to"]) };
}

/** A diff also names fields of nested records, such as "editorMeta.cardType". */
const isNoise = ({ field }: ActivityChange): boolean =>
  field.split(".").some((key) => NOISE_KEYS.has(key));

function changesOf(diff: Fields, meta: Fields): ActivityChange[] | undefined {
  const entriesOf = (kind: ActivityChange["kind"]) => Object.entries(plain(diff[kind]));
  // Changed fields come first, then added, then removed, so the cut below drops removed ones
  // first.
  const fromDiff = [
    ...entriesOf("changed").map(([field, values]) => change(field, "changed", plain(values))),
    ...entriesOf("added").map(([field, to]) => change(field, "added", { to })),
    ...entriesOf("removed").map(([field, from]) => change(field, "removed", { from })),
  ].filter(({ field }) => field);
  // The second key is read only if the first is null or missing. A first one that is no array
  // yields no names.
  const names = meta["updatedFields"] ?? meta["changedFields"];
  const fromNames = (Array.isArray(names) ? names : []).flatMap((name: unknown) =>
    typeof name === "string" && name ? [change(name, "changed")] : [],
  );
  // The source is chosen before the noise is dropped: a diff of `updatedAt` alone gives no
  // changes, even if the meta names "title".
  const told = (fromDiff.length > 0 ? fromDiff : fromNames).filter((row) => !isNoise(row));
  // Cutting after the filter keeps technical fields from using up the eight places.
  const rows = told.slice(0, MAX_CHANGES);
  return rows.length > 0 ? rows : undefined;
}

/** From the run while it exists in the caller's scope, otherwise from what the log row recorded. */
function payrollOf(meta: Fields, run: RunTotals | undefined): ActivityPayroll | undefined {
  // The run replaces the logged figures as a whole, so a total that it lacks isn't filled in from
  // the log. The employer's pension comes from the run alone.
  const totals: Fields = run ?? {
    totalEmployees: meta["employeeCount"] ?? meta["totalEmployees"],
    totalGrossAmount: meta["totalGross"] ?? meta["totalGrossAmount"],
    totalNetAmount: meta["totalNet"] ?? meta["totalNetAmount"],
    totalEmployerNIC: meta["totalEmployerNIC"],
    totalEmployerCost: meta["totalEmployerCost"],
  };
  return block({
    employees: count(totals["totalEmployees"]),
    gross: money(totals["totalGrossAmount"]),
    net: money(totals["totalNetAmount"]),
    employerNic: money(totals["totalEmployerNIC"]),
    employerPension: money(totals["totalEmployerPension"]),
    employerCost: money(totals["totalEmployerCost"]),
    payDate: label(run?.payDate) ?? label(meta["payDate"]),
    period: label(meta["period"]),
  });
}

/**
 * A null target becomes an empty object and is dropped for having neither kind nor name. Of seven
 * targets, one of them null, five are listed.
 */
function targetsOf(targets: unknown): ActivityFile["targets"] {
  if (!Array.isArray(targets)) return undefined;
  const list = targets
    .map(plain)
    .map(({ type, name }): ShareTarget => ({
      kind: SHARE_TARGET_KINDS.find((kind) => kind === type) ?? null,
      name: label(name),
    }))
    .filter(({ kind, name }) => kind ?? name)
    .slice(0, MAX_TARGETS);
  // `more` counts from the stored length, dropped targets included: 7 - 5 = 2. Zero becomes
  // undefined, so the key disappears.
  return list.length > 0 ? { list, more: targets.length - list.length || undefined } : undefined;
}

function fileOf(meta: Fields, entityName: unknown): ActivityFile | undefined {
  // The inner blocks must be undefined when empty, or they would count as a value and keep an
  // empty file on the card.
  return block({
    name: label(meta["originalName"]) ?? label(entityName),
    size: count(meta["size"]),
    mime: label(meta["mime"]),
    targets: targetsOf(meta["targets"]),
    folder: block({ from: label(meta["previousFolderName"]), to: label(meta["newFolderName"]) }),
  });
}

function detailsOf({ category, entity }: Row, meta: Fields): ActivityMeta {
  if (category === "Files") return { file: fileOf(meta, entity?.name) };
  if (category === "Employee") {
    return {
      employee: block({ payrollId: label(meta["payrollId"]), jobTitle: label(meta["jobTitle"]) }),
    };
  }
  if (category === "FPS") {
    return { hmrc: block({ taxYear: label(meta["taxYear"]), taxMonth: count(meta["taxMonth"]) }) };
  }
  if (category !== "Emails") return {};
  const [recipients, template] = [count(meta["recipientCount"]), label(meta["templateKey"])];
  // The mail service logs the subject as the entity's name.
  return { email: block({ subject: label(entity?.name), recipients, template }) };
}

/**
 * `run` matters only for pay run rows. Parts without content are undefined and so vanish from the
 * JSON.
 */
export function metaOf(row: Row, run?: RunTotals): ActivityMeta {
  const meta = plain(row.meta);
  return {
    changes: changesOf(plain(row.diff), meta),
    payroll: isPayRunRow(row) ? payrollOf(meta, run) : undefined,
    ...detailsOf(row, meta),
  };
}
