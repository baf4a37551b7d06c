/** Columns whose headings leave no doubt, beside those that the server suggests: it knows only whole names. */
import type { ColumnMapping, ImportTarget } from "@quorvex/contracts/hoursImport";
import { guessedTarget } from "@quorvex/rules/hoursImport/guessMapping";
import { normHeader } from "@quorvex/rules/hoursImport/headers";
import {
  isExtraPay,
  isSurelyExtraPay,
  isTotalPay,
  namedKind,
  namesMoney,
  withoutKind,
} from "@quorvex/rules/hoursImport/namedKind";
import { isNamedHours, isPlainHours } from "@quorvex/rules/hoursImport/plainHours";
import { isTimeHeading } from "@quorvex/rules/hoursImport/unreadColumns";
import { BASIC, TOTAL } from "@quorvex/rules/hoursImport/wholeHours";
import { hasCodes, withColumn } from "./mappingEdits.ts";

const ABBREVIATIONS: Readonly<Record<string, string>> = {
  emp: "employee",
  hrs: "hours",
  no: "number",
  num: "number",
};

/** Of "Staff no" and "Total hrs". What needs no abbreviation, such as the day on which a job began, the server has judged. */
function targetInFull(source: string): ImportTarget | undefined {
  const heading = normHeader(source);
  const words = heading.split(" ").map((word) => ABBREVIATIONS[word] ?? word);
  return words.join(" ") === heading ? undefined : guessedTarget(words.join(" "));
}

/** Most offices write the contract's hours for a week, also if they pay by the month. */
const AGREED = /^(?:contract|planned|rostered|scheduled)|\bper\b/u;

const RATE = /^(?:(?:hourly|pay) )*rate(?: (?:of pay|per hour))?$/u;

const UNITS = /^(?:qty|quantity|units)$/u;

/** True for "Overtime rate" and "Rate of pay", but not for "Commission rate". */
function isRate(source: string): boolean {
  const rest = normHeader(withoutKind(source)).replace(BASIC, "").trim();
  return RATE.test(rest) && namedKind(source) !== "commission";
}

/** True for "Holiday" and "O/T", but not for "Holiday £" nor "Sick days". */
function isKindAlone(source: string): boolean {
  const isAlone = namedKind(source) !== undefined && normHeader(withoutKind(source)) === "";
  return isAlone && !namesMoney(source);
}

/** "Actual hours", or "Basic hours" beside other ones. */
function normalHours(headers: readonly string[]): string | undefined {
  const worked = headers.filter((source) => {
    const heading = normHeader(source);
    const isOther = TOTAL.test(heading) || AGREED.test(heading);
    return /\bh(?:ou)?rs\b/u.test(heading) && !isOther && isPlainHours(source);
  });
  const [only, ...others] = worked;
  return others.length === 0 ? only : worked.find((source) => BASIC.test(normHeader(source)));
}

/** "O/T 2" alone may be the second column of overtime. Beside "O/T 1.5", it is double time. */
function withDoubleTime(mapping: ColumnMapping): ColumnMapping {
  const overtime = mapping.columns.filter(({ kind }) => kind === "overtime");
  const double = overtime.find(({ source, multiplier }) => !multiplier && source.endsWith(" 2"));
  const isBeside = overtime.some(({ multiplier }) => multiplier === 1.5);
  return double && isBeside ? withColumn(mapping, double.source, { multiplier: 2 }) : mapping;
}

/** True for a sheet with the pay for the hours, too. "Total" alone is that of the hours, unless they have a rate. */
function hasPayForHours(headers: readonly string[], hasRate: boolean): boolean {
  return headers.some((source) => {
    const heading = normHeader(source);
    const isTotal = isTotalPay(source) && (hasRate || heading !== "total");
    return heading === "basic" || isTotal || (namesMoney(source) && !isExtraPay(source));
  });
}

export function withNamedColumns(
  mapping: ColumnMapping,
  headers: readonly string[],
): ColumnMapping {
  let found = mapping;
  const has = (target: ImportTarget) => found.columns.some((column) => column.target === target);
  const isFree = (source: string) => found.columns.every((column) => column.source !== source);
  function add(target: ImportTarget, isMeant: (source: string) => boolean): void {
    for (const source of headers)
      if (isFree(source) && isMeant(source)) found = withColumn(found, source, { target });
  }
  for (const source of headers) {
    const target = targetInFull(source);
    if (target && !has(target)) add(target, (other) => other === source);
  }
  add("amount", isSurelyExtraPay);
  add("rate", isRate);
  // Of "Basic pay, 40 units" and "Bonus, 1 unit", the pay codes say which ones are hours.
  if (hasCodes(found) && !has("hours")) add("hours", (source) => UNITS.test(normHeader(source)));
  // Pay codes say what the hours are, and beside a start and an end, overtime may be among these.
  if (hasCodes(found) || has("start")) return found;

  const areTotals = found.columns.every(
    ({ source, target }) => target !== "hours" || TOTAL.test(normHeader(source)),
  );
  const normal = areTotals ? normalHours(headers) : undefined;
  add("hours", (source) => source === normal);
  // "Basic" may be hours or pounds. With the overtime alone, nobody's usual hours would be paid.
  const mayBeNormal = (source: string) =>
    BASIC.test(normHeader(source)) && !AGREED.test(normHeader(source)) && isPlainHours(source);
  if (!has("hours") && headers.some((source) => isFree(source) && mayBeNormal(source)))
    return found;
  // Days can have times and remarks. Behind a rate, "Total" is the pay.
  const areDays = !has("hours") && headers.some(isTimeHeading);
  if (areDays && !has("rate")) add("hours", (source) => normHeader(source) === "total");
  if (!has("hours")) add("hours", isTimeHeading);
  add("hours", isNamedHours);
  found = withDoubleTime(found);
  // "Overtime" and "Holiday" may be pounds, too.
  if (!has("hours") || hasPayForHours(headers, has("rate"))) return found;
  const isSaid = (source: string) => found.columns.some(({ kind }) => kind === namedKind(source));
  add("hours", (source) => isKindAlone(source) && !isSaid(source));
  return found;
}
