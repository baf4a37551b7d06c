/**
 * Which hours a payday pays: those of its own pay period or, if the employer pays in arrears, those of the period before.
 *
 * Only a person knows that, so the company's record says it once a pay run has told it: `hoursWait` is how many days after the first day
 * of a pay period its hours are paid. Until then, the payday's own hours are assumed. If the phone also has open hours of an earlier
 * period, these can be late, or they are what this payday pays: the wizard asks.
 */
import type { HoursWait } from "@quorvex/contracts/company";
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "@quorvex/rules/calendar/days";
import {
  IRREGULAR,
  normaliseFreq,
  periodRange,
  wholePeriodBefore,
} from "@quorvex/rules/calendar/payPeriods";
import { daysPaidAfter } from "@quorvex/rules/hours/hoursWait";
import type { EnteredHours, PhoneImport } from "./phoneHours.ts";
import { type Facts, ordinaryPayrolls } from "./runRow.ts";

export interface OnPayday {
  paymentDate: Day;
  factsById: ReadonlyMap<string, Facts>;
  /** Hours from the phone, by employee. Missing until they are loaded. */
  entered?: ReadonlyMap<string, EnteredHours[]> | undefined;
  /** What the company's record says. */
  hoursWait?: HoursWait | undefined;
  /** What the clerk has said in this run, and how often the people in it are paid. */
  context?:
    | { hoursWait?: HoursWait | undefined; frequencies?: readonly PayFrequency[] }
    | undefined;
}

type PaidAs = Pick<Facts, "payrollType">;

/** Null for people without a regular pay period. */
function regularFreq({ payrollType }: PaidAs): PayFrequency | null {
  const freq = normaliseFreq(payrollType);
  return freq && !IRREGULAR.includes(freq) ? freq : null;
}

/** The phone has the hours of whole pay periods. Those of an earlier pay frequency can overlap with the current ones. */
export const areSameDays = ({ start, end }: Partial<DayRange>, days: DayRange | null): boolean =>
  days !== null && start === days.start && end === days.end;

/** Undefined until somebody has said it. */
export const waitOf = (freq: PayFrequency, { context, hoursWait }: OnPayday) =>
  context?.hoursWait?.[freq] ?? hoursWait?.[freq];

/** Null for people without a regular pay period. */
export function daysPaidOn(payday: Day, paid: PaidAs, basis: OnPayday): DayRange | null {
  const freq = regularFreq(paid);
  if (!freq) return null;
  return daysPaidAfter(waitOf(freq, basis), payday, freq) ?? periodRange(payday, freq);
}

/** What the clerk can say about the hours of all who are paid as often. */
export interface DaysChoice {
  freq: PayFrequency;
  /** The periods that the payday may pay. */
  periods: [before: DayRange, own: DayRange];
  /** The newest of them with hours on the phone. The phone can have older ones. */
  newest: DayRange | undefined;
  /** Null until the clerk has said it. */
  paid: DayRange | null;
}

function choiceFor(freq: PayFrequency, basis: OnPayday, hours: EnteredHours[]): DaysChoice {
  const own = periodRange(basis.paymentDate, freq);
  const before = wholePeriodBefore(own, freq);
  const newest = [own, before].find((days) => hours.some((one) => areSameDays(one, days)));
  // This payday pays the earlier hours, or another one has paid them. Only the clerk knows which.
  const isOpen =
    waitOf(freq, basis) === undefined && hours.some(({ start }) => start <= before.start);
  const paid = isOpen ? null : daysPaidOn(basis.paymentDate, { payrollType: freq }, basis);
  return { freq, periods: [before, own], newest, paid };
}

/** False for monthly staff on a weekly payday, for example, unless somebody has put them into the run. */
function isDueOn({ paymentDate: payday, context }: OnPayday, facts: Facts, freq: PayFrequency) {
  if (context?.frequencies?.includes(freq)) return true;
  const last = ordinaryPayrolls(facts).at(-1)?.paymentDate;
  const { start, end } = periodRange(payday, freq);
  return !last || daysBetween(last, payday) > 0.8 * daysBetween(start, end);
}

/** A cache: the choices are the same for every payment of the run. */
const choices = new WeakMap<OnPayday, DaysChoice[]>();

/** One for each pay frequency with hours on the phone. */
export function daysChoices(basis: OnPayday): DaysChoice[] {
  const found = choices.get(basis);
  if (found) return found;
  const hoursOf = new Map<PayFrequency, EnteredHours[]>();
  for (const [id, hours] of basis.entered ?? []) {
    const facts = basis.factsById.get(id);
    const freq = facts && regularFreq(facts);
    if (freq && isDueOn(basis, facts, freq))
      hoursOf.set(freq, [...(hoursOf.get(freq) ?? []), ...hours]);
  }
  const all = [...hoursOf].map(([freq, hours]) => choiceFor(freq, basis, hours));
  choices.set(basis, all);
  return all;
}

/** True if the company's record or the clerk says which days are paid. */
export function areDaysSaid({ payrollType }: PaidAs, basis: OnPayday): boolean {
  const freq = normaliseFreq(payrollType);
  return freq !== null && waitOf(freq, basis) !== undefined;
}

/** True if they are said, or can be assumed. Not before the employer uses the phone: nothing has to be compared until then. */
export function areDaysKnown(facts: PaidAs, basis: OnPayday): boolean {
  if (areDaysSaid(facts, basis)) return true;
  const freq = normaliseFreq(facts.payrollType);
  const isOpen = daysChoices(basis).some((one) => one.freq === freq && !one.paid);
  return !isOpen && Boolean(basis.entered?.size);
}

/** True if the employer has entered 0 hours for the days that are paid. */
export function saidNoHours(facts: Facts, basis: OnPayday): boolean {
  const days = daysPaidOn(basis.paymentDate, facts, basis);
  const entered = basis.entered?.get(facts._id) ?? [];
  return entered.some((one) => one.hours === 0 && areSameDays(one, days));
}

/** The hours that step 1 offers: those for this payday, once its days are known. */
export function importsDue(imports: readonly PhoneImport[], basis: OnPayday): PhoneImport[] {
  return imports.flatMap((one) => {
    const people = one.people.filter(({ employeeId }) => {
      const facts = basis.factsById.get(employeeId);
      if (!facts || !areDaysKnown(facts, basis)) return false;
      return areSameDays(one.period, daysPaidOn(basis.paymentDate, facts, basis));
    });
    return people.length > 0 ? { ...one, people } : [];
  });
}
