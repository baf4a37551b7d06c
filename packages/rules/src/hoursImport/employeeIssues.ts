/** What a payroll clerk has to know of one employee's imported hours before they are paid. */
import type { Employee } from "@quorvex/contracts/employee";
import type { EmployeeEntry, ImportIssue } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { MinimumWageConfig } from "@quorvex/contracts/taxYearConfig";
import { daysBetween } from "../calendar/days.ts";
import { leavingDayOf } from "../calendar/leavingDay.ts";
import { IRREGULAR, normaliseFreq, periodShareOfAnnual } from "../calendar/payPeriods.ts";
import { penceOf, poundsOf } from "../money/pounds.ts";
import { isHoursKind, MAX_LINES } from "../hours/hourLines.ts";
import { bandForWeeklyHours, hoursBandFor, weeklyHoursOf } from "../rti/hoursBand.ts";
import { absencesFromRecord } from "../statutory/sickAbsences.ts";
import type { EmployeeSums } from "./employeeSums.ts";
import { linePence, nmwFor, type NmwImportEmployee, rateOf, recordRateOf } from "./importPay.ts";
import type { Matchable } from "./matchEmployees.ts";
import { unclearOvertime } from "./overtimeRates.ts";
import { paidAgain } from "./paidAgain.ts";

/** The employee fields that the import needs. */
export type ImportEmployee = Matchable &
  NmwImportEmployee &
  Pick<
    Employee,
    | "firstName"
    | "lastName"
    | "salaryType"
    | "hourlyPrice"
    | "holidayBasis"
    | "leavingDetails"
    | "statutorySickPay"
    | "hoursBand"
    | "hoursTotal"
    | "payrollType"
  >;

export interface CheckedHours {
  employee: ImportEmployee;
  sums: EmployeeSums;
  /** The entries from `sums`. Those that a salary or other entries already pay are marked as dropped. */
  entries: readonly EmployeeEntry[];
  /** How many of the employee's rows have an error and are left out. */
  rowsLeftOut: number;
  /** How many rows for the same time are added up, although the file has one row an employee. */
  rowsAdded: number;
  /** The file has this name beside the employee's payroll ID. */
  otherName: string | undefined;
  period: DayRange & { freq: PayFrequency };
  nmwBlocks: readonly MinimumWageConfig[];
  hasOpenPayroll: boolean;
  /** For some employees, the amounts of the file are only the totals of their hours. */
  hasTotalColumn: boolean;
  /** All hours of the file are whole or end with .15, .30 or .45, as if somebody had written 7.30 for 7:30. */
  mayBeMinutes: boolean;
  /** Unmapped columns with many different texts, and some of these; none if they are harmless. */
  wordyColumns: ReadonlyMap<unknown, readonly string[]>;
  /** The file has a column with the multipliers, so its rates are basic ones. */
  hasMultipliers: boolean;
}

type Level = ImportIssue["level"];

function issueIf(
  applies: unknown,
  code: string,
  level: Level,
  params: ImportIssue["params"] = {},
): ImportIssue[] {
  return applies ? [{ code, level, params }] : [];
}

function rounded2(hours: number): number {
  return Math.round(hours * 100) / 100;
}

function isPaidWork({ kind, dropped, centi }: EmployeeEntry): boolean {
  return !dropped && (kind === "normal" || kind === "overtime") && (centi ?? 0) > 0;
}

