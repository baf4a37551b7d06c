/**
 * For which days payments have hours. The company's record says how long its staff wait for them (`hoursWait`): how many days after the first
 * day of a pay period the hours of that period are paid.
 */
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { PaidHours, PayrollPayment } from "@quorvex/contracts/payroll";
import { addDays, daysBetween } from "../calendar/days.ts";
import { periodRange, USUAL_INTERVAL_DAYS, wholePeriodBefore } from "../calendar/payPeriods.ts";
import { toPenny } from "../money/pounds.ts";

/** Before a weekend and a bank holiday, a payday moves: at Easter, from Monday to Thursday. */
const MOST_DAYS_EARLY = 4;
/** One less, because months differ: measured over a short one, the 10th would pass for the 9th. */
const DAYS_AFTER_TURN = MOST_DAYS_EARLY - 1;

/** The pay period whose hours a payday pays. Null as long as nobody has said how long they wait. */
export function daysPaidAfter(
  wait: number | undefined,
  payday: Day,
  freq: PayFrequency,
): DayRange | null {
  const interval = USUAL_INTERVAL_DAYS[freq];
  if (wait === undefined || !interval) return null;
  const own = periodRange(payday, freq);
  /** The usual payday is so many days after the first one of its own period. */
  const daysIn = wait % interval;
  // Near the turn of a period, which is from the 2nd to the 8th of a month, a payday can move into another one, as from the 6th to Friday
  // the 4th. It pays the same hours, so the nearest period counts.
  if (daysIn < DAYS_AFTER_TURN || daysIn > interval - MOST_DAYS_EARLY) {
    const half = Math.floor(daysBetween(own.start, own.end) / 2);
    return periodRange(addDays(payday, Math.max(half, MOST_DAYS_EARLY) - wait), freq);
  }
  // Other paydays pay as many periods before their own, also after the employer has moved them from the 28th to the 10th.
  let paid = own;
  for (let left = Math.floor(wait / interval); left > 0; left -= 1)
    paid = wholePeriodBefore(paid, freq);
  return paid;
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
