/** Warnings about hours that didn't come, or that came and aren't paid. */
import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import {
  MONTHS_IN_PERIOD,
  normaliseFreq,
  WEEKS_IN_PERIOD,
} from "@quorvex/rules/calendar/payPeriods";
import { isDay, patternOf } from "@quorvex/rules/calendar/workingDays";
import { saysLeaving } from "@quorvex/rules/hoursImport/words/harmlessColumns";
import { otherSalaryPence } from "@quorvex/rules/hoursImport/totals/payIssues";
import { penceOf } from "@quorvex/rules/money/pounds";
import { LONGEST_DAY_CENTI } from "@quorvex/rules/holiday/spreadHours";
import { isOnLeave, isSickWithoutPay, paidDaysIn } from "@quorvex/rules/pay/payment/employedDays";
import { ADDITIONAL_FIELD_KEYS } from "@quorvex/rules/pay/salaryInputs";
import { sickActiveOn } from "@quorvex/rules/statutory/sickAbsences";
import { asSentence, issueText, numberText } from "../../hoursImport/importTexts.ts";
import { texts as importTexts } from "../../hoursImport/texts.ts";
import { isSettled } from "../payment/advice.ts";
import { saidNoHours } from "../payment/daysPaid.ts";
import { typedPay } from "../payment/followRecord.ts";
import { emptiedBox } from "../payment/importedLines.ts";
import { type OwedHours, owedAdvice, workedHoursOf } from "../payment/owedHours.ts";
import { hasWorkIn } from "../payment/payTimes.ts";
import { shortRange } from "../payment/shortRange.ts";
import { asksForDays, type WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import {
  asksForTick,
  daysNamedIn,
  isAboutHours,
  isUnpaidTimeTyped,
  openRemarks,
  saysSick,
} from "./answeredRemarks.ts";
import {
  type CalculatedRow,
  EVERYWHERE,
  OUTSIDE_PANEL,
  type Warnings,
  type WarningText,
} from "./warning.ts";

/** True if sickness or a leave covers every working day of the payment's period. */
function isAwayAllTime({ facts, payment }: CalculatedRow): boolean {
  const { period } = payment.payroll.payment;
  if (!period) return false;
  return paidDaysIn(period, patternOf(facts)).every(
    (day) => sickActiveOn(facts.statutorySickPay, day) || isOnLeave(day, facts),
  );
}

/** Hours that pay nothing. */
function noRateWarning({ row }: CalculatedRow, t: T): string | null {
  const { salaryType, hourLines, workingHours, hourlyPrice } = row;
  const lacksRate = hourLines
    ? hourLines.some((line) => emptiedBox(line) === "rate")
    : salaryType === "hourly" && workingHours && hourlyPrice === null;
  return lacksRate ? t("warnings.noRate") : null;
}

/** Hours on the phone for an empty box have a warning of their own, which offers them. */
const areHoursOffered = (worked: CalculatedRow) =>
  !asksForDays(worked) &&
  worked.owedHours.some((one) => one.isOwn && !isSettled(worked.row, owedAdvice(one).about));

/** An empty box isn't an answer. 0 is one, also if the employer entered it on the phone. */
function noBasicPayWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, basis } = worked;
  const isHourly = row.salaryType === "hourly";
  const entered = isHourly ? row.workingHours : row.salary;
  if (row.hourLines?.some((line) => emptiedBox(line) === "hours")) return t("warnings.noHours");
  if (entered !== null || row.supplementary || row.pal) return null;
  if (saidNoHours(facts, basis) || ADDITIONAL_FIELD_KEYS.some((key) => row[key])) return null;
  if (isAwayAllTime(worked) || areHoursOffered(worked)) return null;
  return t(isHourly ? "warnings.noHours" : "warnings.noSalary");
}

/**
 * A typing slip. Every day counts, because a payment can also have the hours of a period before, and part-timers stand in for
 * others.
 */