function rateIssues({ employee, entries, hasMultipliers }: CheckedHours): ImportIssue[] {
  const recordRate = recordRateOf(employee);
  const paid = entries.filter(({ kind, dropped }) => isHoursKind(kind) && !dropped);
  const others = paid.filter(({ ratePence }) => ratePence && ratePence !== recordRate);
  const rates = Array.from(new Set(others.map(({ ratePence }) => ratePence ?? 0)), poundsOf);
  const [ofKind = "normal", ...moreKinds] = new Set(others.map(({ kind }) => kind));
  const isOfOneKind = ofKind !== "normal" && moreKinds.length === 0;
  const unpaid = paid.find(
    (entry) => isPaidWork(entry) && rateOf(entry, recordRate, true) === null,
  );
  const unmultiplied = paid.some(
    ({ kind, multiplier }) => kind === "overtime" && (multiplier ?? null) === null,
  );
  const unclear = hasMultipliers ? undefined : unclearOvertime(entries, recordRate);
  const overtime = unclear && {
    rate: poundsOf(unclear.ratePence),
    pay: poundsOf(Math.round(unclear.ratePence * unclear.times)),
    hasRecordRate: recordRate !== null,
  };
  const record = recordRate === null ? null : poundsOf(recordRate);
  const file = rates.length > 1 ? rates : rates[0];
  return [
    ...issueIf(record !== null && rates.length > 0, "RATE_DIFFERS", "warning", {
      file,
      record,
      ...(isOfOneKind && { kind: ofKind }),
    }),
    ...issueIf(unpaid, "NO_RATE", "error", { kind: unpaid?.kind }),
    ...issueIf(unmultiplied, "MULTIPLIER_MISSING", "error"),
    ...issueIf(overtime, "OVERTIME_RATE", "warning", overtime),
  ];
}

function bonusPence(entries: readonly EmployeeEntry[], isDropped: boolean): number {
  return entries
    .filter(({ kind, dropped = false }) => kind === "bonus" && dropped === isDropped)
    .reduce((sum, { amountPence }) => sum + (amountPence ?? 0), 0);
}

/**
 * Asks about a bonus that may be a total: it equals the pay for the hours of other rows, or it stands beside hours
 * and either is at least half of their pay, or its column is the total of other rows. `dropped` amounts are totals
 * for certain.
 */
function bonusIssues(checked: CheckedHours): ImportIssue[] {
  const { employee, entries, sums, period, hasTotalColumn } = checked;
  const recordRate = recordRateOf(employee);
  const bonus = bonusPence(entries, false);
  const payAt = (useFile: boolean) =>
    entries.reduce((sum, entry) => sum + linePence(entry, recordRate, useFile), 0);
  // Allow one penny per row, because each row was rounded.
  const isPay = [false, true].some((useFile) => {
    const pence = payAt(useFile);
    return pence > 0 && Math.abs(pence - bonus) <= sums.rowNos.length;
  });
  const pay =
    employee.salaryType === "hourly"
      ? payAt(false)
      : penceOf(periodShareOfAnnual(employee.fixedSalary ?? 0, period.freq));
  const besideHours = sums.bonusBesideHoursPence;
  const mayBeTotal = hasTotalColumn || besideHours * 2 >= pay;
  const dropped = bonusPence(entries, true);
  // Exports round each row, so a total can differ by a penny a row.
  const isMore = dropped - pay > sums.rowNos.length;
  const issue = (isFound: boolean, pence: number, more: ImportIssue["params"] = {}) =>
    issueIf(isFound && pence > 0, "BONUS_EQUALS_PAY", "warning", {
      amount: poundsOf(pence),
      ...more,
    });
  return [
    ...issue(isPay, bonus),
    ...issue(mayBeTotal && !isPay, besideHours, { differs: true }),
    ...issue(isMore || sums.hasNamedTotal, dropped, {
      dropped: true,
      ...(isMore && { pay: poundsOf(pay), difference: poundsOf(dropped - pay) }),
    }),
  ];
}

function sicknessIssues({ employee, sums }: CheckedHours): ImportIssue[] {
  const absences = absencesFromRecord(employee.statutorySickPay);
  const isKnown = (day: Day) =>
    absences.some(({ start, end }) => start <= day && (!end || day <= end));
  const days = sums.sickDays().filter((day) => !isKnown(day));
  return [
    ...issueIf(days.length > 0, "SICK_NO_ABSENCE", "warning", { days }),
    ...issueIf(sums.hasSicknessWithoutDate, "SICK_NO_DATES", "warning"),
  ];
}

/** The FPS needs a band of weekly hours, and a payment without one is refused. */
function bandIssues({ employee, entries, period: { freq } }: CheckedHours): ImportIssue[] {
  if (hoursBandFor(employee) !== null) return [];
  const centi = entries.reduce(
    (sum, entry) => sum + (entry.kind === "normal" ? (entry.centi ?? 0) : 0),
    0,
  );
  const hoursTotal = centi / 100;
  const hours = weeklyHoursOf({ salaryType: "hourly", hoursTotal, payrollType: freq });
  const band = bandForWeeklyHours(hours);
  return issueIf(band, "HOURS_BAND_HINT", "info", { band, hours });
}

