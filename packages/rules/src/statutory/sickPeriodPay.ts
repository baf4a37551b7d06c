/** Sick pay of one pay period, and the effect of the sickness on contractual pay. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { SickPaySegment, SickPayWarning } from "@quorvex/contracts/statutoryPay";
import { daysBetween } from "../calendar/days.ts";
import {
  daysWithoutPay,
  type SickPayHistory,
  sickDaysPaid,
  unpaidEarlierDays,
} from "./earlierSickDays.ts";
import { asNumber, shareOfWeek } from "./fraction.ts";
import { normalisePattern, type SickAbsence } from "./sickAbsences.ts";
import { type SickDay, sspSchedule, WEEK_UNITS } from "./sickSchedule.ts";
import { sundayOf, weekdayOf } from "../calendar/weeks.ts";

export interface PeriodSickness {
  /** All absences, not only this period's: earlier ones affect linking, waiting days and limits. */
  absences: readonly SickAbsence[];
  pattern: readonly number[] | null | undefined;
  period: Partial<DayRange> | null | undefined;
  /** The employee's earlier payrolls. With them, days of earlier periods that none has paid are paid too. */
  recentPayrolls?: SickPayHistory;
  /**
   * The days of salary in the payment, if the salary was paid for the earlier days too. SSP for an earlier day
   * replaces one of them, so days beyond this number wait for the next payment.
   */
  salaryDays?: number;
}

interface PeriodSickDay extends SickDay {
  /** True for an earlier day whose salary was never paid. */
  withoutPay?: boolean;
}

export interface PeriodSickPay {
  totalPence: number;
  segments: SickPaySegment[];
  /** Every sick day of the period, and the earlier days that are paid with them. */
  days: PeriodSickDay[];
  warnings: SickPayWarning[];
}

function payModeOf(day: SickDay, absences: readonly SickAbsence[]) {
  return absences[day.ai]?.payMode === "company" ? "company" : "deduct";
}

/** The paid days by week, rate and pay mode, in date order. */
function groupPaidDays(days: readonly SickDay[], absences: readonly SickAbsence[]): SickDay[][] {
  const groups = new Map<string, SickDay[]>();
  for (const day of days.filter(({ payable }) => payable)) {
    const { num, den } = day.rate;
    const key = `${sundayOf(day.ymd)} ${num}/${den} ${payModeOf(day, absences)}`;
    groups.set(key, [...(groups.get(key) ?? []), day]);
  }
  return [...groups.values()];
}

/** Days in the same week at the same rate are summed and then rounded once. */
function segmentOf(days: readonly SickDay[], absences: readonly SickAbsence[]): SickPaySegment[] {
  const [first] = days;
  if (!first) return [];
  const units = days.reduce((sum, day) => sum + day.units, 0);
  return [
    {
      weekStart: sundayOf(first.ymd),
      ai: first.ai,
      ais: [...new Set(days.map(({ ai }) => ai))],
      payMode: payModeOf(first, absences),
      regime: first.regime,
      days: days.map(({ ymd }) => ymd),
      qdsInWeek: first.qdsInWeek,
      weeklyRate: Math.round(asNumber(first.rate)) / 100,
      rateBasis: first.rate.basis,
      amountPence: shareOfWeek(first.rate, units, WEEK_UNITS),
    },
  ];
}

function sumPence(segments: readonly SickPaySegment[]): number {
  return segments.reduce((sum, { amountPence }) => sum + amountPence, 0);
}

/** The sick days on which the employee would have worked. */
function workingDaysOf<Sick extends SickDay>(
  days: readonly Sick[],
  pattern: PeriodSickness["pattern"],
): Sick[] {
  const weekdays = normalisePattern(pattern);
  return days.filter(({ ymd }) => weekdays.includes(weekdayOf(ymd)));
}

/**
 * The unpaid days before the period that this payment pays. A day that still has its salary needs one of the
 * `salaryLeft` days of salary to replace.
 */
