/** How long after the work the employer pays hours from the phone or a file: in the same pay period, or with a week in hand. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { typedPeriodStart } from "@quorvex/rules/hours/typedPeriod";
import { coveredBy } from "@quorvex/rules/statutory/paidPeriods";
import { groupBy } from "../../../shared/formats/lists.ts";
import { type Earlier, type Facts, ordinaryPayrolls } from "./runRow.ts";

export interface OnPayday {
  paymentDate: Day;
  factsById: ReadonlyMap<string, Facts>;
}

/** The phone asks for the total. Far fewer hours than before can be additional ones all the same. */
export const mayBeAdditional = (hours: number, before: number) => hours > 0 && hours * 2 <= before;

/** The days whose hours a payment had. Those that it took from the phone can have been additional ones, beside its own period's. */
export function daysPaid(paid: Earlier): DayRange | null {
  const { hoursPeriod, settledHours = [], workingHours = 0 } = paid;
  const isFromPhone = settledHours.some(({ periodStart }) => periodStart === hoursPeriod?.start);
  const settled = settledHours.reduce((sum, { hours = Number.NaN }) => sum + hours, 0);
  if (!hoursPeriod || (isFromPhone && mayBeAdditional(settled, workingHours)))
    return coveredBy(paid);
  return hoursPeriod;
}

/** On which days the work of a payment began, if its hours came from the phone or a file, or were typed from there. */
function workStartsOf(paid: Earlier): Day[] {
  const { hoursPeriod, timesheetImportId, settledHours = [] } = paid;
  if (!hoursPeriod && !timesheetImportId) {
    const typed = typedPeriodStart(paid);
    return typed ? [typed] : [];
  }
  const days = daysPaid(paid);
  return days ? [days.start, ...settledHours.map(({ periodStart }) => periodStart)] : [];
}

/** For each payment with such hours, the days from the start of the newest period in it to its payday. */
function waitsOf(facts: Facts): number[] {
  const freq = normaliseFreq(facts.payrollType);
  return ordinaryPayrolls(facts).flatMap((paid) => {
    const { paymentDate, period } = paid;
    const starts = workStartsOf(paid);
    if (starts.length === 0 || (period && period.freq !== freq)) return [];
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

/** One payment alone can have been late, so it shows nothing. */
export function ownWait(facts: Facts): number | undefined {
  const own = waitsOf(facts);
  return own.length > 1 ? usualOf(own) : undefined;
}

/** Until somebody has two such payments, those of all colleagues count. */
const usualWait = (facts: Facts, factsById: OnPayday["factsById"]) =>
  ownWait(facts) ?? waitsOfStaff(factsById).get(frequencyOf(facts));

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
