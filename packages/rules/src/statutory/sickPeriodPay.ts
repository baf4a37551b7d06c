/** Sick pay of one pay period, and the effect of the sickness on contractual pay. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type {
  SettledSickDay,
  SickPaySegment,
  SickPayWarning,
} from "@quorvex/contracts/statutoryPay";
import { countWeekdays, sundayOf, weekdayOf } from "../calendar/weeks.ts";
import { asNumber, shareOfWeek } from "./fraction.ts";
import { type LateDay, salaryOfDays, settleLateDays } from "./lateSickDays.ts";
import { type PaidTime, payrollOf } from "./paidPeriods.ts";
import {
  hasOwnPattern,
  isPaidByCompany,
  type PaymentSickness,
  type PeriodSickness,
} from "./paymentSickness.ts";
import { settledDays } from "./settledSickDays.ts";
import { normalisePattern } from "./sickAbsences.ts";
import { type SickDay, sspSchedule, WEEK_UNITS } from "./sickSchedule.ts";
import { weekLimit, withinWeeklyRate, withShareOfThatTime } from "./sickWeeklyRate.ts";

export interface PeriodSickPay {
  totalPence: number;
  segments: SickPaySegment[];
  /** The sick days that the payment deals with. */
  days: SickDay[];
  warnings: SickPayWarning[];
}

type Absences = Pick<PeriodSickness, "absences">;

/** Without a salary for the day, its sick pay can't be a part of the salary. */
function payModeOf(day: SickDay & Pick<LateDay, "withoutPay">, sickness: Absences) {
  return !day.withoutPay && isPaidByCompany(day, sickness) ? "company" : "deduct";
}

/** The paid days by week, rate and pay mode, in date order. */
function groupPaidDays(days: readonly SickDay[], sickness: Absences): SickDay[][] {
  const groups = new Map<string, SickDay[]>();
  for (const day of days.filter(({ payable }) => payable)) {
    const { num, den } = day.rate;
    const key = `${sundayOf(day.ymd)} ${num}/${den} ${payModeOf(day, sickness)}`;
    groups.set(key, [...(groups.get(key) ?? []), day]);
  }
  return [...groups.values()];
}

/** No more than the weekly rate, also if the working days changed in that week. */
function payOfUnits({ rate }: SickDay, units: number): number {
  return shareOfWeek(rate, Math.min(units, WEEK_UNITS), WEEK_UNITS);
}

/** Days in the same week at the same rate are summed and then rounded once. */
function segmentOf(days: readonly SickDay[], sickness: Absences): SickPaySegment[] {
  const [first] = days;
  if (!first) return [];
  const units = days.reduce((sum, day) => sum + day.units, 0);
  return [
    {
      weekStart: sundayOf(first.ymd),
      ai: first.ai,
      ais: [...new Set(days.map(({ ai }) => ai))],
      payMode: payModeOf(first, sickness),
      regime: first.regime,
      days: days.map(({ ymd }) => ymd),
      qdsInWeek: first.qdsInWeek,
      weeklyRate: Math.round(asNumber(first.rate)) / 100,
      rateBasis: first.rate.basis,
      amountPence: payOfUnits(first, units),
    },
  ];
}

function sumPence(segments: readonly SickPaySegment[]): number {
  return segments.reduce((sum, { amountPence }) => sum + amountPence, 0);
}

function segmentsOf(days: readonly SickDay[], sickness: Absences): SickPaySegment[] {
  return groupPaidDays(days, sickness).flatMap((group) => segmentOf(group, sickness));
}

/** `paidTimes` are the earlier payrolls, by whose working days late sick days are paid. */
export function sspForPeriod(
  sickness: PeriodSickness & { paidTimes?: readonly PaidTime[] },
): PeriodSickPay {
  const { absences, pattern, period, paidTimes = [] } = sickness;
  const { start, end } = period ?? {};
  if (!start || !end) {
    return { totalPence: 0, segments: [], days: [], warnings: ["SSP_NO_PERIOD"] };
  }
  const schedule = sspSchedule({ absences, pattern, upTo: end });
  const days = schedule.days
    .filter(({ ymd }) => ymd >= start && ymd <= end)
    .map((day) => (hasOwnPattern(day, sickness) ? day : withShareOfThatTime(day, paidTimes)));
  const segments = segmentsOf(days, sickness);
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
  /** What the payment does with each sick day. */
  sickDays: SettledSickDay[];
}

/** The sick days of the payment's own period that no other payment has settled. */
function openDaysOf(days: readonly SickDay[], sickness: PaymentSickness): SickDay[] {
  const { period, recentPayrolls = [] } = sickness;
  const { settled } = settledDays(recentPayrolls);
  const open = days.flatMap((day) => {
    const { ymd } = day;
    if (ymd < period.start || ymd > period.end) return [];
    if (!settled.has(ymd)) return day;
    // A later period's payment paid the sick pay when the day had no salary. This payment includes that salary.
    return payrollOf(ymd, recentPayrolls) ? [] : { ...day, payable: false };
  });
  const hasOwnPatterns = days.some((day) => hasOwnPattern(day, sickness));
  return hasOwnPatterns ? open : withinWeeklyRate(open, recentPayrolls);
}

