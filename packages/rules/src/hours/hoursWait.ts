/**
 * For which days payments have hours. The company's record says how long its staff wait for them (`hoursWait`): how many days after the first
 * day of a pay period the hours of that period are paid.
 */
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { PaidHours, PayrollPayment } from "@quorvex/contracts/payroll";
import { addDays, daysBetween } from "../calendar/days.ts";
import { periodRange } from "../calendar/payPeriods.ts";
import { toPenny } from "../money/pounds.ts";

/** The pay period whose hours a payday pays. Null as long as nobody has said how long they wait. */
export function daysPaidAfter(
  wait: number | undefined,
  payday: Day,
  freq: PayFrequency,
): DayRange | null {
  if (wait === undefined) return null;
  const { start, end } = periodRange(payday, freq);
  // Paydays move by some days, as before a bank holiday, so the nearest period counts.
  const half = Math.floor(daysBetween(start, end) / 2);
  return periodRange(addDays(payday, half - wait), freq);
}

interface EarlierPayment extends Pick<
  PayrollPayment,
  "paidHours" | "hoursPeriod" | "timesheetImportId" | "periodsCovered" | "supplementary"
> {
  workingHours?: number;
  covered: DayRange | null;
}

/**
 * For which days an earlier payment had hours. Typed ones are for the days that its payday pays (`due`). What the company's record said
 * about that at the time can have been wrong, so its answer of today counts. `due` is null as long as nobody has answered.
 */
export function hoursPaidBy(payment: EarlierPayment, due: DayRange | null): readonly PaidHours[] {
  const { paidHours = [], hoursPeriod, timesheetImportId, periodsCovered = 1 } = payment;
  const { workingHours, covered, supplementary } = payment;
  const [own, ...late] = paidHours;
  const isTyped = !hoursPeriod && timesheetImportId === undefined && periodsCovered <= 1;
  // An extra payment can have settled hours of the phone, which say their days.
  const isSettled = supplementary && own?.entered !== undefined;
  if (own && (!isTyped || isSettled)) return paidHours;
  const days = isTyped ? due : (hoursPeriod ?? covered);
  const hours = own?.hours ?? workingHours;
  if (!days || hours === undefined || own?.start === days.start) return paidHours;
  const typed = late.filter((one) => one.isTyped);
  const sum = typed.reduce((total, one) => toPenny(total + one.hours), hours);
  // What was `entered`, and settled, was compared with other days.
  const added = late.filter((one) => !one.isTyped).map(({ entered: _settled, ...one }) => one);
  return [{ start: days.start, end: days.end, hours: sum }, ...added];
}
