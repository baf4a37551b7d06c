/** What was entered in a discarded run is kept for that run only. Another run for the same period would pay without it. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { normaliseFreq, overlaps, periodRange } from "@quorvex/rules/calendar/payPeriods";
import type { Facts } from "./runRow.ts";

/** The payday of the run that has to be made again, or deleted, before another one pays this person on the payday. */
export function keptPayday({ keptPaydays = [], payrollType }: Facts, paymentDate: Day): Day | null {
  const freq = normaliseFreq(payrollType);
  const isSamePeriod = (day: Day) =>
    freq !== null && overlaps(periodRange(day, freq), periodRange(paymentDate, freq));
  return keptPaydays.find((day) => day === paymentDate || isSamePeriod(day)) ?? null;
}
