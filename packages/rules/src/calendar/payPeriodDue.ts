/** Which pay period a company is in, and the day on which its pay run falls due. */
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { addYearsMonths } from "./monthSteps.ts";
import { addDays, toYmd } from "./days.ts";
import {
  FREQS,
  IRREGULAR,
  normaliseFreq,
  PERIODS_PER_YEAR,
  periodRange,
  WEEKS_IN_PERIOD,
} from "./payPeriods.ts";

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

/** The company's next usual payday if it falls in the period, otherwise the period's last day. */
export function dueDateOf(
  period: Partial<CurrentPeriod> | null | undefined,
  latestPayday: unknown,
): Day | null {
  if (!period?.start || !period.end) return null;
  const next = nextPayday(latestPayday, period.freq);
  return next !== null && next >= period.start && next <= period.end ? next : period.end;
}

const LATE_DAYS_WEEKLY = 3;
const LATE_DAYS = 8;
const PAID_BEFORE_CHRISTMAS = /-12-(?:1[5-9]|2[0-4])$/u;

/**
 * The first day on which a pay run that isn't made counts as late. Employers who pay by the month choose a working day
 * near the due one, and pay December before Christmas: their next payday is then at the end of January.
 */
export function lateFrom(due: Day, freq: PayFrequency, latestPayday: unknown): Day {
  if (WEEKS_IN_PERIOD[freq] !== undefined) return addDays(due, LATE_DAYS_WEEKLY);
  const last = toYmd(latestPayday);
  return last !== null && PAID_BEFORE_CHRISTMAS.test(last)
    ? `${Number(last.slice(0, 4)) + 1}-02-01`
    : addDays(due, LATE_DAYS);
}
