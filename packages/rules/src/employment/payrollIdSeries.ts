/** Detects the number series in a company's payroll IDs and generates the next ID. */
import type { SeriesText, PayrollIdPattern, PayrollIdSeries } from "@quorvex/contracts/payrollIds";
import { payrollIdKey } from "./payrollIdKey.ts";
import { derivePrefix } from "./payrollIdPrefix.ts";

export interface ParsedPayrollId extends SeriesText {
  num: number;
  digits: number;
  /** The number is written with leading zeros. */
  padded: boolean;
}

/** A longer number wouldn't be exact. */
const MAX_DIGITS = 15;
const LAST_NUMBER = /(?<!\d)(\d+)(\D*)$/u;
const SEPARATOR_AT_END = /(?<![^\p{L}\p{N}])[^\p{L}\p{N}]*$/u;

export function parsePattern(id: string): ParsedPayrollId | null {
  const [written = "", number, suffix = ""] = LAST_NUMBER.exec(id.trim()) ?? [];
  if (number === undefined || number.length > MAX_DIGITS) return null;
  const before = id.trim().slice(0, -written.length);
  const [sep = ""] = SEPARATOR_AT_END.exec(before) ?? [];
  const prefix = before.slice(0, before.length - sep.length);
  const digits = number.length;
  const padded = digits > 1 && number.startsWith("0");
  return { prefix, sep, num: Number(number), digits, padded, suffix };
}

/**
 * The key under which a series' counter is stored, so its format must never change. Case-insensitive, like
 * the IDs themselves. The "|" delimiter can't occur in an ID that HMRC accepts.
 */
export function patternKey({ prefix, sep, suffix }: SeriesText): string {
  return [prefix, sep, suffix].join("|").toUpperCase();
}

export function formatInPattern(
  { prefix, sep, suffix, width }: Omit<PayrollIdPattern, "key">,
  number: number,
): string {
  return `${prefix}${sep}${String(number).padStart(width, "0")}${suffix}`;
}

/** The highest number that a series has reached; 0 when it has none. */
export function maxInPattern(pattern: SeriesText, ids: readonly string[]): number {
  const key = patternKey(pattern);
  return ids.reduce((max, id) => {
    const parsed = parsePattern(id);
    return parsed !== null && patternKey(parsed) === key ? Math.max(max, parsed.num) : max;
  }, 0);
}

export function prefixPattern(prefix: string): PayrollIdPattern {
  const series = { prefix, sep: "", suffix: "" };
  return { ...series, width: 2, key: patternKey(series) };
}

export interface DominantPattern {
  /** The series with the most IDs. Null if there is none, or in a tie. */
  pattern: PayrollIdPattern | null;
  count: number;
  max: number;
  /** All IDs looked at. */
  total: number;
  ambiguous: boolean;
  /** All series, sorted by number of IDs and then by highest number, both descending. */
  candidates: PayrollIdSeries[];
  /** The IDs outside the dominant series or, if there is no such series, the IDs without a number. */
  outliers: string[];
}

interface SeriesMembers extends PayrollIdSeries {
  ids: string[];
}

function addTo(
  groups: Map<string, SeriesMembers>,
  id: string,
  { prefix, sep, suffix, num, digits, padded }: ParsedPayrollId,
): void {
  const key = patternKey({ prefix, sep, suffix });
  const empty = { prefix, sep, suffix, width: 0, key, count: 0, max: 0, ids: [] };
  const group: SeriesMembers = groups.get(key) ?? empty;
  group.count += 1;
  group.max = Math.max(group.max, num);
  if (padded) group.width = Math.max(group.width, digits);
  group.ids.push(id);
  groups.set(key, group);
}

function patternOf({ prefix, sep, suffix, width, key }: PayrollIdPattern): PayrollIdPattern {
  return { prefix, sep, suffix, width, key };
}

/** The series that most of a company's IDs follow. */
export function dominantPattern(ids: readonly string[]): DominantPattern {
  const given = ids.map((id) => id.trim()).filter(Boolean);
  const groups = new Map<string, SeriesMembers>();
  const unreadable: string[] = [];
  for (const id of given) {
    const parsed = parsePattern(id);
    if (parsed === null) unreadable.push(id);
    else addTo(groups, id, parsed);
  }
  const sorted = [...groups.values()].toSorted((a, b) => b.count - a.count || b.max - a.max);
  const candidates = sorted.map(({ ids: _ids, ...series }) => series);
  const [first, second] = sorted;
  const ambiguous = first !== undefined && first.count === second?.count;
  const found = { total: given.length, ambiguous, candidates };
  if (!first || ambiguous) {
    return { ...found, pattern: null, count: 0, max: 0, outliers: unreadable };
  }
  const members = new Set(first.ids);
  return {
    ...found,
    pattern: patternOf(first),
    count: first.count,
    max: first.max,
    outliers: given.filter((id) => !members.has(id)),
  };
}

export interface CompanySeries {
  pattern: PayrollIdPattern;
  /** True if two series are tied. The user has to choose, and the first is suggested. */
  ambiguous: boolean;
  candidates: PayrollIdSeries[];
}

/** The series for a company's next IDs: detected from its IDs, or else derived from the company name. */
export function seriesFor(companyName: string, ids: readonly string[]): CompanySeries {
  const { pattern, ambiguous, candidates } = dominantPattern(ids);
  const [first] = candidates;
  const own = pattern ?? (first && patternOf(first));
  return { pattern: own ?? prefixPattern(derivePrefix(companyName)), ambiguous, candidates };
}

export interface NextPayrollId {
  number: number;
  id: string;
}

/**
 * The next number of a series above `floor`, the highest one ever reserved. Skips a number whose ID is
 * already used with different formatting: D6 follows D4 if D-5 exists.
 */
export function nextInPattern(
  pattern: Omit<PayrollIdPattern, "key">,
  ids: readonly string[],
  floor: number,
): NextPayrollId {
  const used = new Set(ids.map(payrollIdKey));
  let number = Math.max(maxInPattern(pattern, ids), floor) + 1;
  while (used.has(payrollIdKey(formatInPattern(pattern, number)))) number += 1;
  return { number, id: formatInPattern(pattern, number) };
}
