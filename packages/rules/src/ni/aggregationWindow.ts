/** Over which earnings period a person's payments at linked companies are added up. */
import type { NiPeers } from "@quorvex/contracts/niAggregation";
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { IRREGULAR, periodRange } from "../calendar/payPeriods.ts";
import { leavingDayOf } from "../calendar/leavingDay.ts";
import { type DirectorFacts, type DirectorPeriod, directorPeriodOf } from "./directorPeriod.ts";
import { isPaidIn, type LinkedEarnings } from "./linkedPayments.ts";

/** Approximate length in days of each regular period, shortest first. Used only to compare periods. */
const LENGTH: ReadonlyMap<PayFrequency, number> = new Map([
  ["W1", 7],
  ["W2", 14],
  ["W4", 28],
  ["M1", 30],
  ["M3", 91],
  ["M6", 182],
  ["MA", 365],
]);

/** Null if any of the frequencies is irregular or unknown. */
export function shortestFreq(
  freqs: readonly (PayFrequency | null | undefined)[],
): PayFrequency | null {
  const known = freqs.filter((freq) => freq && LENGTH.has(freq));
  if (known.length < freqs.length) return null;
  return [...LENGTH.keys()].find((freq) => known.includes(freq)) ?? null;
}

export interface PeriodWindow {
  mode: "period";
  freq: PayFrequency;
  range: DayRange;
  linked: LinkedEarnings[];
}

/**
 * The shortest earnings period among the jobs paid around a payday (SSCR 2001 reg. 6(3), NIM10011): a monthly
 * payment is aggregated with the weekly pay of the same week. A period qualifies if none of the linked
 * payments in it has a shorter frequency. Only jobs paid within this payment's own period can shorten the
 * period.
 */
export function periodWindow(
  payDay: Day,
  freq: PayFrequency,
  linked: readonly LinkedEarnings[],
): PeriodWindow | { error: "AGG_IRREGULAR" } | null {
  if (IRREGULAR.includes(freq)) {
    const isPaidInWeek = linked.some(isPaidIn(periodRange(payDay, "W1")));
    return isPaidInWeek ? { error: "AGG_IRREGULAR" } : null;
  }
  const isPaidInOwnPeriod = isPaidIn(periodRange(payDay, freq));
  for (const candidate of LENGTH.keys()) {
    const range = periodRange(payDay, candidate);
    const inRange = linked.filter(isPaidIn(range));
    const isFreqOfAJob =
      candidate === freq ||
      inRange.some((payment) => payment.freq === candidate) ||
      linked.some((payment) => payment.freq === candidate && isPaidInOwnPeriod(payment));
    if (isFreqOfAJob && inRange.length > 0) {
      const known = inRange.flatMap((payment) => payment.freq ?? []);
      const shortest = shortestFreq([candidate, ...known]);
      if (shortest === null) return { error: "AGG_IRREGULAR" };
      if (shortest === candidate)
        return { mode: "period", freq: candidate, range, linked: inRange };
    }
    if (candidate === freq) return null;
  }
  return null;
}

export interface DirectorWindow {
  mode: "director";
  weeks: number;
  start: Day;
  linked: LinkedEarnings[];
  /** This person's director periods, here and at the linked companies that paid. */
  directors: DirectorJob[];
}

type DirectorJob = DirectorPeriod & {
  /** The person has left this job, so its NI method can't be changed any more. */
  hasEnded: boolean;
};

function directorJobOf(job: DirectorFacts, payDay: Day): DirectorJob[] {
  const period = directorPeriodOf(job, payDay);
  const leftOn = leavingDayOf(job);
  return period ? [{ ...period, hasEnded: leftOn !== null && leftOn <= payDay }] : [];
}

/** A directorship at a linked company counts only if that company made a payment in its director period. */
function paidLinkedDirectors(
  payDay: Day,
  peers: NiPeers,
  linked: readonly LinkedEarnings[],
): DirectorJob[] {
  return peers.records.flatMap((employment) =>
    directorJobOf(employment, payDay).filter(({ start }) => {
      const isPaidInPeriod = isPaidIn({ start, end: payDay });
      return linked.some((one) => one.employment === employment && isPaidInPeriod(one));
    }),
  );
}

function longer(a: DirectorJob, b: DirectorJob): DirectorJob {
  if (a.weeks !== b.weeks) return a.weeks > b.weeks ? a : b;
  return a.start <= b.start ? a : b;
}

/** The longest director period governs all the earnings (SSCR 2001 reg. 8(4), CA44 §51); null without a director. */
export function directorWindow(
  payDay: Day,
  own: DirectorFacts,
  peers: NiPeers,
  linked: readonly LinkedEarnings[],
): DirectorWindow | null {
  const directors = [...paidLinkedDirectors(payDay, peers, linked), ...directorJobOf(own, payDay)];
  const [first, ...others] = directors;
  if (!first) return null;
  const { weeks, start } = others.reduce(longer, first);
  const inPeriod = linked.filter(isPaidIn({ start, end: payDay }));
  return { mode: "director", weeks, start, linked: inPeriod, directors };
}

export type AggregationWindow = PeriodWindow | DirectorWindow;
