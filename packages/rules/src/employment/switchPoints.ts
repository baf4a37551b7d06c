/** When a new pay frequency can begin, and whether a later change would leave fewer days without a period. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { PaidPeriod, PlannedPeriod, SwitchPoint } from "@quorvex/contracts/payFrequencyPlan";
import { daysBetween, nextDay } from "../calendar/days.ts";
import {
  buildPeriodIdentity,
  firstPeriodStartingOnOrAfter,
  IRREGULAR,
  isExtraPeriod,
} from "../calendar/payPeriods.ts";

/** How many more payments at the old frequency are looked at. */
const MOST_OLD_PAYMENTS = 30;
/** A later switch is suggested only if it shortens the gap by this many days, or leaves no gap. */
const WORTH_DAYS = 7;

export function periodHolding(day: Day, freq: PayFrequency): PlannedPeriod {
  const { extra: _extra, source: _source, ...period } = buildPeriodIdentity(day, freq);
  return period;
}

/** The next whole period; the stub at the end of a tax year is never a payday of its own. */
function wholePeriodFrom(day: Day, freq: PayFrequency): PlannedPeriod {
  const { start, end } = firstPeriodStartingOnOrAfter(day, freq);
  return isExtraPeriod(start, freq)
    ? wholePeriodFrom(nextDay(end), freq)
    : periodHolding(start, freq);
}

/** The first whole period of a frequency after the last paid day, and never one of a closed tax year. */
export function firstNewPeriodAfter(
  paidUpTo: Day,
  freq: PayFrequency,
  yearStart: Day,
): PlannedPeriod {
  const unpaid = nextDay(paidUpTo);
  return wholePeriodFrom(unpaid < yearStart ? yearStart : unpaid, freq);
}

export function daysLeftOut(paidUpTo: Day, firstPeriod: { start: Day }): number {
  return Math.max(0, daysBetween(paidUpTo, firstPeriod.start) - 1);
}

export interface SwitchFacts {
  from: PayFrequency | null;
  to: PayFrequency;
  lastPaid: PaidPeriod | null;
  /** The first new period of a change that is made now, and the days that it leaves out. */
  firstPeriod: PlannedPeriod;
  gapDays: number;
  /** The first day of the current tax year. */
  yearStart: Day;
}

interface SwitchFrom extends SwitchFacts {
  from: PayFrequency;
  lastPaid: PaidPeriod;
}

function canBeBetter(facts: SwitchFacts): facts is SwitchFrom {
  const { from, to, lastPaid, gapDays, yearStart } = facts;
  if (from === null || lastPaid === null || gapDays <= 0) return false;
  if (from === "MA" || IRREGULAR.includes(from) || IRREGULAR.includes(to)) return false;
  // If the last payment had another frequency, a change was already made and more old periods would overlap
  // it.
  return lastPaid.end >= yearStart && lastPaid.freq === from;
}

/** One option for each number of further payments at the old frequency, for periods starting by `lastDay`. */
function optionsUpTo(lastDay: Day, { from, to, lastPaid, yearStart }: SwitchFrom): SwitchPoint[] {
  const options: SwitchPoint[] = [];
  let oldPeriod = wholePeriodFrom(nextDay(lastPaid.end), from);
  const oldFrom = oldPeriod;
  for (let oldPayments = 1; oldPayments <= MOST_OLD_PAYMENTS; oldPayments += 1) {
    if (oldPeriod.start > lastDay) break;
    const firstPeriod = firstNewPeriodAfter(oldPeriod.end, to, yearStart);
    const gapDays = daysLeftOut(oldPeriod.end, firstPeriod);
    options.push({ oldPayments, oldFrom, oldTo: oldPeriod, firstPeriod, gapDays });
    oldPeriod = wholePeriodFrom(nextDay(oldPeriod.end), from);
  }
  return options;
}

/** The option with the smallest gap and, in a tie, the fewest payments. */
function bestFor(start: Day, options: readonly SwitchPoint[]): SwitchPoint | undefined {
  return options
    .filter(({ firstPeriod }) => firstPeriod.start === start)
    .reduce<SwitchPoint | undefined>(
      (best, next) => (best && best.gapDays <= next.gapDays ? best : next),
      undefined,
    );
}

function isWorth(option: SwitchPoint | undefined, gapDays: number): option is SwitchPoint {
  if (!option || option.gapDays >= gapDays) return false;
  return option.gapDays === 0 || gapDays - option.gapDays >= WORTH_DAYS;
}

/**
 * Up to two better times to switch: one with the same first new period, and one with the period after it if
 * that is clearly better still.
 */
export function betterSwitchPoints(facts: SwitchFacts): SwitchPoint[] {
  if (!canBeBetter(facts)) return [];
  const { to, firstPeriod, gapDays } = facts;
  const next = wholePeriodFrom(nextDay(firstPeriod.end), to);
  const options = optionsUpTo(next.end, facts);
  const first = bestFor(firstPeriod.start, options);
  const later = bestFor(next.start, options);
  const shown = isWorth(first, gapDays) ? [first] : [];
  const toBeat = shown[0]?.gapDays ?? gapDays;
  return isWorth(later, toBeat) ? [...shown, later] : shown;
}