/** A week. Somebody with more has perhaps the hours of a month in a weekly run. */
const MOST_USUAL = 60;

/**
 * Flags days over 24 hours (a date may hold a whole week's total) and totals above the hours in the period.
 */
function tooManyHours({ sums, entries, period, rowsAdded }: CheckedHours): ImportIssue[] {
  const days = sums.daysOver24Hours();
  const hours =
    entries.reduce(
      (sum, { kind, centi }) => sum + (kind === "normal" || kind === "overtime" ? (centi ?? 0) : 0),
      0,
    ) / 100;
  const count = daysBetween(period.start, period.end) + 1;
  const most = count * 24;
  const isExplained =
    rowsAdded > 0 || [...sums.notes.values()].some(({ code }) => code === "HOURS_OLDER");
  const isUnusual = hours > (count * MOST_USUAL) / 7 && hours <= most && !isExplained;
  return [
    ...issueIf(days.length > 0, "DAY_OVER_24_HOURS", "warning", { days }),
    ...issueIf(hours > most, "HOURS_IMPOSSIBLE", "error", { hours }),
    ...issueIf(isUnusual, "HOURS_IMPOSSIBLE", "warning", {
      hours,
      days: count,
    }),
  ];
}

/** A sheet of extras replaces the usual hours of whoever is paid by the hour. */
function usualHoursIssues({ employee, entries }: CheckedHours): ImportIssue[] {
  const { salaryType, hoursTotal: usual = 0 } = employee;
  const paid = entries.filter(({ dropped }) => !dropped);
  const hours = paid.reduce((sum, { centi }) => sum + (centi ?? 0), 0) / 100;
  // Holidays of the whole period can be an hour short.
  const isLess = hours < usual * 0.95 && paid.every(({ kind }) => kind !== "normal");
  return issueIf(
    salaryType === "hourly" && paid.length > 0 && isLess,
    "NORMAL_HOURS_MISSING",
    "warning",
    {
      hours: usual,
    },
  );
}

function minutesIssues({ sums: { hoursWithFraction }, mayBeMinutes }: CheckedHours): ImportIssue[] {
  if (!mayBeMinutes || hoursWithFraction === undefined) return [];
  const hours = (hoursWithFraction / 100).toFixed(2);
  return issueIf(true, "HOURS_OR_MINUTES", "warning", { hours, clock: hours.replace(".", ":") });
}

function clockIssues({ employee, sums: { clocked, doubtfulShifts } }: CheckedHours): ImportIssue[] {
  if (employee.salaryType !== "hourly") return [];
  return [
    ...issueIf(clocked.hours > 0, "HOURS_FROM_CLOCK", "warning", {
      hours: rounded2(clocked.hours),
      amount: poundsOf(clocked.amountPence),
    }),
    ...[...doubtfulShifts].flatMap(([code, days]) =>
      issueIf(true, code, "warning", { days: [...days] }),
    ),
  ];
}

const SALARY = /\bsalary\b/iu;

/** The file has a salary, but not that of the record: the payment would pass over a rise. */
function salaryIssues({ employee, sums, period }: CheckedHours): ImportIssue[] {
  const { gross, rowNos } = sums;
  const salary = employee.fixedSalary ?? 0;
  const isCompared = gross && SALARY.test(gross.header) && rowNos.length === 1 && salary > 0;
  if (!isCompared || employee.salaryType === "hourly") return [];
  const pay = penceOf(periodShareOfAnnual(salary, period.freq));
  const isKnown = [pay, penceOf(salary)].some((pence) => Math.abs(pence - gross.pence) < 100);
  const params = { header: gross.header, file: poundsOf(gross.pence), pay: poundsOf(pay) };
  return issueIf(!isKnown, "PAY_DIFFERS", "warning", { ...params, isSalary: true });
}

const PAID_APART: readonly EmployeeEntry["kind"][] = ["overtime", "holiday"];

