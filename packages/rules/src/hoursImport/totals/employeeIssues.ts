/** What a payroll clerk has to know of one employee's imported hours before they are paid. */
import type { EmployeeEntry, ImportIssue } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "../../calendar/days.ts";
import { leavingDayOf } from "../../calendar/leavingDay.ts";
import { IRREGULAR, normaliseFreq } from "../../calendar/payPeriods.ts";
import { poundsOf } from "../../money/pounds.ts";
import { isHoursKind, MAX_LINES } from "../../hours/hourLines.ts";
import { bandForWeeklyHours, hoursBandFor, weeklyHoursOf } from "../../rti/hoursBand.ts";
import { absencesFromRecord, isSickIn } from "../../statutory/sickAbsences.ts";
import { saysFullPay } from "../rows/absenceList.ts";
import { roundedHours, summedHours, sumOf } from "../cells/cellValues.ts";
import { type CheckedHours, issueIf } from "../people/checkedHours.ts";
import { hasSpecialRate, nmwIssues, rateOf, recordRateOf } from "../people/importPay.ts";
import { saysSickTime } from "../words/namedKind.ts";
import { unclearOvertime } from "../people/overtimeRates.ts";
import {
  bonusIssues,
  grossIssues,
  holidayNotes,
  salaryIssues,
  unpaidColumns,
} from "./payIssues.ts";
import { saysOnlyRise } from "../beside/rowNotes.ts";
import { sickDaysIn } from "../rows/sickDates.ts";
import { hoursOlder, notImported } from "../beside/unreadColumns.ts";
import { mostUsualHours } from "../cells/usualHours.ts";

const isWork = ({ kind }: EmployeeEntry) => kind === "normal" || kind === "overtime";

