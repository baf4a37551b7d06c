/** Which pay period a company is in, and the day on which its pay run falls due. */
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { lastBankingDay } from "./bankHolidays.ts";
import { addYearsMonths } from "./monthSteps.ts";
import { addDays, daysBetween, toYmd } from "./days.ts";
import {
  FREQS,
  IRREGULAR,
  normaliseFreq,
  PERIODS_PER_YEAR,
  periodRange,
  WEEKS_IN_PERIOD,
} from "./payPeriods.ts";
import { isPaidForChristmas, nextPaydayOf } from "./usualPaydays.ts";

/** The frequencies that have a schedule, so that a payday can be missed. */
export const SCHEDULED: readonly PayFrequency[] = Object.freeze(
  FREQS.filter((freq) => !IRREGULAR.includes(freq)),
);

export interface CurrentPeriod extends DayRange {
  freq: PayFrequency;
}

function scheduledFreq(value: unknown): PayFrequency | null {
  const freq = normaliseFreq(value);
  return freq !== null && SCHEDULED.includes(freq) ? freq : null;
}

interface FreqCount {
  freq: PayFrequency;
  count: number;
}

/** The frequency with more employees wins. In a tie, the more frequent one wins. */
function outweighs(a: FreqCount, b: FreqCount): boolean {
  if (a.count !== b.count) return a.count > b.count;
  return (PERIODS_PER_YEAR[a.freq] ?? 0) > (PERIODS_PER_YEAR[b.freq] ?? 0);
}

/** The frequency of most employees, from their number under each stored frequency. */
export function companyFreq(
  counts: Readonly<Record<string, number>> | null | undefined,
): PayFrequency | null {
  let most: FreqCount | null = null;
  for (const [stored, count] of Object.entries(counts ?? {})) {
    const freq = scheduledFreq(stored);
    if (freq === null || !(count > 0)) continue;
    const next = { freq, count };
    if (most === null || outweighs(next, most)) most = next;
  }
  return most?.freq ?? null;
}

export function currentPeriod(today: unknown, frequency: unknown): CurrentPeriod | null {
  const day = toYmd(today);
  const freq = scheduledFreq(frequency);
  return day === null || freq === null ? null : { freq, ...periodRange(day, freq) };
}

/** The next payday of the same pattern; null for pay that has none (quarterly and longer, irregular). */
export function nextPayday(last: unknown, frequency: unknown): Day | null {
  const day = toYmd(last);
  const freq = normaliseFreq(frequency);
  if (day === null || freq === null) return null;
  if (freq === "M1") return addYearsMonths(day, 0, 1);
  const weeks = WEEKS_IN_PERIOD[freq];
  return weeks === undefined ? null : addDays(day, 7 * weeks);
}

/** Adds the paydays on which nobody was paid, as an EPS declares for their month: they need no pay run. */
export function withDeclared(
  paydays: readonly Day[],
  freq: PayFrequency,
  isDeclared: (payday: Day) => boolean,
): readonly Day[] {
  const next = nextPaydayOf(paydays, freq)?.payday;
  return next && isDeclared(next) ? withDeclared([...paydays, next], freq, isDeclared) : paydays;
}

/**
 * The paydays without a pay run whose money has to leave by a day: a missed one doesn't hide those after it. Banks are closed on
 * some paydays, and people are paid before.
 */
export function paydaysWithoutRun(
  paydays: readonly Day[],
  freq: PayFrequency,
  until: Day,
  isDeclared = (_payday: Day) => false,
  today?: Day,
): Day[] {
  const settled = withDeclared(paydays, freq, isDeclared);
  const next = nextPaydayOf(settled, freq, today)?.payday;
  if (!next || lastBankingDay(next) > until) return [];
  return [next, ...paydaysWithoutRun([...settled, next], freq, until, isDeclared, today)];
}

/** The payday that a payment on a day is for: the nearest one without a pay run. */
export function nearestPayday(day: Day, paydays: readonly Day[], freq: PayFrequency): Day | null {
  const due = paydaysWithoutRun(paydays, freq, day);
  const next = nextPaydayOf([...paydays, ...due], freq)?.payday;
  const last = due.at(-1);
  if (!last || !next) return last ?? next ?? null;
  return daysBetween(day, next) < Math.abs(daysBetween(last, day)) ? next : last;
}