/** The file has another total, for example because its rate is newer than the record's. */
function grossIssues(checked: CheckedHours): ImportIssue[] {
  const { employee, entries, sums, period } = checked;
  const { gross, rowNos } = sums;
  const isHourly = employee.salaryType === "hourly";
  if (!gross || !(isHourly || gross.isOfHours)) return [];
  // A column that isn't imported explains the difference.
  const isExplained =
    SALARY.test(gross.header) || unpaidColumns(checked).some(({ areBreaks }) => !areBreaks);
  if (isExplained && !gross.isOfHours) return [];
  const recordRate = recordRateOf(employee);
  const salary = isHourly
    ? 0
    : penceOf(periodShareOfAnnual(employee.fixedSalary ?? 0, period.freq));
  const paid = entries.filter(({ dropped }) => !dropped);
  const amounts = paid.reduce((sum, { amountPence }) => sum + (amountPence ?? 0), 0);
  const payOf = (lines: readonly EmployeeEntry[], useFile: boolean) =>
    lines.reduce((sum, entry) => sum + linePence(entry, recordRate, useFile), 0);
  // Exports round each row to a penny, and its hours to a hundredth.
  const tolerance = rowNos.length * (1 + (recordRate ?? 0) / 100) + salary / 100;
  const isGross = (pence: number) => Math.abs(pence - gross.pence) <= tolerance;
  const isPaid = (useFile: boolean) => {
    const pay = payOf(paid, useFile) + salary;
    // Many files have an amount only beside overtime and holidays.
    const apart = paid.filter(({ kind }) => kind !== "normal");
    const parts = [apart, ...PAID_APART.map((one) => apart.filter(({ kind }) => kind === one))];
    const ofLines = gross.isOfHours ? parts.map((lines) => payOf(lines, useFile)) : [];
    return [pay, pay + amounts, ...ofLines].some((pence) => pence > 0 && isGross(pence));
  };
  const [pay = 0, payAtFileRates = 0] = [false, true].map((useFile) => {
    return payOf(paid, useFile) + salary + (gross.isOfHours ? 0 : amounts);
  });
  // If the file's rates explain the total, they are named already.
  if (payOf(paid, false) + salary === 0 || isPaid(true)) return [];
  return issueIf(true, "PAY_DIFFERS", "warning", {
    header: gross.header,
    file: poundsOf(gross.pence),
    ...(!isPaid(false) && { pay: poundsOf(pay) }),
    ...(payAtFileRates !== pay && { payAtFileRates: poundsOf(payAtFileRates) }),
    ...(gross.isOfHours && { isOfHours: true }),
  });
}

/** Columns of texts that take one sentence: those of most people, and several roles of one person. */
function columnWords({ sums, wordyColumns }: CheckedHours): Map<unknown, readonly string[]> {
  const words = new Map<unknown, string[]>();
  for (const [text, headers] of sums.unreadTexts)
    for (const header of headers) words.set(header, [...(words.get(header) ?? []), String(text)]);
  return new Map(
    [...words].flatMap(([header, own]): [unknown, readonly string[]][] => {
      const isRole = sums.usualTexts.get(header) === "role";
      if (isRole) return [[header, own.length > 1 ? own : []]];
      const ofMost = wordyColumns.get(header);
      return ofMost ? [[header, ofMost]] : [];
    }),
  );
}

/** Those that may change the pay. */
function unpaidColumns({ employee, entries, sums, period }: CheckedHours): ImportIssue["params"][] {
  const { unreadColumns, unreadNumbers, rowNos } = sums;
  if (unreadColumns.size === 0) return [];
  const paid = entries.filter(({ dropped }) => !dropped);
  const again = paidAgain(unreadNumbers, paid, {
    recordRate: recordRateOf(employee),
    salaryPence:
      employee.salaryType === "hourly"
        ? 0
        : penceOf(periodShareOfAnnual(employee.fixedSalary ?? 0, period.freq)),
    rows: rowNos.length,
  });
  return [...unreadColumns].filter(([header]) => !again.has(header)).map(([, params]) => params);
}