function earlierDays(
  days: readonly SickDay[],
  start: Day,
  { absences, pattern, recentPayrolls = [] }: PeriodSickness,
  salaryLeft: number,
): PeriodSickDay[] {
  const unpaid = unpaidEarlierDays(days, start, recentPayrolls);
  if (unpaid.length === 0) return [];
  const offSalary = workingDaysOf(days, pattern).filter(
    (day) => payModeOf(day, absences) === "deduct",
  );
  const withoutPay = daysWithoutPay(offSalary, recentPayrolls);
  const replaceable = unpaid.filter(({ ymd }) => !withoutPay.has(ymd)).slice(0, salaryLeft);
  return unpaid
    .filter((day) => withoutPay.has(day.ymd) || replaceable.includes(day))
    .map((day) => ({ ...day, withoutPay: withoutPay.has(day.ymd) }));
}

export function sspForPeriod(sickness: PeriodSickness): PeriodSickPay {
  const { absences, pattern, period, recentPayrolls = [], salaryDays = Infinity } = sickness;
  const { start, end } = period ?? {};
  if (!start || !end) {
    return { totalPence: 0, segments: [], days: [], warnings: ["SSP_NO_PERIOD"] };
  }
  const schedule = sspSchedule({ absences, pattern, upTo: end });
  const paid = sickDaysPaid(recentPayrolls);
  const own = schedule.days.filter(({ ymd }) => ymd >= start && ymd <= end && !paid.has(ymd));
  const salaryLeft = Math.max(0, salaryDays - workingDaysOf(own, pattern).length);
  const days = [...earlierDays(schedule.days, start, sickness, salaryLeft), ...own];
  const segments = groupPaidDays(days, absences).flatMap((group) => segmentOf(group, absences));
  return { totalPence: sumPence(segments), segments, days, warnings: schedule.warnings };
}

export interface SicknessOnPay extends PeriodSickPay {
  sspPence: number;
  deductionPence: number;
  /** The sick qualifying days deducted, out of `periodQds` qualifying days in the period. */
  sickQdsDeduct: number;
  periodQds: number;
  salaryShownPence: number;
  grossPence: number;
}

/** How many days of the period are the employee's own qualifying days. */
function qualifyingDays({ start, end }: DayRange, pattern: readonly number[]): number {
  const first = weekdayOf(start);
  const weekdays = Array.from({ length: daysBetween(start, end) + 1 }, (_, i) => (first + i) % 7);
  return weekdays.filter((weekday) => pattern.includes(weekday)).length;
}

/** The sick days' share of the pay, to the nearest penny. */
function salaryOfDays(payPence: number, sickDays: number, allDays: number): number {
  return allDays === 0 ? 0 : Math.round((payPence * Math.min(sickDays, allDays)) / allDays);
}

/**
 * The employer either deducts the sick days from the salary and adds sick pay, or keeps paying the salary. In
 * the second case sick pay counts as part of the salary, and only a shortfall is topped up.
 */
export function payWithSickness({
  contractualPence,
  deductAllowed = true,
  leaveDays = 0,
  ...sickness
}: PeriodSickness & {
  period: DayRange;
  contractualPence: number;
  deductAllowed?: boolean;
  /** Working days without salary, because statutory leave pay replaces it. */
  leaveDays?: number;
}): SicknessOnPay {
  const { absences, period } = sickness;
  const periodQds = qualifyingDays(period, normalisePattern(sickness.pattern));
  const salaryDays = contractualPence > 0 ? periodQds - leaveDays : 0;
  const sickPay = sspForPeriod({ ...sickness, ...(deductAllowed && { salaryDays }) });
  const deductedDays = workingDaysOf(sickPay.days, sickness.pattern).filter(
    (day) => payModeOf(day, absences) === "deduct" && !day.withoutPay,
  );
  const sickQdsDeduct = deductAllowed ? deductedDays.length : 0;

  const payPence = Math.max(0, Math.round(contractualPence));
  const deductionPence = salaryOfDays(payPence, sickQdsDeduct, periodQds);
  const salaryLeft = payPence - deductionPence;
  const insideSalary = sumPence(sickPay.segments.filter(({ payMode }) => payMode === "company"));
  const addedPence = sickPay.totalPence - insideSalary;
  return {
    ...sickPay,
    sspPence: sickPay.totalPence,
    deductionPence,
    sickQdsDeduct,
    periodQds,
    salaryShownPence: salaryLeft - Math.min(insideSalary, salaryLeft),
    grossPence: Math.max(salaryLeft, insideSalary) + addedPence,
  };
}
