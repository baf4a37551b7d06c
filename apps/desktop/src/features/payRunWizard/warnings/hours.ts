/** Warnings about hours that didn't come, or that came and aren't paid. */
import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { isDay, patternOf } from "@quorvex/rules/calendar/workingDays";
import { isOnLeave, paidDaysIn } from "@quorvex/rules/pay/payment/employedDays";
import { ADDITIONAL_FIELD_KEYS } from "@quorvex/rules/pay/salaryInputs";
import { sickActiveOn } from "@quorvex/rules/statutory/sickAbsences";
import { asSentence, issueText } from "../../hoursImport/importTexts.ts";
import { texts as importTexts } from "../../hoursImport/texts.ts";
import { typedPay } from "../payment/followRecord.ts";
import {
  type EnteredHours,
  payerOf,
  paysSameDays,
  saidNoHours,
  workedHoursOf,
} from "../payment/phoneHours.ts";
import { emptiedBox } from "../payment/importedLines.ts";
import { hasWorkIn } from "../payment/payTimes.ts";
import { shortRange } from "../payment/shortRange.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { type CalculatedRow, EVERYWHERE, type Warnings, type WarningText } from "./warning.ts";

/** True if sickness or a leave covers every working day of the payment's period. */
function isAwayAllTime({ facts, payment }: CalculatedRow): boolean {
  const { period } = payment.payroll.payment;
  if (!period) return false;
  return paidDaysIn(period, patternOf(facts)).every(
    (day) => sickActiveOn(facts.statutorySickPay, day) || isOnLeave(day, facts),
  );
}

/** An empty box isn't an answer. 0 is one, also if the employer entered it on the phone. */
function noBasicPayWarning(worked: CalculatedRow, t: T): string | null {
  const { row, basis } = worked;
  const isHourly = row.salaryType === "hourly";
  const entered = isHourly ? row.workingHours : row.salary;
  const emptied = row.hourLines?.map(emptiedBox) ?? [];
  if (emptied.includes("hours")) return t("warnings.noHours");
  const lacksRate = isHourly && !row.hourLines && row.workingHours && row.hourlyPrice === null;
  if (lacksRate || emptied.includes("rate")) return t("warnings.noRate");
  if (entered !== null || row.supplementary || row.pal) return null;
  const isKnown = saidNoHours(basis.entered?.get(row.id), basis.paymentDate);
  if (isKnown || ADDITIONAL_FIELD_KEYS.some((key) => row[key])) return null;
  if (isAwayAllTime(worked)) return null;
  return t(isHourly ? "warnings.noHours" : "warnings.noSalary");
}

function notInFileWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, usual, basis } = worked;
  const freq = normaliseFreq(facts.payrollType);
  const files = basis.context?.hoursFiles.filter(
    ({ frequencies }) => freq && frequencies.includes(freq),
  );
  if (!files?.length) return null;
  if (row.salaryType !== "hourly" || row.hourLines || row.supplementary || row.pal) return null;
  // Whoever was away all the time isn't in the file either. Other warnings name hours that are paid beside the absence.
  if (isAwayAllTime(worked)) return null;
  const { workingHours: hours } = usual;
  return hours && row.workingHours === hours
    ? t("warnings.notInFile", { file: files.map(({ name }) => name).join(", "), hours })
    : null;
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
  const own = basis.context?.replacedHours.filter(({ employeeIds }) =>
    employeeIds.includes(row.id),
  );
  return (own ?? []).map(({ before, now }) =>
    importTexts[t.language]("timesheetImport.replaced", { before, now }),
  );
}

/** Hours of an earlier period can be late or corrected, or the employer pays in arrears: only the user knows what is owed. */
export function phoneHoursText(
  entered: EnteredHours,
  { row, facts, basis }: WorkedRow,
  t: T,
): string {
  const { hours, start, end } = entered;
  const params = { hours, range: shortRange(start, end) };
  if (paysSameDays(row, entered, basis.paymentDate))
    return t("phoneHours.unused", { ...params, paid: workedHoursOf(row) });
  const paid = facts && payerOf(entered, facts)?.workingHours;
  return paid === undefined
    ? t("phoneHours.unusedEarlier", params)
    : t("phoneHours.unusedPaid", { ...params, paid });
}

/** What was wrong with the imported hours may have been put right since, as by recording the absence. */
function isStillTrue(
  { code, params }: Pick<ImportIssue, "code" | "params">,
  { row, facts, payment, summary }: CalculatedRow,
): boolean {
  // The pay was entered by hand. A salary doesn't have the overtime that the file has for somebody.
  if (code === "NO_RATE") {
    const isPaid = row.salaryType === "hourly" && summary.basicPay !== 0;
    return !isPaid && !ADDITIONAL_FIELD_KEYS.some((key) => row[key]);
  }
  const isSick = (day: Day) => sickActiveOn(facts.statutorySickPay, day);
  const { days, runs } = params;
  // The run that has paid the hours may have been discarded.
  if (code === "OPEN_PAYROLL" && Array.isArray(runs))
    return facts.recentPayrolls.some(({ batchId }) => runs.includes(batchId));
  if (code === "SICK_NO_ABSENCE")
    return Array.isArray(days) && days.filter(isDay).some((day) => !isSick(day));
  const { period } = payment.payroll.payment;
  return code !== "SICK_NO_DATES" || !period || !paidDaysIn(period, patternOf(facts)).some(isSick);
}

/** What the cells of one column say differs from person to person, and what to do about it doesn't. */
function issueWarning({ code, params }: Pick<ImportIssue, "code" | "params">, t: T): WarningText {
  const hoursT = importTexts[t.language];
  const text = asSentence(issueText(hoursT, { code, params }, "review"));
  const { text: cell, header } = params;
  if (code !== "COLUMN_NOT_IMPORTED" || typeof cell !== "string") return { text };
  const advice = hoursT("timesheetImport.issues.COLUMN_NOT_IMPORTED_ADVICE", {
    header: String(header),
  });
  return { text, parts: { detail: cell, advice: `${advice}.` } };
}

/** Pay that a file may have for somebody and that the payment doesn't have, or has by mistake. */
function leftOutWarning(worked: CalculatedRow, t: T): WarningText[] {
  const { row, usual, basis } = worked;
  if (row.supplementary) return [];
  // Hours that were typed, or that came from elsewhere, settle it for people whom the file gave none.
  const isSettled = row.pal !== null || typedPay({ row, usual }).includes("workingHours");
  const withoutHours = basis.context?.leftOut.filter(
    ({ employeeId, code }) => employeeId === row.id && code !== "NOT_SELECTABLE",
  );
  const issues = [...(row.leftOut ?? []), ...((!isSettled && withoutHours) || [])];
  return issues
    .filter((issue) => isStillTrue(issue, worked))
    .map((issue) => issueWarning(issue, t));
}

export const hoursWarnings = {
  noHours: { steps: EVERYWHERE, textOf: noBasicPayWarning },
  notInFile: { steps: EVERYWHERE, textOf: notInFileWarning },
  hoursBeforeLeaving: { steps: EVERYWHERE, textOf: hoursBeforeLeavingWarning },
  // The import has said so before step 2.
  replacedHours: { steps: ["review"], textOf: replacedWarning },
  phoneHours: {
    steps: EVERYWHERE,
    textOf: (worked, t) => worked.unusedHours.map((entered) => phoneHoursText(entered, worked, t)),
  },
  // The preview of the file has named it before step 2.
  leftOut: { steps: ["review"], textOf: leftOutWarning },
} satisfies Warnings;
