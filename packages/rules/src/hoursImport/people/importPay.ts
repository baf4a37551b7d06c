/** The pay rates for imported hours, and their minimum wage check. */
import type { Employee } from "@quorvex/contracts/employee";
import type { EmployeeEntry, ImportIssue } from "@quorvex/contracts/hoursImport";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { MinimumWageConfig } from "@quorvex/contracts/taxYearConfig";
import { periodShareOfAnnual } from "../../calendar/payPeriods.ts";
import {
  minimumWageOf,
  type NmwEmployee,
  type NmwEntry,
  nmwExcludedReason,
  type NmwFigures,
} from "../../hours/minimumWage.ts";
import { penceOf, poundsOf } from "../../money/pounds.ts";
import { isHoursKind } from "../../hours/hourLines.ts";
import { hoursLinePence } from "../../hours/hourLinesPence.ts";
import { sumOf } from "../cells/cellValues.ts";
import { LOWEST_RATE } from "../words/namedKind.ts";

/** Null for a record without a rate, and for a salary: its hours have none. */
export function recordRateOf({
  salaryType,
  hourlyPrice,
}: Pick<Employee, "salaryType" | "hourlyPrice">): number | null {
  return salaryType === "hourly" ? penceOf(hourlyPrice) || null : null;
}

/** What the salary pays in a period; 0 for somebody paid by the hour. */
export function salaryPenceOf(
  { salaryType, fixedSalary }: Pick<Employee, "salaryType" | "fixedSalary">,
  freq: PayFrequency,
): number {
  return salaryType === "hourly" ? 0 : penceOf(periodShareOfAnnual(fixedSalary ?? 0, freq));
}

/** By how much a file's sum can differ: exports round each row to a penny, and its hours to a hundredth. */
export function roundingPence(rows: number, recordRatePence: number | null): number {
  return rows * (1 + (recordRatePence ?? 0) / 100);
}

/** True for "Weekend hours" with a "Weekend rate", which no record has. */
export function hasSpecialRate({
  kind,
  ratePence,
  isOwnRate,
}: Pick<EmployeeEntry, "kind" | "ratePence" | "isOwnRate">): boolean {
  return kind === "normal" && isOwnRate === true && (ratePence ?? 0) >= LOWEST_RATE * 100;
}

/** The file's rate if `useFile` is set or the employee's record has no such rate, otherwise the record's rate. */
export function rateOf(
  entry: Pick<EmployeeEntry, "kind" | "ratePence" | "isOwnRate">,
  recordRatePence: number | null,
  useFile: boolean,
): number | null {
  const { ratePence } = entry;
  const isOfFile = useFile || hasSpecialRate(entry);
  return (isOfFile && ratePence) || recordRatePence || ratePence || null;
}

export function linePence(
  entry: EmployeeEntry,
  recordRatePence: number | null,
  useFile: boolean,
): number {
  const ratePence = rateOf(entry, recordRatePence, useFile);
  if (ratePence === null || !isHoursKind(entry.kind)) return 0;
  const hours = poundsOf(entry.centi ?? 0);
  const { multiplier } = entry;
  return hoursLinePence({ hours, rate: poundsOf(ratePence), multiplier }) ?? 0;
}

/** What lines with hours come to. */
export function linesPence(
  entries: readonly EmployeeEntry[],
  recordRatePence: number | null,
  useFile: boolean,
): number {
  return sumOf(entries, (entry) => linePence(entry, recordRatePence, useFile));
}

/** What the amounts of a file come to. */
export function amountsPence(entries: readonly Pick<EmployeeEntry, "amountPence">[]): number {
  return sumOf(entries, ({ amountPence }) => amountPence ?? 0);
}

export type NmwImportEmployee = NmwEmployee &
  Pick<Employee, "dateOfBirth" | "apprenticeStart" | "salaryType" | "hourlyPrice" | "fixedSalary">;

export interface NmwQuery {
  emp: NmwImportEmployee;
  entries: readonly EmployeeEntry[];
  period: { start: Day; freq: PayFrequency };
  nmwBlocks: readonly MinimumWageConfig[];
}

function isWork({ kind, centi }: Pick<NmwEntry, "kind" | "centi">): boolean {
  return (kind === "normal" || kind === "overtime") && (centi ?? 0) > 0;
}

/** The hours that a salary pays carry no pay of their own. */
function nmwEntries({ emp, entries }: NmwQuery, useFile: boolean): NmwEntry[] {
  const isHourly = emp.salaryType === "hourly";
  const counted = entries.filter(
    ({ dropped, kind }) => !dropped || (!isHourly && kind === "normal"),
  );
  return counted.map((entry) => {
    const { kind, centi, amountPence, nmwExcluded } = entry;
    const isInSalary = !isHourly && kind === "normal";
    const ratePence = isInSalary ? null : rateOf(entry, recordRateOf(emp), useFile);
    return { kind, centi, amountPence, nmwExcluded, ratePence };
  });
}

/** In pounds and hours, as people read them. */
function shortfallOf(check: NmwFigures) {
  const { rate, band, shortPence, hoursCenti, payPence } = check;
  return {
    short: poundsOf(shortPence),
    rate,
    band,
    hours: hoursCenti / 100,
    pay: poundsOf(payPence),
  };
}

/**
 * One employee's minimum wage issues, at both the record's and the file's rates. Salaries only get a warning.
 */
export function nmwIssues(query: NmwQuery): ImportIssue[] {
  const { emp, period, nmwBlocks } = query;
  const excluded = nmwExcludedReason(emp);
  if (excluded) return [{ code: "NMW_NOT_CHECKED", level: "info", params: { reason: excluded } }];
  if (!nmwEntries(query, false).some(isWork)) return [];
  const check = (useFile: boolean, more: readonly NmwEntry[] = []) =>
    minimumWageOf({
      blocks: nmwBlocks,
      periodStart: period.start,
      dateOfBirth: emp.dateOfBirth,
      apprenticeSince: emp.apprenticeStart,
      entries: [...nmwEntries(query, useFile), ...more],
    });

  const isHourly = emp.salaryType === "hourly";
  const salary: NmwEntry = { kind: "bonus", amountPence: salaryPenceOf(emp, period.freq) };
  const first = isHourly ? check(false) : check(true, [salary]);
  if (first.status === "notChecked") {
    const params = { reason: first.reason };
    return first.reason === "NO_RATES"
      ? [{ code: "NMW_RATES_MISSING", level: "warning", params }]
      : [{ code: "NMW_NOT_CHECKED", level: "info", params }];
  }
  const issues: ImportIssue[] = first.dobMissing
    ? [{ code: "DOB_MISSING", level: "warning", params: {} }]
    : [];
  const { pay, ...shortfall } = shortfallOf(first);
  const atFileRates = check(true);
  if (first.status !== "ok") {
    const fixedByFileRates = atFileRates.status === "ok";
    const params = { basis: "record", ...shortfall, pay, fixedByFileRates };
    issues.push(
      isHourly
        ? { code: "BELOW_NMW", level: "error", params }
        : { code: "BELOW_NMW_SALARIED", level: "warning", params: shortfall },
    );
  } else if (isHourly && atFileRates.status !== "ok" && atFileRates.status !== "notChecked") {
    const params = { basis: "file", ...shortfallOf(atFileRates) };
    issues.push({ code: "BELOW_NMW_FILE_RATES", level: "warning", params });
  }
  return issues;
}
