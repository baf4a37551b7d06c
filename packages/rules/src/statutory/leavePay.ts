/** The amount of one statutory leave due in one payment. Pay weeks count from the leave's first day. */
import type { StatutoryLeaveRecord, StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { StatutoryPaidSpan, StatutoryRates } from "@quorvex/contracts/statutoryPay";
import { addDays, daysBetween, nextDay, toYmd } from "../calendar/days.ts";
import {
  asNumber,
  type Fraction,
  fractionOf,
  isLess,
  percentOf,
  shareOfWeek,
  wholePence,
} from "./fraction.ts";
import {
  lastPaidDay,
  leaveRange,
  type PaidElsewhere,
  type PaidLeave,
  paidUpTo,
} from "./leaveDays.ts";
import { STAT_TYPES } from "./leaveTypes.ts";
import { rateYearLabel, statutoryHistoryFrom } from "./statutoryRates.ts";

/** Why a leave pays nothing in a payment. */
export type NotPaidReason =
  | "OFF"
  | "NO_LEAVE"
  | "NOT_YET"
  /** Every day up to the end of the period was paid. */
  | "DONE"
  /** The average earnings are below the lower earnings limit. */
  | "BELOW_LEL"
  | "AWE_PENDING"
  | "NO_RATE"
  | "OFF_PAYROLL"
  | "SUPPLEMENTARY";

/** A pay week, or the part of it that is paid now. */
export interface PaidWeek {
  /** The first day of the whole pay week. */
  start: Day;
  /** 0 for the first of the leave. */
  index: number;
  days: number;
  pence: number;
  /** The rate of the whole week, not rounded. */
  weeklyPence: number;
}

interface DueFigures {
  pence: number;
  pounds: number;
  /** Calendar days paid now. */
  days: number;
  weeks: PaidWeek[];
}

export interface LeavePaid extends DueFigures {
  from: Day;
  to: Day;
  leaveStart: Day;
  reason: null;
}

/** While the earnings are pending, `from`, `to` and `days` describe the days that can't be paid yet. */
export interface LeaveNotPaid extends DueFigures {
  from: Day | null;
  to: Day | null;
  leaveStart: Day | null;
  reason: NotPaidReason;
}

export type StatutoryDue = LeavePaid | LeaveNotPaid;

export interface LeaveInPayment {
  type: StatutoryLeaveType;
  record: StatutoryLeaveRecord | null | undefined;
  payDay: unknown;
  freq: unknown;
  recentPayrolls?: readonly PaidLeave[];
  employee?: PaidElsewhere;
  rates: StatutoryRates;
  /** The first day of the history in `recentPayrolls`. */
  historyFrom?: Day | null;
}

export function notPaid(reason: NotPaidReason, leaveStart: Day | null = null): LeaveNotPaid {
  return { pence: 0, pounds: 0, from: null, to: null, days: 0, leaveStart, weeks: [], reason };
}

/** 90 % of the average earnings, after the first weeks no more than the standard rate; null without a rate. */
export function weeklyRate(week: {
  type: StatutoryLeaveType;
  weekIndex: number;
  weekStart: Day;
  awe: Fraction;
  rates: StatutoryRates;
}): Fraction | null {
  const byEarnings = percentOf(week.awe, 90);
  if (week.weekIndex < STAT_TYPES[week.type].earningsWeeks) return byEarnings;
  const standardPence = week.rates[rateYearLabel(week.weekStart)]?.standardWeeklyPence;
  if (!standardPence) return null;
  const standard = wholePence(standardPence);
  return isLess(standard, byEarnings) ? standard : byEarnings;
}

type WeekPart = Pick<PaidWeek, "start" | "index" | "days">;

/** Splits the range `from` to `to` at the boundaries of the leave's pay weeks. */
function weekParts(leaveStart: Day, from: Day, to: Day): WeekPart[] {
  const parts: WeekPart[] = [];
  for (let day = from; day <= to;) {
    const index = Math.floor(daysBetween(leaveStart, day) / 7);
    const start = addDays(leaveStart, index * 7);
    const weekEnd = addDays(start, 6);
    const end = weekEnd < to ? weekEnd : to;
    parts.push({ start, index, days: daysBetween(day, end) + 1 });
    day = nextDay(end);
  }
  return parts;
}

/** Each part is rounded separately, so a whole week pays its weekly rate rounded up to a penny. */
function payParts(
  parts: readonly WeekPart[],
  rateOf: (part: WeekPart) => Fraction | null,
): PaidWeek[] | null {
  const weeks: PaidWeek[] = [];
  for (const part of parts) {
    const rate = rateOf(part);
    if (rate === null) return null;
    weeks.push({ ...part, pence: shareOfWeek(rate, part.days, 7), weeklyPence: asNumber(rate) });
  }
  return weeks;
}

/** The pay for some days of a leave. Null without earnings or a rate. */
function weeksFrom(
  { type, record, rates }: Pick<LeaveInPayment, "type" | "record" | "rates">,
  leaveStart: Day,
  { start, end }: DayRange,
): PaidWeek[] | null {
  const awe = fractionOf(record?.awe);
  if (awe === null) return null;
  return payParts(weekParts(leaveStart, start, end), ({ index, start: weekStart }) =>
    weeklyRate({ type, weekIndex: index, weekStart, awe, rates }),
  );
}

function penceIn(weeks: readonly PaidWeek[]): number {
  return weeks.reduce((sum, { pence }) => sum + pence, 0);
}

/** The part of what a payroll paid for a leave that was for its days up to the end of `kept`, in pence. */
export function shareOfPaid(
  leave: Pick<LeaveInPayment, "type" | "record" | "rates">,
  { leaveStart, from, to, pence }: StatutoryPaidSpan,
  kept: DayRange | null,
): number {
  if (kept === null) return 0;
  const all = weeksFrom(leave, leaveStart, { start: from, end: to });
  const part = weeksFrom(leave, leaveStart, kept);
  const byDays = (daysBetween(kept.start, kept.end) + 1) / (daysBetween(from, to) + 1);
  if (!all || !part || penceIn(all) === 0) return Math.round(pence * byDays);
  // The earnings can have been corrected since.
  return Math.round((pence * penceIn(part)) / penceIn(all));
}

/** Every day of a leave that no payment has paid yet, up to the end of the payment's tax period. */
export function statutoryDue(leave: LeaveInPayment): StatutoryDue {
  const { type, record, recentPayrolls = [] } = leave;
  if (record?.status !== true) return notPaid("OFF");
  const range = leaveRange(type, record);
  const payDay = toYmd(leave.payDay);
  if (range === null || payDay === null) return notPaid("NO_LEAVE");

  const historyFrom = leave.historyFrom ?? statutoryHistoryFrom(payDay);
  if (range.end < historyFrom) return notPaid("DONE", range.start);
  const lastPaid = lastPaidDay(type, record, range.start, recentPayrolls, leave.employee);
  const firstUnpaid = lastPaid === null ? range.start : nextDay(lastPaid);
  const from = firstUnpaid < historyFrom ? historyFrom : firstUnpaid;
  const periodEnd = paidUpTo(payDay, leave.freq);
  const to = periodEnd < range.end ? periodEnd : range.end;
  if (from > to) {
    const isAhead = lastPaid === null && range.start > periodEnd;
    return notPaid(isAhead ? "NOT_YET" : "DONE", range.start);
  }

  if (record.awe?.eligible === false) return notPaid("BELOW_LEL", range.start);
  const days = daysBetween(from, to) + 1;
  if (fractionOf(record.awe) === null) {
    return { ...notPaid("AWE_PENDING", range.start), from, to, days };
  }
  const weeks = weeksFrom(leave, range.start, { start: from, end: to });
  if (weeks === null) return notPaid("NO_RATE", range.start);
  const pence = penceIn(weeks);
  return {
    pence,
    pounds: pence / 100,
    from,
    to,
    days,
    leaveStart: range.start,
    weeks,
    reason: null,
  };
}