function tooManyHoursWarning({ row, facts }: CalculatedRow, t: T): string | null {
  const freq = normaliseFreq(facts.payrollType);
  const days = freq && ((WEEKS_IN_PERIOD[freq] ?? 0) * 7 || (MONTHS_IN_PERIOD[freq] ?? 0) * 31);
  if (!days || row.salaryType !== "hourly") return null;
  const { start, end } = (row.hourLines && row.hoursPeriod) ?? {};
  const inFile = start && end ? daysBetween(start, end) + 1 : 0;
  const most = (Math.max(days * row.periodsCovered, inFile) * LONGEST_DAY_CENTI) / 100;
  const hours = workedHoursOf(row);
  return hours > most ? t("warnings.tooManyHours", { hours }) : null;
}

/** The rest would be a payment after leaving, taxed without an allowance. */
function hoursBeforeLeavingWarning({ row, facts, payment }: CalculatedRow, t: T): string | null {
  const { hourLines, hoursPeriod, linesEdited, supplementary, pal, salaryType } = row;
  const leavingDay = leavingDayOf(facts);
  if (salaryType !== "hourly" || !hourLines || linesEdited || supplementary || pal) return null;
  if (!payment.effects.isFinal || !leavingDay || !hoursPeriod) return null;
  const rest = { start: addDays(hoursPeriod.end, 1), end: leavingDay };
  return rest.start <= rest.end && hasWorkIn(facts, rest)
    ? t("warnings.hoursBeforeLeaving", {
        end: shortRange(hoursPeriod.end, hoursPeriod.end),
        last: shortRange(leavingDay, leavingDay),
      })
    : null;
}

function replacedWarning({ row, basis }: CalculatedRow, t: T): string[] {
  const own = basis.context?.replacedPay.filter(({ employeeIds }) => employeeIds.includes(row.id));
  return (own ?? []).map(({ part, before, now }) =>
    importTexts[t.language](`timesheetImport.replaced.${part}`, { before, now }),
  );
}

/** The sentence says what was entered and paid, and what the last button does. */
export function phoneHoursWarning(one: OwedHours, t: T): WarningText {
  const { hours, start, end, isOwn, paid, paying } = one;
  const advice = owedAdvice(one);
  const entered = { hours, range: shortRange(start, end) };
  const change = advice.changes.at(-1)?.workingHours ?? 0;
  if (!paid || change === hours)
    return {
      text: isOwn
        ? t("phoneHours.unused", { ...entered, paid: paying })
        : t("phoneHours.unusedEarlier", entered),
      advice,
    };
  const count = Math.abs(change);
  const less = advice.changes.length > 1 ? "ask" : "takeOff";
  const fact = isOwn
    ? t("phoneHours.paidTwice", { ...entered, paid, paying })
    : t("phoneHours.paidBefore", { ...entered, paid });
  const what = t(`phoneHours.${change > 0 ? "add" : less}`, { hours, count, difference: count });
  return { text: `${fact} ${what}`, advice };
}

const SAYS_MORE = /£|\b(?:bonus|holidays?|hours?|hrs|owe[ds]?|pay|sick)\b/iu;

