/** How long after the work the employer pays hours from the phone or a file: in the same pay period, or with a week in hand. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { groupBy } from "../../../shared/formats/lists.ts";
import { daysPaid } from "./hoursPaidBefore.ts";
import { type Facts, ordinaryPayrolls } from "./runRow.ts";

export interface OnPayday {
  paymentDate: Day;
  factsById: ReadonlyMap<string, Facts>;
}

/** For each payment with such hours, the days from the start of the newest period in it to its payday. */
function waitsOf(facts: Facts): number[] {
  const freq = normaliseFreq(facts.payrollType);
  return ordinaryPayrolls(facts).flatMap((paid) => {
    const { hoursPeriod, timesheetImportId, settledHours = [], paymentDate, period } = paid;
    const days = hoursPeriod || timesheetImportId ? daysPaid(paid) : null;
    if (!days || (period && period.freq !== freq)) return [];
    const starts = [days.start, ...settledHours.map(({ periodStart }) => periodStart)];
    return Math.min(...starts.map((start) => daysBetween(start, paymentDate)));
  });
}

/** At least half of the payments came as soon. */
function usualOf(waits: readonly number[]): number | undefined {
  return waits.toSorted((a, b) => a - b)[Math.ceil(waits.length / 2) - 1];
}

const frequencyOf = ({ payrollType }: Facts) => String(normaliseFreq(payrollType));

/** A cache: it is the same for everybody in the run. */
const known = new WeakMap<OnPayday["factsById"], ReadonlyMap<string, number | undefined>>();

/** By pay frequency. */
function waitsOfStaff(factsById: OnPayday["factsById"]): ReadonlyMap<string, number | undefined> {
  const found = known.get(factsById);
  if (found) return found;
  const staff = groupBy([...factsById.values()], frequencyOf);
  const waits = new Map(staff.map(([freq, own]) => [freq, usualOf(own.flatMap(waitsOf))]));
  known.set(factsById, waits);
  return waits;
}

/** One payment alone can have been late, so until there are two, those of all colleagues count. */
function usualWait(facts: Facts, factsById: OnPayday["factsById"]): number | undefined {
  const own = waitsOf(facts);
  return own.length > 1 ? usualOf(own) : waitsOfStaff(factsById).get(frequencyOf(facts));
}

/** On which day the work began that a payday usually pays. Undefined if no payment shows it. */
export function usualWorkStart(
  facts: Facts,
  { paymentDate, factsById }: OnPayday,
): Day | undefined {
  const wait = usualWait(facts, factsById);
  return wait === undefined ? undefined : addDays(paymentDate, -wait);
}

/** How many pay periods later the hours began. Paydays move by some days, as before a bank holiday. */
export function periodsAfter(workStart: Day, { start, end }: DayRange): number {
  return Math.round(daysBetween(workStart, start) / (daysBetween(start, end) + 1));
}