function rateIssues({ employee, entries, hasMultipliers }: CheckedHours): ImportIssue[] {
  const recordRate = recordRateOf(employee);
  const paid = entries.filter(({ kind, dropped }) => isHoursKind(kind) && !dropped);
  const others = paid.filter(
    (entry) => entry.ratePence && entry.ratePence !== recordRate && !hasSpecialRate(entry),
  );
  const rates = Array.from(new Set(others.map(({ ratePence }) => ratePence ?? 0)), poundsOf);
  const [ofKind = "normal", ...moreKinds] = new Set(others.map(({ kind }) => kind));
  const isOfOneKind = ofKind !== "normal" && moreKinds.length === 0;
  const worked = paid.filter((entry) => isWork(entry) && (entry.centi ?? 0) > 0);
  const unpaid = worked.find((entry) => rateOf(entry, recordRate, true) === null);
  // Beside a salary, it is the rate that is missing.
  const unmultiplied =
    unpaid?.kind !== "overtime" &&
    paid.some(({ kind, multiplier }) => kind === "overtime" && (multiplier ?? null) === null);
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

function sicknessIssues(checked: CheckedHours): ImportIssue[] {
  const { employee, sums, period } = checked;
  const absences = absencesFromRecord(employee.statutorySickPay);
  const isKnown = (day: Day) =>
    absences.some(({ start, end }) => start <= day && (!end || day <= end));
  const dated = sums.sickDays();
  const days = dated.filter((day) => !isKnown(day));
  const hours = roundedHours(sumOf(days, (day) => sums.hoursWhileSick.get(day) ?? 0));
  const arePaid = hours > 0 && employee.salaryType === "hourly";
  const columns = unpaidColumns(checked).filter(({ header }) => saysSickTime(String(header)));
  // Below "Sick" alone, the number can be hours.
  const counts = columns.map(({ header }) =>
    /\bdays?\b/iu.test(String(header)) ? (sums.unreadNumbers.get(header) ?? 1) : 1,
  );
  const undated = counts.map((count) => count - sums.datedSickness.size);
  const named = Math.max(sums.hasSicknessWithoutDate ? 1 : 0, ...undated);
  const length = daysBetween(period.start, period.end) + 1;
  const known = Array.from({ length }, (_, index) => addDays(period.start, index)).filter(
    (day) => isKnown(day) && !dated.includes(day),
  );
  // Where the record lacks one day, it may lack others.
  const areCovered = days.length === 0 && named <= known.length;
  return [
    ...issueIf(days.length > 0, "SICK_NO_ABSENCE", "warning", { days, ...(arePaid && { hours }) }),
    ...issueIf(named > 0 && !areCovered, "SICK_NO_DATES", "warning"),
  ];
}

/** The FPS needs a band of weekly hours, and a payment without one is refused. */
function bandIssues({ employee, entries, period: { freq } }: CheckedHours): ImportIssue[] {
  if (hoursBandFor(employee) !== null) return [];
  const hoursTotal = summedHours(entries.filter(({ kind }) => kind === "normal"));
  const hours = weeklyHoursOf({ salaryType: "hourly", hoursTotal, payrollType: freq });
  const band = bandForWeeklyHours(hours);
  return issueIf(band, "HOURS_BAND_HINT", "info", { band, hours });
}

/**
 * Flags days over 24 hours (a date may hold a whole week's total) and totals above the hours in the period. Unusually many are
 * perhaps the hours of a month in a weekly run.
 */
function tooManyHours({ sums, entries, period, rowsAdded }: CheckedHours): ImportIssue[] {
  const days = sums.daysOver24Hours();
  const hours = summedHours(entries.filter(isWork));
  const count = daysBetween(period.start, period.end) + 1;
  const most = count * 24;
  const isExplained =
    rowsAdded > 0 || [...sums.notes.values()].some(({ code }) => code === "HOURS_OLDER");
  const isUnusual = hours > mostUsualHours(count) && hours <= most && !isExplained;
  return [
    ...issueIf(days.length > 0, "DAY_OVER_24_HOURS", "warning", { days }),
    ...issueIf(hours > most, "HOURS_IMPOSSIBLE", "error", { hours }),
    ...issueIf(isUnusual, "HOURS_IMPOSSIBLE", "warning", {
      hours,
      days: count,
    }),
  ];
}

/** So that the sick days of people with few long shifts count in full. */
const LONG_DAY = 12;

/** A sheet of extras replaces the usual hours of whoever is paid by the hour. */
function usualHoursIssues({ employee, entries, sums, hasWork }: CheckedHours): ImportIssue[] {
  const { salaryType, hoursTotal: usual = 0 } = employee;
  const paid = entries.filter(({ dropped }) => !dropped);
  // A list of overtime or tips doesn't say that nothing was worked on the other days.
  const isWholeTime =
    hasWork && !sums.areExtraHours && paid.every(({ kind }) => kind !== "overtime");
  const hours = summedHours(paid) + (isWholeTime ? sickDaysIn(sums) * LONG_DAY : 0);
  // The 0 hours of somebody who was off sick are in no row.
  const isWithout = paid.every(({ kind, rows }) => kind !== "normal" || !rows);
  // Holidays of the whole period can be an hour short.
  const isLess = hours < usual * 0.95 && (sums.areExtraHours || isWithout);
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

/** The runs are named because one of them may be discarded before these hours are paid. */
function paidBeforeIssues({ paidBefore }: CheckedHours): ImportIssue[] {
  const runs = [...new Set(paidBefore.flatMap(({ run }) => run ?? []))];
  return issueIf(paidBefore.length > 0, "OPEN_PAYROLL", "warning", {
    ...(runs.length > 0 && { runs }),
    ...(paidBefore.every(({ isSameFile }) => isSameFile) && { isSameFile: true }),
  });
}

function clockIssues({ employee, sums, hasGivenHours }: CheckedHours): ImportIssue[] {
  const { clocked, doubtfulShifts, hoursFromClock } = sums;
  if (employee.salaryType !== "hourly") return [];
  const hours = clocked.hours + (hasGivenHours ? hoursFromClock : 0);
  return [
    ...issueIf(hours > 0, "HOURS_FROM_CLOCK", "warning", {
      hours: roundedHours(hours),
      amount: poundsOf(clocked.amountPence),
    }),
    ...[...doubtfulShifts].flatMap(([code, days]) =>
      issueIf(true, code, "warning", { days: [...days] }),
    ),
  ];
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

/** Each row can have a day before the work period: one sentence is enough for them. */
function withOneOlder(notes: readonly ImportIssue[]): ImportIssue[] {
  const isDay = ({ code, params }: ImportIssue) => code === "HOURS_OLDER" && !("start" in params);
  const texts = notes.filter(isDay).map(({ params }) => String(params["text"]));
  const [first = "", ...others] = texts;
  if (others.length === 0) return [...notes];
  return [...notes.filter((note) => !isDay(note)), hoursOlder(`${first} … ${others.at(-1)}`)];
}

function unreadIssues(checked: CheckedHours): ImportIssue[] {
  const { sums } = checked;
  const words = columnWords(checked);
  const { file, pay } = salaryIssues(checked)[0]?.params ?? {};
  // The sentence about the higher salary says what to do.
  const isOfRise = ({ text }: ImportIssue["params"]) =>
    Number(file) > Number(pay) && saysOnlyRise(String(text), [Number(file), Number(pay)]);
  // The absence says it, too.
  const isPaidInFull = absencesFromRecord(checked.employee.statutorySickPay).some(
    (one) => one.payMode === "company" && isSickIn(checked.period, one),
  );
  const texts = sums.textsBeside(words).filter(({ text }) => !isPaidInFull || !saysFullPay(text));
  const isHourly = checked.employee.salaryType === "hourly";
  const others = texts
    .filter((one) => !isOfRise(one))
    .map((one) =>
      isHourly && sums.sickTextsPaid.has(one.text) ? { ...one, areHoursPaid: true } : one,
    );
  const ofRise = texts.filter(isOfRise).map(({ text, header }) => [String(text), header] as const);
  const columns = Array.from(words, ([header, said]) => ({ header, words: said })).filter(
    (column) => column.words.length > 0,
  );
  const differences = Array.from(sums.differences.values(), ({ hours, other, ...where }) => {
    return { hours: roundedHours(Number(hours)), other: roundedHours(Number(other)), ...where };
  });
  // `sicknessIssues` says what to do about sick days.
  const unpaid = unpaidColumns(checked).filter(({ header }) => !saysSickTime(String(header)));
  const notes = new Map([...sums.plainNotes, ...ofRise, ...holidayNotes(checked)]);
  return [
    ...[...unpaid, ...others, ...columns].map(notImported),
    ...differences.flatMap((params) => issueIf(true, "HOURS_DIFFER", "warning", params)),
    ...withOneOlder([...sums.notes.values()]),
    ...issueIf(notes.size > 0, "NOTES", "info", {
      header: [...new Set(notes.values())].join(", "),
      notes: Array.from(notes.keys(), (text) => `“${text}”`),
    }),
  ];
}

/** A month's hours would be paid, and taxed, as one week's, or a week's hours for the month. */
function isOtherFrequency({ employee, entries, period }: CheckedHours): boolean {
  const freq = normaliseFreq(employee.payrollType);
  const isOther = freq !== null && !IRREGULAR.includes(freq) && freq !== period.freq;
  return isOther && entries.some(({ kind, dropped }) => isHoursKind(kind) && !dropped);
}

export function employeeIssues(checked: CheckedHours): ImportIssue[] {
  const { employee, sums, entries, rowsLeftOut, rowsAdded, otherName, period, nmwBlocks } = checked;
  const added = { rows: rowsAdded, ...(checked.isByName && { isOneName: true }) };
  const repeated = sums.daysPaidTwice();
  const isRolledUp = employee.salaryType === "hourly" && employee.holidayBasis === "rolledUp";
  const hasHoliday = entries.some(({ kind, dropped }) => kind === "holiday" && !dropped);
  const leftOn = leavingDayOf(employee);
  const hasLeft = leftOn !== null && leftOn < (sums.lastDay() ?? period.start);
  // The rolled-up holiday pay is a line of its own.
  const tooMany = sums.hasTooManyLines || entries.length + (isRolledUp ? 1 : 0) > MAX_LINES;
  const rates = rateIssues(checked);
  const hasRates = rates.every(({ code }) => code !== "NO_RATE");
  return [
    ...issueIf(otherName, "NAME_DIFFERS", "warning", { name: otherName }),
    ...unreadIssues(checked),
    ...grossIssues(checked),
    ...salaryIssues(checked),
    ...issueIf(rowsLeftOut > 0, "ROWS_LEFT_OUT", "warning", {
      rows: rowsLeftOut,
      ...(sums.otherDays.length === rowsLeftOut && { days: [...new Set(sums.otherDays)] }),
    }),
    ...issueIf(rowsAdded > 0, "ROWS_ADDED", "warning", added),
    ...issueIf(repeated.length > 0, "SHIFT_REPEATED", "warning", { days: repeated }),
    ...issueIf(sums.hiddenRows > 0, "ROWS_HIDDEN", "warning", { rows: sums.hiddenRows }),
    ...issueIf(sums.crossedOutRows > 0, "ROWS_CROSSED_OUT", "warning", {
      rows: sums.crossedOutRows,
    }),
    ...issueIf(hasLeft, "EMPLOYEE_LEFT", "warning", { leftOn }),
    ...paidBeforeIssues(checked),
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
    ...(hasRates ? nmwIssues({ emp: employee, entries, period, nmwBlocks }) : []),
  ];
}
