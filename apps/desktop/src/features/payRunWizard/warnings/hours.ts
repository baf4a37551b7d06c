/** Warnings about hours that didn't come, or that came and aren't paid. */
import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { isDay, patternOf } from "@quorvex/rules/calendar/workingDays";
import { isOnLeave, paidDaysIn } from "@quorvex/rules/pay/payment/employedDays";
import { ADDITIONAL_FIELD_KEYS } from "@quorvex/rules/pay/salaryInputs";
import { payrollOf } from "@quorvex/rules/statutory/paidPeriods";
import { sickActiveOn } from "@quorvex/rules/statutory/sickAbsences";
import { asSentence, issueText } from "../../hoursImport/importTexts.ts";
import { texts as importTexts } from "../../hoursImport/texts.ts";
import { typedPay } from "../payment/followRecord.ts";
import type { EnteredHours } from "../payment/phoneHours.ts";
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
function noHoursWarning(worked: CalculatedRow, t: T): string | null {
  const { row, basis } = worked;
  if (row.salaryType !== "hourly" || row.workingHours !== null || row.supplementary || row.pal)
    return null;
  const isKnown = basis.entered?.get(row.id)?.some(({ hours }) => hours === 0);
  if (isKnown || ADDITIONAL_FIELD_KEYS.some((key) => row[key])) return null;
  return isAwayAllTime(worked) ? null : t("warnings.noHours");
}

function notInFileWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, usual, basis } = worked;
  const file = basis.context?.hoursFile;
  const freq = normaliseFreq(facts.payrollType);
  if (!file || !freq || !file.frequencies.includes(freq)) return null;
  if (row.salaryType !== "hourly" || row.hourLines || row.supplementary || row.pal) return null;
  // Whoever was away all the time isn't in the file either. Other warnings name hours that are paid beside the absence.
  if (isAwayAllTime(worked)) return null;
  const { workingHours: hours } = usual;
  return hours && row.workingHours === hours
    ? t("warnings.notInFile", { file: file.name, hours })
    : null;
}

/** Hours of an earlier period can be late or corrected, or the employer pays in arrears: only the user knows what is owed. */
export function phoneHoursText(
  { hours, start, end }: EnteredHours,
  { row, facts, basis }: WorkedRow,
  t: T,
): string {
  const params = { hours, range: shortRange(start, end) };
  if (end >= basis.paymentDate)
    return t("phoneHours.unused", { ...params, paid: row.workingHours ?? 0 });
  const paid = payrollOf(start, facts?.recentPayrolls ?? [])?.workingHours;
  return paid === undefined
    ? t("phoneHours.unusedEarlier", params)
    : t("phoneHours.unusedPaid", { ...params, paid });
}

/** The absence may have been recorded since the hours were imported. */
function isStillTrue(
  { code, params }: Pick<ImportIssue, "code" | "params">,
  { facts, payment }: CalculatedRow,
): boolean {
  const isSick = (day: Day) => sickActiveOn(facts.statutorySickPay, day);
  const { days } = params;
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
  if (row.supplementary || row.pal) return [];
  // Hours that were typed, or that came from elsewhere, settle it for people whom the file gave none.
  const isSettled = typedPay({ row, usual }).includes("workingHours");
  const withoutHours = basis.context?.leftOut.filter(
    ({ employeeId, code }) => employeeId === row.id && code !== "NOT_SELECTABLE",
  );
  const issues = [...(row.leftOut ?? []), ...((!isSettled && withoutHours) || [])];
  return issues
    .filter((issue) => isStillTrue(issue, worked))
    .map((issue) => issueWarning(issue, t));
}

export const hoursWarnings = {
  noHours: { steps: EVERYWHERE, textOf: noHoursWarning },
  notInFile: { steps: EVERYWHERE, textOf: notInFileWarning },
  phoneHours: {
    steps: EVERYWHERE,
    textOf: (worked, t) => worked.unusedHours.map((entered) => phoneHoursText(entered, worked, t)),
  },
  // The preview of the file has named it before step 2.
  leftOut: { steps: ["review"], textOf: leftOutWarning },
} satisfies Warnings;
