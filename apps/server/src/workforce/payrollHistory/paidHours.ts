/** For which days earlier payments had hours. Payrolls of earlier releases and older desktops don't say it, but most of them show it. */
import type { PaidHours, PayrollPayment } from "@quorvex/contracts/payroll";
import { normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { IMPORT_FREQS } from "@quorvex/rules/hoursImport/cells/vocabulary";
import { lateHoursIn } from "@quorvex/rules/hours/lateHours";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { rangeOfPayroll } from "./samePeriodGuard.ts";

export const PAID_HOURS_FIELDS = [
  "workingHours",
  "payment.payFreq",
  "payment.coveredRange",
  "payment.hoursPeriod",
  "payment.timesheetImportId",
  "payment.paidHours",
  "payment.settledHours",
  "payment.advice",
] as const;

interface Paid {
  workingHours?: number;
  payment: Parameters<typeof rangeOfPayroll>[0]["payment"] &
    Pick<
      PayrollPayment,
      "hoursPeriod" | "paidHours" | "settledHours" | "timesheetImportId" | "advice"
    >;
}

/** What the clerk has answered about late hours, and what the buttons have added for them. */
function answersOf({ workingHours, payment: { advice = [], payFreq } }: Paid): PaidHours[] {
  const freq = normaliseFreq(payFreq);
  return advice.flatMap(({ about, workingHours: hours = 0 }) => {
    const late = lateHoursIn(about);
    if (!late || !freq) return [];
    // They can be those of an earlier pay frequency.
    const periods = [freq, ...IMPORT_FREQS].map((one) => periodRange(late.start, one));
    const days = periods.find((one) => one.start === late.start);
    if (!days) return [];
    const { start, end } = days;
    // Nothing more could be taken off, so the next payment is asked about the rest.
    const isPart = hours < 0 && workingHours === 0;
    return { start, end, hours, ...(!isPart && { entered: late.hours }) };
  });
}

/** Without what buttons have added for other days. */
export const ownHours = (payroll: Paid) =>
  sumPounds([payroll.workingHours, ...answersOf(payroll).map(({ hours }) => -hours)]);

/** The newest days first. Undefined if a payroll of an earlier release or an older desktop doesn't tell. */
export function paidHoursOf(payroll: Paid): PaidHours[] | undefined {
  const { payment, workingHours } = payroll;
  const { paidHours, hoursPeriod, timesheetImportId, settledHours = [], payFreq } = payment;
  if (paidHours || workingHours === undefined) return paidHours;
  const answers = answersOf(payroll);
  const hours = ownHours(payroll);
  const typed = settledHours.find(
    (one) =>
      hours && one.hours === hours && !answers.some(({ start }) => start === one.periodStart),
  );
  const typedFor = typed && normaliseFreq(payFreq) && periodRange(typed.periodStart, payFreq);
  // Imported hours of the payday's own period have no other. Beside late hours, typed ones are for it, too.
  const isOfPayday = timesheetImportId !== undefined || answers.length > 0;
  const days = hoursPeriod ?? typedFor ?? (isOfPayday ? rangeOfPayroll(payroll) : null);
  if (!days) return undefined;
  const own = { start: days.start, end: days.end, hours };
  return [own, ...answers].toSorted((a, b) => b.end.localeCompare(a.end));
}
