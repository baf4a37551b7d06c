/** Warnings about pay that may be missing from a payment. */
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { patternOf } from "@quorvex/rules/holiday/workingDays";
import { ADDITIONAL_FIELD_KEYS } from "@quorvex/rules/pay/salaryInputs";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import { sickActiveOn } from "@quorvex/rules/statutory/sickAbsences";
import { isOnLeave, paidDaysIn } from "../payment/employedDays.ts";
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

/** True if sickness or a leave covers every working day of the payment's period. */
function isAwayAllTime({ facts, payment }: WorkedRow): boolean {
  const { period } = payment?.payroll.payment ?? {};
  if (!facts || !period) return false;
  return paidDaysIn(period, patternOf(facts)).every(
    (day) => sickActiveOn(facts.statutorySickPay, day) || isOnLeave(day, facts),
  );
}

/** An empty box isn't an answer. 0 is one, also if the employer entered it on the phone. */
function noHoursWarning(worked: WorkedRow, t: T): string | null {
  const { row, facts, basis } = worked;
  if (row.salaryType !== "hourly" || row.workingHours !== null || row.supplementary || row.pal)
    return null;
  const isKnown = basis.entered?.get(row.id)?.some(({ hours }) => hours === 0);
  if (!facts || isKnown || ADDITIONAL_FIELD_KEYS.some((key) => row[key])) return null;
  return isAwayAllTime(worked) ? null : t("unpaid.noHours");
}

function notInFileWarning(worked: WorkedRow, t: T): string | null {
  const { row, facts, basis } = worked;
  const file = basis.context?.hoursFile;
  const freq = normaliseFreq(facts?.payrollType);
  if (!facts || !file || !freq || !file.frequencies.includes(freq)) return null;
  if (row.salaryType !== "hourly" || row.hourLines || row.supplementary || row.pal) return null;
  // Whoever was away all the time isn't in the file either. Other warnings name hours that are paid beside the absence.
  if (isAwayAllTime(worked)) return null;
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
