/** How many pay periods one payment may cover: the FPS item PeriodsCovered. */
import type { Day, PayFrequency, PeriodIdentity } from "@quorvex/contracts/payPeriod";
import type {
  CoverageReason,
  NoMultiReason,
  PeriodCoverage,
  PeriodItem,
} from "@quorvex/contracts/payment";
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import { addDays, nextDay, toYmd } from "../calendar/days.ts";
import {
  basisOf,
  firstPeriodStartingOnOrAfter,
  IRREGULAR,
  isExtraPeriod,
  normaliseFreq,
  periodNumber,
  periodRange,
} from "../calendar/payPeriods.ts";
import { pickPriorPayroll } from "../calendar/priorPayroll.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";

interface PaymentFacts {
  paymentDate?: unknown;
  payFreq?: unknown;
  period?: Partial<Pick<PeriodIdentity, "end" | "freq">> | null;
}

/** An earlier payment: a row of the payroll history, or a payroll with the same facts in `payment`. */
export interface PaidPayment extends PaymentFacts {
  createdAt?: unknown;
  payment?: (PaymentFacts & Partial<Omit<PayrollPayment, keyof PaymentFacts>>) | null;
}

/** Limit on periods searched (over two tax years of weekly pay). A longer gap is reported, not truncated. */
const MAX_WALK = 120;

export function paymentDayOf(payment: PaidPayment): Day | null {
  return toYmd(payment.paymentDate ?? payment.payment?.paymentDate);
}

export function paidPeriodOf(payment: PaidPayment): PaymentFacts["period"] {
  return payment.period ?? payment.payment?.period;
}

function frequencyOf(payment: PaidPayment): PayFrequency | null {
  return normaliseFreq(paidPeriodOf(payment)?.freq ?? payment.payFreq ?? payment.payment?.payFreq);
}

/** The last day that an earlier payment paid for. */
export function priorPeriodEnd(prior: PaidPayment | null | undefined): Day | null {
  if (!prior) return null;
  const end = toYmd(paidPeriodOf(prior)?.end);
  if (end !== null) return end;
  const paidOn = paymentDayOf(prior);
  const freq = frequencyOf(prior);
  return paidOn === null || freq === null ? null : periodRange(paidOn, freq).end;
}

/** The latest payment up to a payday. Payments before the previous tax year are ignored. */
export function lastPaymentBefore<T extends PaidPayment>(
  payments: readonly T[],
  payday: unknown,
): T | null {
  const day = toYmd(payday);
  if (day === null) return null;
  const dated = payments.map((payment) => ({
    payment,
    paymentDate: paymentDayOf(payment),
    createdAt: payment.createdAt,
  }));
  const yearBefore = addDays(taxYearOf(day).start, -1);
  const last = pickPriorPayroll(dated, day) ?? pickPriorPayroll(dated, yearBefore);
  return last?.payment ?? null;
}

function periodItem(day: Day, freq: PayFrequency): PeriodItem {
  const range = periodRange(day, freq);
  return { freq, basis: basisOf(freq), number: periodNumber(range.start, freq), ...range };
}

interface Gap {
  missed: PeriodItem[];
  priorYearMissed: number;
  tooMany: boolean;
}

/**
 * The whole periods between the last paid day and the current period. A week 53, 54 or 56 is a period of
 * its own only when something is paid in it, so it is never missed.
 */
function gapBefore(current: PeriodItem, paidUpTo: Day): Gap {
  const { freq } = current;
  const gap: Gap = { missed: [], priorYearMissed: 0, tooMany: false };
  const firstUnpaid = nextDay(paidUpTo);
  if (firstUnpaid >= current.start) return gap;
  const yearStart = taxYearOf(current.start).start;
  let period = firstPeriodStartingOnOrAfter(firstUnpaid, freq);
  for (let steps = 0; period.end < current.start; steps += 1) {
    if (steps === MAX_WALK) return { ...gap, tooMany: true };
    if (!isExtraPeriod(period.start, freq)) {
      if (period.start < yearStart) gap.priorYearMissed += 1;
      else gap.missed.push(periodItem(period.start, freq));
    }
    period = periodRange(nextDay(period.end), freq);
  }
  return gap;
}

/** A coverage of the current period alone. */
function onlyCurrent(
  reason: CoverageReason,
  current: PeriodItem | null,
  gap?: Gap,
): PeriodCoverage {
  return {
    current,
    missed: gap?.missed ?? [],
    allowMulti: false,
    reason,
    maxPeriodsCovered: 1,
    priorYearMissed: gap?.priorYearMissed ?? 0,
  };
}

/**
 * After a change of frequency at the start of a year, last year's gap was accepted with the change: it is
 * not counted again in periods of the new frequency.
 */
function countsLastYear(prior: PaidPayment, freq: PayFrequency): boolean {
  const priorFreq = frequencyOf(prior);
  return priorFreq === null || priorFreq === freq;
}

export interface CoverageFacts {
  /** The latest earlier payment, or the last payday in the payroll software before this one. */
  prior: PaidPayment | null | undefined;
  payDay: unknown;
  freq: unknown;
  noMulti?: NoMultiReason | "" | null;
}

/**
 * The periods that a payment may cover: its own, or its own with every missed one (RTI data item 48;
 * SSCR 2001 reg. 7(1)(a), NIM08710). Arrears of an earlier tax year belong to that year (CWG2 §1.19.2).
 */
export function coverageFor({ prior, payDay, freq, noMulti }: CoverageFacts): PeriodCoverage {
  const day = toYmd(payDay);
  const frequency = normaliseFreq(freq);
  if (day === null || frequency === null || IRREGULAR.includes(frequency)) {
    return onlyCurrent("irregular", null);
  }
  const current = periodItem(day, frequency);
  if (frequency === "MA") return onlyCurrent("annual", current);
  if (!prior) return onlyCurrent("noPrior", current);
  const paidUpTo = priorPeriodEnd(prior);
  if (paidUpTo === null) return onlyCurrent("priorUnknown", current);

  const walked = gapBefore(current, paidUpTo);
  const gap = countsLastYear(prior, frequency) ? walked : { ...walked, priorYearMissed: 0 };
  if (gap.tooMany) return onlyCurrent("tooMany", current, gap);
  if (gap.missed.length === 0) {
    return onlyCurrent(gap.priorYearMissed > 0 ? "priorYearOnly" : "noGap", current, gap);
  }
  // An extra week is taxed on its own table, which would lose the free pay of the missed weeks (CWG2 §1.13).
  if (isExtraPeriod(day, frequency)) return onlyCurrent("extraWeek", current, gap);
  if (noMulti) return onlyCurrent(noMulti, current, gap);
  return {
    ...onlyCurrent("ok", current, gap),
    allowMulti: true,
    maxPeriodsCovered: gap.missed.length + 1,
  };
}

/** One period is always allowed; otherwise all missed periods are paid with this one, never some of them. */
export function isAllowedPeriodsCovered(
  coverage: PeriodCoverage | null | undefined,
  periodsCovered: number | null | undefined,
): boolean {
  const count = periodsCovered || 1;
  if (count === 1) return true;
  return Boolean(coverage?.allowMulti) && count === coverage?.maxPeriodsCovered;
}

export function coveredNumbers(
  coverage: PeriodCoverage | null | undefined,
  periodsCovered: number | null | undefined,
): number[] {
  if (!coverage?.current) return [];
  const earlier = (periodsCovered || 1) === 1 ? [] : coverage.missed;
  return [...earlier, coverage.current].map((period) => period.number);
}
