/** What a stored payroll says of the hours worked, the pay for them, and the absences of its period. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { Payroll, PayrollPayment } from "@quorvex/contracts/payroll";
import { type WorkingPattern, workingDaysBetween } from "../calendar/workingDays.ts";
import { penceOf } from "../money/pounds.ts";
import { linesTotals } from "../hours/hourLines.ts";
import { centiHours, plainHoursPence } from "../hours/hourLinesPence.ts";
import { PERIOD_FIELDS } from "../statutory/leaveTypes.ts";
import type { HoursSpan, WorkedPeriod } from "./periodWeeks.ts";
import type { PayWeek } from "./weeklyRate.ts";

/** The payroll fields that the holiday rates need. */
export interface HolidayPayroll extends Pick<
  Payroll,
  "employee" | "salaryType" | "workingHours" | "hourlyPrice" | "additions"
> {
  payment: Partial<
    Pick<
      PayrollPayment,
      | "payFreq"
      | "period"
      | "periodsCovered"
      | "leaverOnly"
      | "ytdCorrection"
      | "hourLines"
      | "hoursByDate"
      | "hoursByWeek"
      | "hoursPeriod"
      | "sickPay"
      | "holiday"
      | (typeof PERIOD_FIELDS)[number]
    >
  >;
}

/** False for a leaver-only report (it pays nothing) and a closed-year correction (it repeats earlier pay). */
export function isPayment({ payment }: HolidayPayroll): boolean {
  return payment.leaverOnly !== true && !payment.ytdCorrection?.reason;
}

interface WorkedHours {
  payPence: number;
  /** Hundredths of an hour. */
  hoursCenti: number;
  holidayCenti: number;
}

/** A fixed salary has neither hours nor an hourly rate to take part in an average. */
export function workedHours(payroll: HolidayPayroll): WorkedHours {
  const { salaryType, workingHours, hourlyPrice, payment } = payroll;
  const lines = linesTotals(payment.hourLines);
  const holidayCenti = lines.hours.holiday || (centiHours(payment.holiday?.hours) ?? 0);
  const worked: WorkedHours = { payPence: 0, hoursCenti: 0, holidayCenti };
  if (salaryType !== "hourly") return worked;
  if (payment.hourLines?.length) {
    return { ...worked, payPence: lines.basicPence, hoursCenti: lines.hours.normal };
  }
  const hoursCenti = centiHours(workingHours) ?? 0;
  return { ...worked, payPence: plainHoursPence(hoursCenti, penceOf(hourlyPrice)), hoursCenti };
}

function extrasPenceOf({ additions }: HolidayPayroll): number {
  return penceOf(additions?.overtimePay) + penceOf(additions?.commission);
}

export function paidStatutoryLeave({ payment }: HolidayPayroll): boolean {
  return PERIOD_FIELDS.some((field) => (payment[field] ?? 0) > 0);
}

export function sickDaysPaidBy({ payment: { sickPay } }: HolidayPayroll): readonly Day[] {
  return sickPay?.skipped ? [] : (sickPay?.paidDays ?? []);
}

/** Sick pay for earlier periods alone doesn't make the payment's own period one of sickness. */
function hasSickness(payroll: HolidayPayroll): boolean {
  const { sickPay } = payroll.payment;
  if (!sickPay || sickPay.skipped) return false;
  const paidDays = sickDaysPaidBy(payroll);
  if (paidDays.length > 0 && paidDays.every((day) => day < sickPay.period.start)) return false;
  return sickPay.sspPence > 0 || sickPay.deductionPence > 0 || sickPay.segments.length > 0;
}

/** One payroll's part of its pay week. */
export function partOf(payroll: HolidayPayroll): Omit<PayWeek, "end"> {
  const { payPence, hoursCenti, holidayCenti } = workedHours(payroll);
  return {
    basicPence: payPence,
    normalCenti: hoursCenti,
    extrasPence: extrasPenceOf(payroll),
    holidayPence: penceOf(payroll.additions?.holidayPay),
    holidayCenti,
    sick: hasSickness(payroll),
    statutory: paidStatutoryLeave(payroll),
    multiPeriod: (payroll.payment.periodsCovered ?? 1) > 1,
    salaried: payroll.salaryType !== "hourly",
  };
}

/** The hours by day, or by week; null when there are some and only their total is known. */
function segmentsOf({ payment }: HolidayPayroll, hoursCenti: number): HoursSpan[] | null {
  const { hoursByDate, hoursByWeek } = payment;
  if (hoursByDate?.length) {
    return hoursByDate.map(({ date, centi }) => ({ start: date, end: date, centi }));
  }
  if (hoursByWeek?.length) return hoursByWeek;
  return hoursCenti > 0 ? null : [];
}

/** Holiday hours are spread evenly over the holiday's working days, or over the period's when it has no dates. */
function spreadHoliday(
  holidayCenti: number,
  { start, end }: DayRange,
  pattern: WorkingPattern,
): HoursSpan[] {
  if (holidayCenti <= 0) return [];
  const days = workingDaysBetween(start, end, pattern);
  return days.map((day) => ({ start: day, end: day, centi: holidayCenti / days.length }));
}

/** The days on which the payroll's hours were worked. */
export function hoursRangeOf({
  payment: { hoursPeriod, period },
}: HolidayPayroll): DayRange | null {
  const { start, end } = (hoursPeriod?.start ? hoursPeriod : period) ?? {};
  return start && end ? { start, end } : null;
}

/** Converts a payroll to a pay period for the 52-week rate. Null if the payroll has no period. */
export function periodOf(payroll: HolidayPayroll, pattern: WorkingPattern): WorkedPeriod | null {
  const { holiday } = payroll.payment;
  const range = hoursRangeOf(payroll);
  if (range === null) return null;
  const { start, end } = range;
  const { payPence, hoursCenti, holidayCenti } = workedHours(payroll);
  const holidayDates = { start: holiday?.from ?? start, end: holiday?.to ?? end };
  return {
    start,
    end,
    payPence,
    hoursCenti,
    extrasPence: extrasPenceOf(payroll),
    segments: segmentsOf(payroll, hoursCenti),
    holidaySegments: spreadHoliday(holidayCenti, holidayDates, pattern),
  };
}
