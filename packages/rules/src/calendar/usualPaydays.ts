/** The next payday of an employer's usual ones, worked out from the last paydays, oldest first. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { isBankingDay, lastBankingDay } from "./bankHolidays.ts";
import { addDays, daysBetween, toYmd } from "./days.ts";
import { addYearsMonths, calendarMonths } from "./monthSteps.ts";
import { periodRange, WEEKS_IN_PERIOD } from "./payPeriods.ts";
import { weekdayOf } from "./weeks.ts";

/** The paydays that show an employer's habits. */
export const RECENT_PAYDAYS = 6;

/** The last paydays, oldest first. */
type Paid = readonly [Day, ...Day[]];

/** Gives the first usual payday on or after a day. */
type Schedule = (from: Day) => Day;

function everyWeeks(weeks: number, payday: Day): Schedule {
  const length = 7 * weeks;
  return (from) => addDays(payday, Math.ceil(daysBetween(payday, from) / length) * length);
}

/** `dayIn` gives a month's payday from its last day. */
function everyMonth(dayIn: (end: Day) => Day): Schedule {
  return (from) => {
    const { end } = calendarMonths(from);
    const payday = dayIn(end);
    return payday >= from ? payday : dayIn(calendarMonths(addDays(end, 1)).end);
  };
}

const monthsEnd = everyMonth((end) => end);

function onDate(date: number): Schedule {
  return everyMonth((end) => addDays(end, Math.min(0, date - Number(end.slice(8)))));
}

/** For example each month's last Friday, or its fourth one: the last until the 28th. */
function onLast(weekday: number, until = 31): Schedule {
  return everyMonth((end) => {
    const last = addDays(end, Math.min(0, until - Number(end.slice(8))));
    return addDays(last, -((weekdayOf(last) - weekday + 7) % 7));
  });
}

/** The payday itself, and the days for which it can have come early: the weekend or bank holidays that follow it. */
function paidFor(payday: Day): Day[] {
  const days = [payday];
  for (let day = addDays(payday, 1); !isBankingDay(day); day = addDays(day, 1)) days.push(day);
  return days;
}

/** True on the last banking day before a usual payday on which no bank pays. */
export function isEarlyFor(usual: Day, payday: Day): boolean {
  return payday < usual && payday === lastBankingDay(usual);
}

function keepsTo(schedule: Schedule, payday: Day): boolean {
  const usual = schedule(payday);
  return payday === usual || isEarlyFor(usual, payday);
}

/** So many paydays decide: one on an unusual day is outvoted by the other two. */
const VOTERS = 3;

/** Most paydays kept come first, then the month's end, then most paydays on the very day. There are fewer than ten. */
function rankOf(schedule: Schedule, paydays: readonly Day[]): number {
  const kept = paydays.filter((payday) => keepsTo(schedule, payday));
  const onTheDay = kept.filter((payday) => payday === schedule(payday));
  // The 30th is seldom meant as anything but the month's end.
  return 100 * kept.length + (schedule === monthsEnd ? 10 : 0) + onTheDay.length;
}

/** The schedule that most of the last paydays keep to. After two unusual ones, those before them decide. */
function mostKept(
  paydays: readonly Day[],
  schedulesOf: (voters: readonly Day[]) => readonly Schedule[],
  voters: readonly Day[] = paydays.slice(-VOTERS),
): Schedule | null {
  const schedules = schedulesOf(voters);
  const votes = schedules.map((one) => voters.filter((payday) => keepsTo(one, payday)).length);
  const most = Math.max(...votes);
  if (most < Math.max(2, voters.length / 2)) {
    return voters.length < paydays.length ? mostKept(paydays, schedulesOf, paydays) : null;
  }
  const likely = schedules.filter((_, index) => votes[index] === most);
  const ranks = likely.map((schedule) => rankOf(schedule, paydays));
  return likely[ranks.indexOf(Math.max(...ranks))] ?? null;
}

const PAID_BEFORE_CHRISTMAS = /-12-(?:1[5-9]|2[0-4])$/u;

/** December's salary, which many employers pay early. */
export function isPaidForChristmas(payday: Day): boolean {
  return PAID_BEFORE_CHRISTMAS.test(payday);
}

/** The 1st to the 5th end HMRC's month. A payday on the 1st may come early, on the 31st. */
function latestDate(paydays: readonly Day[]): number {
  const dates = paydays.map((payday) => Number(payday.slice(8)));
  const ofNextMonth = dates.filter((date) => date < 6);
  return Math.max(...(ofNextMonth.length > 0 ? ofNextMonth : dates));
}