function unreadIssues(checked: CheckedHours): ImportIssue[] {
  const { sums } = checked;
  const words = columnWords(checked);
  const others = [...sums.unreadTexts].flatMap(([text, headers]) => {
    const header = [...headers].filter((one) => !words.has(one)).join(", ");
    return header ? { header, text } : [];
  });
  const columns = Array.from(words, ([header, said]) => ({ header, words: said })).filter(
    (column) => column.words.length > 0,
  );
  const differences = Array.from(sums.differences.values(), ({ hours, other, ...where }) => {
    return { hours: rounded2(Number(hours)), other: rounded2(Number(other)), ...where };
  });
  return [
    ...[...unpaidColumns(checked), ...others, ...columns].flatMap((params) =>
      issueIf(true, "COLUMN_NOT_IMPORTED", "warning", params),
    ),
    ...differences.flatMap((params) => issueIf(true, "HOURS_DIFFER", "warning", params)),
    ...sums.notes.values(),
  ];
}

/** A month's hours would be paid, and taxed, as one week's, or a week's hours for the month. */
function isOtherFrequency({ employee, entries, period }: CheckedHours): boolean {
  const freq = normaliseFreq(employee.payrollType);
  const isOther = freq !== null && !IRREGULAR.includes(freq) && freq !== period.freq;
  return isOther && entries.some(({ kind, dropped }) => isHoursKind(kind) && !dropped);
}

export function employeeIssues(checked: CheckedHours): ImportIssue[] {
  const { employee, sums, entries, rowsLeftOut, rowsAdded, otherName, period } = checked;
  const atOnce = sums.shiftsAtOnce();
  const [repeated, overlapping] = [[...atOnce.repeated], [...atOnce.overlapping]];
  const isRolledUp = employee.salaryType === "hourly" && employee.holidayBasis === "rolledUp";
  const hasHoliday = entries.some(({ kind, dropped }) => kind === "holiday" && !dropped);
  const leftOn = leavingDayOf(employee);
  const hasLeft = leftOn !== null && leftOn < (sums.lastDay() ?? period.start);
  // The rolled-up holiday pay is a line of its own.
  const tooMany = sums.hasTooManyLines || entries.length + (isRolledUp ? 1 : 0) > MAX_LINES;
  const isTotalNamed = [...sums.notes.values()].some(({ code }) => code === "ROWS_ADDED");
  const rates = rateIssues(checked);
  const hasRates = rates.every(({ code }) => code !== "NO_RATE");
  const wages = nmwFor({
    emp: employee,
    entries,
    hourly: employee.salaryType === "hourly",
    recordRatePence: recordRateOf(employee),
    period,
    nmwBlocks: checked.nmwBlocks,
  });
  return [
    ...issueIf(otherName, "NAME_DIFFERS", "warning", { name: otherName }),
    ...unreadIssues(checked),
    ...grossIssues(checked),
    ...salaryIssues(checked),
    ...issueIf(rowsLeftOut > 0, "ROWS_LEFT_OUT", "warning", { rows: rowsLeftOut }),
    ...issueIf(rowsAdded > 0 && !isTotalNamed, "ROWS_ADDED", "warning", { rows: rowsAdded }),
    ...issueIf(repeated.length > 0, "SHIFT_REPEATED", "warning", { days: repeated }),
    ...issueIf(overlapping.length > 0, "SHIFT_REPEATED", "warning", {
      days: overlapping,
      areOverlapping: true,
    }),
    ...issueIf(sums.hiddenRows > 0, "ROWS_HIDDEN", "warning", { rows: sums.hiddenRows }),
    ...issueIf(sums.crossedOutRows > 0, "ROWS_CROSSED_OUT", "warning", {
      rows: sums.crossedOutRows,
    }),
    ...issueIf(hasLeft, "EMPLOYEE_LEFT", "warning", { leftOn }),
    ...issueIf(checked.hasOpenPayroll, "OPEN_PAYROLL", "warning"),
    ...issueIf(isOtherFrequency(checked), "OTHER_FREQUENCY", "error"),
    ...issueIf(tooMany, "TOO_MANY_LINES", "error", { max: MAX_LINES }),
    ...usualHoursIssues(checked),
    ...minutesIssues(checked),
    ...clockIssues(checked),
    ...tooManyHours(checked),
    ...rates,
    ...bonusIssues(checked),
    ...sicknessIssues(checked),
    ...issueIf(isRolledUp, "ROLLED_UP_HOLIDAY", "info"),
    ...issueIf(isRolledUp && hasHoliday, "HOLIDAY_ROLLED_UP", "warning"),
    ...bandIssues(checked),
    ...(hasRates ? wages.issues : []),
  ];
}