/** What was wrong with the imported hours may have been put right since, as by recording the absence. */
function isStillTrue(
  issue: Pick<ImportIssue, "code" | "params">,
  { row, facts, payment, summary, usual }: CalculatedRow,
): boolean {
  const { code, params } = issue;
  if (isUnpaidTimeTyped(issue, { row, usual })) return false;
  const { text, header } = params;
  // "Leaver, pay the holiday owed" says more.
  const isLeaver =
    typeof text === "string" && saysLeaving(text, String(header)) && !SAYS_MORE.test(text);
  if (isLeaver && leavingDayOf(facts)) return false;
  // The clerk has typed a salary, or the record has that of the file by now.
  if (code === "PAY_DIFFERS" && params["isSalary"]) {
    const freq = normaliseFreq(facts.payrollType) ?? "M1";
    const isTyped = typedPay({ row, usual }).includes("salary");
    return !isTyped && otherSalaryPence(penceOf(Number(params["file"])), facts, freq) !== null;
  }
  // The clerk has entered the hours that the file lacks.
  if (row.hourLines && (code === "NORMAL_HOURS_MISSING" || params["isBasicPay"]))
    return !row.workingHours;
  if (code === "RATE_DIFFERS")
    return row.hourLines?.some(({ rate }) => rate === params["record"]) === true;
  // The pay was entered by hand. `openRemarks` looks for overtime and holiday.
  if (code === "NO_RATE" && params["kind"] === "normal") {
    const isPaid = row.salaryType === "hourly" && summary.basicPay !== 0;
    return !isPaid && !ADDITIONAL_FIELD_KEYS.some((key) => row[key]);
  }
  const isSick = (day: Day) => sickActiveOn(facts.statutorySickPay, day);
  const { days, runs } = params;
  // The run that has paid the hours may have been discarded.
  if (code === "OPEN_PAYROLL" && Array.isArray(runs))
    return facts.recentPayrolls.some(({ batchId }) => runs.includes(batchId));
  if (code === "SICK_NO_ABSENCE")
    return (
      Array.isArray(days) &&
      days
        .filter(isDay)
        .some((day) => !isSick(day) || (params["hours"] && isSickWithoutPay(day, facts)))
    );
  if (code !== "SICK_NO_DATES" && !saysSick(issue)) return true;
  // The hours of a file can be those of the period before.
  const sickDays = [payment.payroll.payment.period, row.hoursPeriod].map((one) =>
    one ? paidDaysIn(one, patternOf(facts)).filter(isSick).length : 0,
  );
  return Math.max(...sickDays) < daysNamedIn(issue);
}

/** What a file has for each person differs, and what to do about it doesn't. */
function partsOf(
  { code, params }: Pick<ImportIssue, "code" | "params">,
  t: T,
): WarningText["parts"] {
  const hoursT = importTexts[t.language];
  const { text: cell, header, file, record, pay, kind, number: _sum, ...others } = params;
  if (code === "RATE_DIFFERS" || params["isSalary"]) {
    const inFile = { code: "OTHER_PAY", params: { file, record: record ?? pay } };
    const advice = asSentence(hoursT("timesheetImport.issues.OTHER_PAY_ADVICE"));
    return { detail: issueText(hoursT, inFile), advice };
  }
  if (code !== "COLUMN_NOT_IMPORTED") return undefined;
  if (kind !== undefined) {
    const advice = asSentence(hoursT("timesheetImport.issues.PAY_LEFT_OUT_ADVICE"));
    return { detail: issueText(hoursT, { code: "PAY_LEFT_OUT", params }), advice };
  }
  if (typeof cell === "string" && !saysLeaving(cell, String(header))) {
    const advice = hoursT("timesheetImport.issues.COLUMN_NOT_IMPORTED_ADVICE", {
      header: String(header),
    });
    return { detail: cell, advice: `${advice}.` };
  }
  const detail = numberText(params);
  const withoutNumber = { code, params: { header, ...others } };
  return detail
    ? { detail, advice: asSentence(issueText(hoursT, withoutNumber, "review")) }
    : undefined;
}

function issueWarning(issue: Pick<ImportIssue, "code" | "params">, t: T): WarningText {
  const text = asSentence(issueText(importTexts[t.language], issue, "review"));
  const parts = partsOf(issue, t);
  return { text, ...(parts && { parts }) };
}

/** Hours of sick days are right once somebody has changed them. */
function withoutTypedHours(
  issue: Pick<ImportIssue, "code" | "params">,
  { row }: CalculatedRow,
): Pick<ImportIssue, "code" | "params"> {
  if (issue.code !== "SICK_NO_ABSENCE" || (row.hourLines && !row.linesEdited)) return issue;
  const { hours: _hours, ...params } = issue.params;
  return { ...issue, params };
}

function issueWarnings(
  issues: readonly Pick<ImportIssue, "code" | "params">[],
  worked: CalculatedRow,
  t: T,
): WarningText[] {
  return issues
    .map((issue) => withoutTypedHours(issue, worked))
    .filter((issue) => isStillTrue(issue, worked))
    .map((issue) => issueWarning(issue, t));
}