function settleOwnDays(
  days: readonly SickDay[],
  isTaken: (day: SickDay) => boolean,
  takenUpTo: (days: number) => number,
): LateDay[] {
  let taken = 0;
  return days.map((day) => {
    const unpaid = day.reason === "NO_AWE" ? "open" : "refused";
    const outcome = day.payable ? "paid" : unpaid;
    if (!isTaken(day)) return { ...day, outcome };
    taken += 1;
    return { ...day, outcome, takenPence: takenUpTo(taken) - takenUpTo(taken - 1) };
  });
}

/** Splits the amounts of the segments between their days. */
function sspByDay(days: readonly SickDay[], sickness: Absences): Map<Day, number> {
  const groups = groupPaidDays(days, sickness);
  return new Map(
    groups.flatMap((group) => {
      let units = 0;
      return group.map((day) => {
        const before = payOfUnits(day, units);
        units += day.units;
        return [day.ymd, payOfUnits(day, units) - before] as const;
      });
    }),
  );
}

function outcomesOf(days: readonly LateDay[], sickness: Absences) {
  const isPaid = ({ outcome }: LateDay) => outcome === "paid";
  const [paid, others] = [days.filter(isPaid), days.filter((day) => !isPaid(day))];
  const hasOwnPatterns = days.some((day) => hasOwnPattern(day, sickness));
  const limited = weekLimit();
  for (const day of paid) limited(day);
  const sspPence = new Map([
    ...sspByDay(paid, sickness),
    ...sspByDay(hasOwnPatterns ? others : others.map(limited), sickness),
  ]);
  return days.map(({ ymd: day, outcome, takenPence }): SettledSickDay => {
    const ssp = sspPence.get(day);
    return {
      day,
      outcome,
      ...(ssp !== undefined && { sspPence: ssp }),
      ...(takenPence !== undefined && { takenPence }),
    };
  });
}

/**
 * The employer either deducts the sick days from the salary and adds sick pay, or keeps paying the salary. In
 * the second case sick pay counts as part of the salary, and only a shortfall is topped up.
 */
export function payWithSickness(sickness: PaymentSickness): SicknessOnPay {
  const { absences, period, pattern, contractualPence, deductAllowed = true } = sickness;
  const { leaveDays = 0, salaryPartPence, recentPayrolls = [] } = sickness;
  const weekdays = normalisePattern(pattern);
  const periodQds = countWeekdays(period, weekdays);
  const payPence = Math.max(0, Math.round(contractualPence));
  const isWorkingDay = ({ ymd }: SickDay) => weekdays.includes(weekdayOf(ymd));
  const { periodPence, leftPence } = sickness.ownSalary ?? {
    periodPence: payPence,
    leftPence: payPence,
  };
  const takenUpTo = (days: number) =>
    Math.min(leftPence, salaryOfDays(periodPence, days, periodQds));

  const schedule = sspSchedule({ absences, pattern, upTo: period.end });
  const ownDays = openDaysOf(schedule.days, sickness);
  const { taken } = settledDays(recentPayrolls);
  const unworked = ownDays.filter((day) => isWorkingDay(day) && !taken.has(day.ymd));
  const own = settleOwnDays(
    ownDays,
    (day) => deductAllowed && unworked.includes(day) && !isPaidByCompany(day, sickness),
    takenUpTo,
  );
  const salaryLeftPence =
    salaryPartPence === undefined
      ? leftPence - takenUpTo(unworked.length + leaveDays)
      : salaryPartPence - takenUpTo(unworked.length);
  const late = settleLateDays(schedule.days, sickness, deductAllowed ? salaryLeftPence : null);

  const all = [...late, ...own];
  const days = all.filter(({ outcome, ymd }) => outcome === "paid" || ymd >= period.start);
  const segments = segmentsOf(days, sickness);
  const totalPence = sumPence(segments);
  const deducted = days.filter(({ takenPence }) => takenPence !== undefined);
  const deductionPence = deducted.reduce((sum, { takenPence = 0 }) => sum + takenPence, 0);
  const salaryLeft = payPence - deductionPence;
  const insideSalary = sumPence(segments.filter(({ payMode }) => payMode === "company"));
  return {
    totalPence,
    segments,
    days,
    warnings: schedule.warnings,
    sspPence: totalPence,
    deductionPence,
    sickQdsDeduct: deducted.length,
    periodQds,
    salaryShownPence: salaryLeft - Math.min(insideSalary, salaryLeft),
    grossPence: Math.max(salaryLeft, insideSalary) + totalPence - insideSalary,
    sickDays: outcomesOf(all, sickness),
  };
}