function monthlySchedule(paydays: readonly Day[]): Schedule {
  const ordinary = paydays.filter((payday) => !isPaidForChristmas(payday));
  const schedulesOf = (voters: readonly Day[]) => {
    const dates = voters.flatMap(paidFor).map((day) => Number(day.slice(8)));
    return [
      monthsEnd,
      ...[...new Set(dates)].map(onDate),
      ...[...new Set(voters.map(weekdayOf))].map((weekday) => onLast(weekday)),
    ];
  };
  // Employers who keep to no date pay before it rather than after it.
  const usual = mostKept(ordinary, schedulesOf) ?? onDate(latestDate(paydays.slice(-VOTERS)));
  // The fourth Friday, for example, only if nothing else fits: a date can fall on it for two months.
  const [like] = ordinary;
  const sameWeek = like && onLast(weekdayOf(like), 7 * Math.ceil(Number(like.slice(8)) / 7));
  const isKept = (schedule: Schedule) => ordinary.every((payday) => keepsTo(schedule, payday));
  return sameWeek && isKept(sameWeek) && !isKept(usual) ? sameWeek : usual;
}

function weeklySchedule(paydays: Paid, weeks: number): Schedule {
  const schedulesOf = (voters: readonly Day[]) =>
    voters.flatMap(paidFor).map((day) => everyWeeks(weeks, day));
  return mostKept(paydays, schedulesOf) ?? everyWeeks(weeks, paydays.at(-2) ?? paydays[0]);
}

/** The last usual payday between two days, both excluded. */
function lastBetween(schedule: Schedule, after: Day, before: Day): Day | null {
  let last: Day | null = null;
  for (let day = schedule(addDays(after, 1)); day < before; day = schedule(addDays(day, 1)))
    last = day;
  return last;
}

/**
 * The last usual payday that has its pay run. A payday on an unusual day makes up for a missed one; only if none was missed, it
 * came early for the next.
 */
function lastPaidFor(schedule: Schedule, [first, ...later]: Paid): Day {
  let paid = schedule(first);
  for (const payday of later) {
    const missed = keepsTo(schedule, payday) ? null : lastBetween(schedule, paid, payday);
    paid = missed ?? schedule(payday);
  }
  return paid;
}

export interface NextPayday {
  payday: Day;
  /** The date for HMRC: later than the payday if that comes early, before a weekend or bank holiday. */
  usual: Day;
}

function workedOut(paydays: Paid, freq: PayFrequency): NextPayday {
  const weeks = WEEKS_IN_PERIOD[freq];
  const schedule = weeks === undefined ? monthlySchedule(paydays) : weeklySchedule(paydays, weeks);
  const usual = schedule(addDays(lastPaidFor(schedule, paydays), 1));
  const early = lastBankingDay(usual);
  // A payday on another day, such as a bonus by itself on a Saturday, doesn't tell.
  const reportsUsualDay = paydays.some((day) => !isBankingDay(day) && day === schedule(day));
  // The early day can be in a pay period that is paid already.
  const isEarly =
    !reportsUsualDay && periodRange(early, freq).start === periodRange(usual, freq).start;
  if (!isEarly) return { payday: usual, usual };
  // Whoever came early for the month's end before is paid on its last working day.
  const isLastWorkingDay =
    schedule === monthsEnd && paydays.some((payday) => isEarlyFor(schedule(payday), payday));
  return { payday: early, usual: isLastWorkingDay ? early : usual };
}

const lastWorkingDay = (month: Day) => lastBankingDay(calendarMonths(month).end);

/**
 * One monthly payday shows no habit yet: the next one is on the same date. An employer who paid on the month's last working day
 * will do so again if that date comes after it, or has passed without a run.
 */
function afterFirstMonth(payday: Day, asOf: Day | undefined): Day {
  const sameDate = addYearsMonths(payday, 0, 1);
  if (payday !== lastWorkingDay(payday)) return sameDate;
  const latest = lastWorkingDay(sameDate);
  const isPassed = asOf !== undefined && sameDate < asOf;
  return isPassed || sameDate > latest ? latest : sameDate;
}

const MAX_KNOWN = 2_000;
/** A cache: a company's employees are mostly paid on the same days. */
const known = new Map<string, NextPayday>();

/**
 * The first payday without a pay run, from the last ones, oldest first. Null for pay that has no regular payday, and if nobody
 * was paid yet. `asOf` is the day on which this is asked: a payday that has passed without a run can tell something.
 */
export function nextPaydayOf(
  paydays: readonly Day[],
  freq: PayFrequency,
  asOf?: Day,
): NextPayday | null {
  // Old payrolls may have a payday in another form, and no schedule ever reaches one that can't be read.
  const days = paydays.flatMap((payday) => toYmd(payday) ?? []);
  const [first, ...later] = days.slice(-RECENT_PAYDAYS);
  if (!first || (freq !== "M1" && WEEKS_IN_PERIOD[freq] === undefined)) return null;
  if (freq === "M1" && later.length === 0) {
    const payday = afterFirstMonth(first, asOf);
    return { payday, usual: payday };
  }
  const key = [freq, first, ...later].join(" ");
  const found = known.get(key);
  if (found) return found;
  const next = workedOut([first, ...later], freq);
  if (known.size >= MAX_KNOWN) known.clear();
  known.set(key, next);
  return next;
}
