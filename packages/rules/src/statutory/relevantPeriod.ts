/** The period before a date whose earnings are averaged, and how many months and days it counts for. */
import type { EarningsMethod } from "@quorvex/contracts/employee";
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween, nextDay, toYmd } from "../calendar/days.ts";
import { MONTHS_IN_PERIOD, normaliseFreq, WEEKS_IN_PERIOD } from "../calendar/payPeriods.ts";
import type { PaymentInHistory } from "./paymentHistory.ts";

/** The period begins after the last normal payday that is at least 8 weeks before its end. */
const RELEVANT_DAYS = 56;
/** The least that those 8 weeks count as in monthly pay. */
const RELEVANT_MONTHS = 2;

/** Time that was paid by the month, and time that was paid by the week or day. */
export interface PaidTime {
  months: number;
  days: number;
}

export interface RelevantPeriod extends DayRange {
  time: PaidTime;
  method: EarningsMethod;
}

interface Payday {
  day: Day;
  freq: PayFrequency;
  periods: number;
}

/** The normal paydays, oldest first. Two payrolls of one day are one payday. */
function normalPaydays(payments: readonly PaymentInHistory[], otherwise: PayFrequency): Payday[] {
  const byDay = new Map<Day, Payday>();
  for (const { payday: day, extra, freq, periodsCovered: periods = 1 } of payments) {
    if (!extra) byDay.set(day, { day, freq: normaliseFreq(freq) ?? otherwise, periods });
  }
  return [...byDay.values()].toSorted((a, b) => (a.day < b.day ? -1 : 1));
}

/**
 * The time from `payday` to the last payday, which is at least 8 weeks later. A monthly payday counts as the
 * whole months it paid for, even if it was brought forward, as at Christmas. If the pay frequency changed, each
 * part is counted by its own frequency (SPM170700). A month without a payslip has no payday here.
 */
function timeSince(payday: Day, paydays: readonly Payday[]): PaidTime {
  const time: PaidTime = { months: 0, days: 0 };
  let previous = payday;
  for (const { day, freq, periods } of paydays) {
    const months = MONTHS_IN_PERIOD[freq];
    if (months === undefined) time.days += daysBetween(previous, day);
    else time.months += months * periods;
    previous = day;
  }
  return time.days > 0 ? time : { months: Math.max(RELEVANT_MONTHS, time.months), days: 0 };
}

/** The total length of the periods that the paydays paid for, regardless of the days between the paydays. */
function timePaidOn(paydays: readonly Payday[]): PaidTime {
  const time: PaidTime = { months: 0, days: 0 };
  for (const { freq, periods } of paydays) {
    const months = MONTHS_IN_PERIOD[freq];
    if (months === undefined) time.days += 7 * (WEEKS_IN_PERIOD[freq] ?? 1) * periods;
    else time.months += months * periods;
  }
  return time;
}

function methodOf({ months, days }: PaidTime): EarningsMethod {
  if (months > 0 && days > 0) return "changed-pattern";
  return months > 0 ? "monthly" : "weekly";
}

/** The payments here go back less than 8 weeks: somebody has just started, or was paid elsewhere before. */
function shortPeriod(range: DayRange, paydays: readonly Payday[], startedOn: Day | null) {
  const time = timePaidOn(paydays);
  if (startedOn === null || startedOn > range.end) {
    const method = time.days > 0 ? "new-starter-weeks" : "new-starter-months";
    return { ...range, time, method } as const;
  }
  if (startedOn <= addDays(range.end, -RELEVANT_DAYS)) {
    return { ...range, time, method: "history-short" } as const;
  }
  const days = daysBetween(startedOn, range.end) + 1;
  return {
    start: startedOn,
    end: range.end,
    time: { months: 0, days },
    method: "new-starter-days",
  } as const;
}

/** The relevant period of payments before one date; null without a normal payday among them. */
export function relevantPeriod(
  payments: readonly PaymentInHistory[],
  frequency: unknown,
  employmentStart: unknown,
): RelevantPeriod | null {
  const paydays = normalPaydays(payments, normaliseFreq(frequency) ?? "M1");
  const [first, last] = [paydays.at(0)?.day, paydays.at(-1)?.day];
  if (first === undefined || last === undefined) return null;
  const latestStart = addDays(last, -RELEVANT_DAYS);
  const before = paydays.findLast(({ day }) => day <= latestStart)?.day;
  if (before === undefined) {
    return shortPeriod({ start: first, end: last }, paydays, toYmd(employmentStart));
  }
  const time = timeSince(
    before,
    paydays.filter(({ day }) => day > before),
  );
  return { start: nextDay(before), end: last, time, method: methodOf(time) };
}