/** After so long without a pay run, the company has stopped paying, rather than forgotten a payday. */
export const MISSED_PAYDAY_DAYS = 60;

/** By pay frequency, oldest first. */
export type Paydays = Readonly<Partial<Record<PayFrequency, readonly Day[]>>>;

/**
 * The pay frequencies that a company has to make pay runs for, each with its own last paydays. The frequency of most employees
 * always counts; of the others, those that were paid lately and have a regular payday. Employees whose frequency has changed
 * were last paid on a payday of the old one. A frequency that counts 0 has no paydays to keep, but its last ones are its own.
 * Paydays on which nobody was employed at a frequency needed no pay run, so they count as its last ones.
 */
export function paydaysOfGroups(
  counts: Readonly<Record<string, number>>,
  paydays: Paydays,
  today: Day,
  isStaffed = (_freq: PayFrequency, _payday: Day) => true,
): Paydays {
  const main = companyFreq(counts);
  const current = new Set(Object.keys(counts).map(normaliseFreq));
  const expected = new Set(
    Object.entries(counts).flatMap(([freq, count]) => (count > 0 ? normaliseFreq(freq) : [])),
  );
  const former = SCHEDULED.flatMap((freq) => (current.has(freq) ? [] : (paydays[freq] ?? [])));
  // Somebody's first day can be mistyped as one in a thousand years.
  const until = addDays(today, MISSED_PAYDAY_DAYS);
  const groups: Partial<Record<PayFrequency, readonly Day[]>> = {};
  for (const freq of SCHEDULED) {
    if (!expected.has(freq)) continue;
    const own = paydays[freq] ?? former.toSorted().slice(-1);
    const next = nextPaydayOf(own, freq)?.payday;
    const isPaidLately = next && daysBetween(next, today) <= MISSED_PAYDAY_DAYS;
    const isUnstaffed = (payday: Day) => payday < until && !isStaffed(freq, payday);
    if (isPaidLately) groups[freq] = withDeclared(own, freq, isUnstaffed);
    else if (freq === main) groups[freq] = own;
  }
  return groups;
}

export function isPaidIn({ start, end }: DayRange, paydays: readonly Day[]): boolean {
  return paydays.some((day) => day >= start && day <= end);
}

/**
 * When only the latest payday is known: the next one if it falls in the period, otherwise the period's last day. Of a company's
 * whole history, `nextRunDate` makes more.
 */
export function dueDateOf(
  period: Partial<CurrentPeriod> | null | undefined,
  latestPayday: unknown,
): Day | null {
  if (!period?.start || !period.end) return null;
  const next = nextPayday(latestPayday, period.freq);
  return next !== null && next >= period.start && next <= period.end ? next : period.end;
}

/**
 * The payday of the next pay run, after the last ones of the same frequency, oldest first. A missed payday stays due after its
 * period. The run is due on the period's last day when that payday is too old, when none is known, or when a run was
 * made for a later period and none for this one.
 */
export function nextRunDate(period: CurrentPeriod, paydays: readonly Day[], today: Day): Day {
  const next = nextPaydayOf(paydays, period.freq, today)?.payday;
  const isPassedOver = (paydays.at(-1) ?? "") > period.end && !isPaidIn(period, paydays);
  const isStopped = next && daysBetween(next, today) > MISSED_PAYDAY_DAYS;
  return !next || isPassedOver || isStopped ? period.end : next;
}

const GUESS_DAYS_WEEKLY = 3;
const GUESS_DAYS = 8;

/**
 * The first day on which a pay run that isn't made counts as late: the day after its payday. After a single payday the next
 * one is a guess. Employers who pay by the month choose a working day near it, and pay December before Christmas: their next
 * payday is then at the end of January.
 */
export function lateFrom(due: Day, freq: PayFrequency, paydays: readonly Day[]): Day {
  const [last] = paydays;
  if (paydays.length > 1) return addDays(due, 1);
  if (WEEKS_IN_PERIOD[freq] !== undefined) return addDays(due, GUESS_DAYS_WEEKLY);
  const late = addDays(due, GUESS_DAYS);
  const february = `${Number(last?.slice(0, 4)) + 1}-02-01`;
  return last && isPaidForChristmas(last) && late < february ? february : late;
}
