/** Warnings about pay that may be missing from a payment. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { patternOf, workingDaysBetween } from "@quorvex/rules/holiday/workingDays";
import { ADDITIONAL_FIELD_KEYS } from "@quorvex/rules/pay/salaryInputs";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import { leaveRange } from "@quorvex/rules/statutory/leaveDays";
import { LEAVE_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { absencesFromRecord, isSickIn } from "@quorvex/rules/statutory/sickAbsences";
import type { Facts } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

/** Whoever leaves is owed the holiday that they haven't taken (Working Time Regulations 1998, reg. 14). */
function leaverHolidayWarning({ row, facts, basis, summary }: WorkedRow, t: T): string | null {
  const leavingDay = leavingDayOf(facts);
  const freq = normaliseFreq(facts?.payrollType);
  if (!facts || !leavingDay || !freq || row.pal || row.supplementary || row.holidayPay) return null;
  if (facts.holidayBasis === "rolledUp" || facts.offPayrollWorker || isPensionPayee(facts))
    return null;
  const isLast = row.finalPayment || leavingDay <= periodRange(basis.paymentDate, freq).end;
  return isLast && summary ? t("unpaid.leaverHoliday") : null;
}

/** True if sickness or a leave covers every working day. */
function isAwayOn(days: readonly Day[], facts: Facts): boolean {
  const absences = absencesFromRecord(facts.statutorySickPay);
  const leaves = LEAVE_TYPES.map(({ key, record }) => leaveRange(key, facts[record]));
  return days.every(
    (day) =>
      absences.some((absence) => isSickIn({ start: day, end: day }, absence)) ||
      leaves.some((leave) => leave && leave.start <= day && day <= leave.end),
  );
}

/** An empty box isn't an answer. 0 is one, also if the employer entered it on the phone. */
function noHoursWarning({ row, facts, basis, payment }: WorkedRow, t: T): string | null {
  if (row.salaryType !== "hourly" || row.workingHours !== null || row.supplementary || row.pal)
    return null;
  const { period } = payment?.payroll.payment ?? {};
  const isKnown = basis.entered?.get(row.id)?.some(({ hours }) => hours === 0);
  if (!facts || !period || isKnown || ADDITIONAL_FIELD_KEYS.some((key) => row[key])) return null;
  const days = workingDaysBetween(period.start, period.end, patternOf(facts));
  return isAwayOn(days, facts) ? null : t("unpaid.noHours");
}

function notInFileWarning({ row, facts, basis }: WorkedRow, t: T): string | null {
  const file = basis.context?.hoursFile;
  const freq = normaliseFreq(facts?.payrollType);
  if (!facts || !file || !freq || !file.frequencies.includes(freq)) return null;
  if (row.salaryType !== "hourly" || row.hourLines || row.supplementary || row.pal) return null;
  const { workingHours: hours } = usualPay(facts, row.periodsCovered);
  return hours && row.workingHours === hours
    ? t("unpaid.notInFile", { file: file.name, hours })
    : null;
}

export const unpaidWarnings = {
  leaverHoliday: { steps: EVERYWHERE, textOf: leaverHolidayWarning },
  noHours: { steps: EVERYWHERE, textOf: noHoursWarning },
  notInFile: { steps: EVERYWHERE, textOf: notInFileWarning },
} satisfies Warnings;