/** Why a file gave somebody nothing, and what it has for them. Hours that were typed, or that came from elsewhere, settle the hours. */
function whyWithoutHours(worked: CalculatedRow, t: T): WarningText[] {
  const { row, usual, basis } = worked;
  if (row.pal !== null) return [];
  const areHoursTyped = typedPay({ row, usual }).includes("workingHours");
  const issues = (basis.context?.leftOut ?? []).filter(
    (issue) =>
      issue.employeeId === row.id && !asksForTick(issue) && !(areHoursTyped && isAboutHours(issue)),
  );
  // Imported lines are those of another file, which can have paid what this one couldn't.
  const open = openRemarks(issues, { ...row, hourLines: undefined });
  return issueWarnings(open, worked, t);
}

/** What the files say of somebody, and that needs no answer. */
export function notesText({ row, basis }: WorkedRow, t: T): string | null {
  const own = basis.context?.notes.filter(({ employeeId }) => employeeId === row.id) ?? [];
  const notes = [...new Set(own.flatMap((one) => one.notes))];
  if (notes.length === 0) return null;
  return issueText(importTexts[t.language], { code: "NOTES", params: { notes } });
}

/** The files that have no hours for somebody, whose usual ones are paid instead. */
function filesWithoutHours(worked: CalculatedRow): string[] {
  const { row, facts, usual, basis } = worked;
  if (row.salaryType !== "hourly" || row.hourLines || row.supplementary || row.pal) return [];
  if (!row.workingHours || row.workingHours !== usual.workingHours) return [];
  const freq = normaliseFreq(facts.payrollType);
  const files = basis.context?.hoursFiles ?? [];
  const names = files.flatMap((one) => (freq && one.frequencies.includes(freq) ? one.name : []));
  // Whoever was away all the time isn't in the file either. Other warnings name hours that are paid beside the absence.
  return names.length > 0 && isAwayAllTime(worked) ? [] : names;
}

/** One sentence says that the usual hours are paid, and why. What a column has for many people is said apart from it. */
function missingHours(
  worked: CalculatedRow,
  t: T,
): { usualPaid: string | null; reasons: WarningText[] } {
  const reasons = whyWithoutHours(worked, t);
  const files = filesWithoutHours(worked);
  if (files.length === 0) return { usualPaid: null, reasons };
  const own = reasons.filter(({ parts }) => !parts).map(({ text }) => text);
  const hours = worked.row.workingHours ?? 0;
  const sentence = [...own, t("warnings.notInFile", { file: files.join(", "), hours })].join(" ");
  return { usualPaid: sentence, reasons: reasons.filter(({ parts }) => parts) };
}

/** Pay that a file may have for somebody and that the payment doesn't have, or has by mistake. */
function leftOutWarning(worked: CalculatedRow, t: T): WarningText[] {
  const { row } = worked;
  if (row.supplementary) return [];
  const own = issueWarnings(openRemarks(row.leftOut ?? [], row), worked, t);
  // Two files can say the same.
  const all = [...own, ...missingHours(worked, t).reasons];
  return [...new Map(all.map((warning) => [warning.text, warning])).values()];
}

export const hoursWarnings = {
  // On step 2 the box is still empty because nobody could fill it in before.
  noBasicPay: { steps: ["review"], textOf: noBasicPayWarning },
  noRate: { steps: EVERYWHERE, textOf: noRateWarning },
  // Step 2 has a sentence of its own beside the hours by week.
  tooManyHours: { steps: ["review"], textOf: tooManyHoursWarning },
  notInFile: { steps: EVERYWHERE, textOf: (worked, t) => missingHours(worked, t).usualPaid },
  hoursBeforeLeaving: { steps: EVERYWHERE, textOf: hoursBeforeLeavingWarning },
  // The import has said so before step 2.
  replacedPay: { steps: ["review"], textOf: replacedWarning },
  phoneHours: {
    steps: OUTSIDE_PANEL,
    textOf: (worked, t) =>
      asksForDays(worked) ? [] : worked.owedHours.map((one) => phoneHoursWarning(one, t)),
  },
  // The preview of the file has named it before step 2.
  leftOut: { steps: ["review"], textOf: leftOutWarning },
} satisfies Warnings;
