/** What the columns of an hours file can mean, in the order in which clients offer it. */
import type {
  ImportDateFormat,
  ImportFlag,
  ImportFrequency,
  ImportHoursFormat,
  ImportKind,
  ImportLayout,
  ImportTarget,
} from "@quorvex/contracts/hoursImport";

export const TARGETS: readonly ImportTarget[] = [
  "payrollId",
  "nino",
  "displayName",
  "date",
  "periodStart",
  "periodEnd",
  "start",
  "end",
  "breakMinutes",
  "hours",
  "payCode",
  "rate",
  "multiplier",
  "amount",
  "flag",
  "ignore",
];
export const KINDS: readonly ImportKind[] = [
  "normal",
  "overtime",
  "holiday",
  "sick",
  "bonus",
  "commission",
  "ignore",
];
/** Those of amounts. "overtimePay" is overtime of which a file has only the pay. */
const AMOUNT_KINDS = ["bonus", "commission", "overtimePay"] as const;
export const LAYOUTS: readonly ImportLayout[] = ["shift", "lines", "summary"];
export const DATE_FORMATS: readonly ImportDateFormat[] = ["DD/MM/YYYY", "YYYY-MM-DD", "MM/DD/YYYY"];
export const HOURS_FORMATS: readonly ImportHoursFormat[] = ["decimal", "hhmm", "minutes"];
export const FLAGS: readonly ImportFlag[] = ["taxable", "nicable", "nmw"];
/** Those that only one column of a file can be. */
export const SINGLE_TARGETS: readonly ImportTarget[] = [
  "payrollId",
  "nino",
  "date",
  "periodStart",
  "periodEnd",
];
/** Those that say when the work was done. */
export const WHEN: ReadonlySet<ImportTarget> = new Set(["date", "periodStart", "periodEnd"]);
/** Those that a file has once for each shift of a row. */
export const SHIFT_TARGETS: readonly ImportTarget[] = ["start", "end", "breakMinutes"];

/** Irregular and one-off payments have no period that a file could cover. */
export const IMPORT_FREQS: readonly ImportFrequency[] = ["W1", "W2", "W4", "M1", "M3", "M6", "MA"];

/** Only this many characters of a pay code are compared. */
export const MAX_PAY_CODE = 100;

/** Codes that differ in their letter case only are one code. */
export function payCodeKey(code: string): string {
  return code.trim().slice(0, MAX_PAY_CODE).toLowerCase();
}

export function isOneOf<T extends string>(list: readonly T[], value: unknown): value is T {
  return list.some((known) => known === value);
}

export function isAmountKind(kind: string): kind is (typeof AMOUNT_KINDS)[number] {
  return isOneOf(AMOUNT_KINDS, kind);
}
