/** What to check in a payment because of sickness or leave that lies before its pay period. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { SettledSickDay, SickDayOutcome } from "@quorvex/contracts/statutoryPay";
import { addDays } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { overlaps } from "@quorvex/rules/calendar/payPeriods";
import { weekdayOf } from "@quorvex/rules/calendar/weeks";
import { patternOf } from "@quorvex/rules/holiday/workingDays";
import { penceOf, toPenny } from "@quorvex/rules/money/pounds";
import { unpaidSickPay } from "@quorvex/rules/pay/payment/absencePay";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import {
  coveredBy,
  hadHours,
  hadUsualHours,
  payrollOf,
} from "@quorvex/rules/statutory/earlierSickDays";
import { absencesFromRecord, isSickIn } from "@quorvex/rules/statutory/sickAbsences";
import {
  LEAVE_TYPES,
  type LeaveRecordField,
  STAT_TYPES,
} from "@quorvex/rules/statutory/leaveTypes";
import { formatMoney, formatPence } from "../../../shared/formats/money.ts";
import { paidBefore, paidForDays, sspPenceOf } from "../payment/earlierPay.ts";
import { employedDays, isOnLeave, replacingLeaves } from "../payment/employedDays.ts";
import { daysText, shortRange, sickDaysText } from "../payment/shortRange.ts";
import { leaveCardsOf } from "../payment/leaveCards.ts";
import { type Facts, ordinaryPayrolls } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { hoursNoticeOf } from "./hoursNotice.ts";
import { owedBeforePeriod } from "./startedBefore.ts";
import { type AdvisedText, EVERYWHERE, type Warnings } from "./warning.ts";

function sumOf(amounts: readonly (number | undefined)[]): number {
  return amounts.reduce<number>((sum, pence = 0) => sum + pence, 0);
}

/** What this payment does with the sick days before its own period. */
function earlierSickDays({ payment }: WorkedRow) {
  const { sickDays = [], period } = payment?.payroll.payment ?? {};
  const earlier = sickDays.filter(({ day }) => day < (period?.start ?? ""));
  return (wanted: SickDayOutcome) => earlier.filter(({ outcome }) => outcome === wanted);
}

function earlierDaysWarning(worked: WorkedRow, t: T): string | null {
  const { row, facts, payment } = worked;
  const sick = payment?.payroll.payment.sickPay;
  const earlier = earlierSickDays(worked)("paid");
  if (!facts || !sick || earlier.length === 0) return null;
  const isInSalary = sick.segments
    .filter((segment) => earlier.some(({ day }) => segment.days.includes(day)))
    .every(({ payMode }) => payMode === "company");
  if (isInSalary && row.salaryType === "fixed") {
    const days = sickDaysText(earlier, worked.basis.paymentDate);
    return t("sspCards.earlierInSalary", { days });
  }
  const deduction = sumOf(earlier.map(({ takenPence }) => takenPence));
  const notice = hoursNoticeOf(worked);
  const target = notice?.target ?? (row.hoursBeforeReduce ? row.workingHours : null);
  const kindOf = ({ day, takenPence }: SettledSickDay) => {
    if (takenPence !== undefined || !hadHours(day, facts.recentPayrolls)) return "withoutHours";
    const isReduced = target !== null && hadUsualHours(day, facts.recentPayrolls);
    return isReduced ? "reducedHours" : "hours";
  };
  // Somebody who was paid by the hour before can have days of several kinds.
  const daysOf = (kind: ReturnType<typeof kindOf>) =>
    sickDaysText(
      earlier.filter((one) => kindOf(one) === kind),
      worked.basis.paymentDate,
    );
  const [others, reduced, hours] = [
    daysOf("withoutHours"),
    daysOf("reducedHours"),
    daysOf("hours"),
  ];
  const key = deduction > 0 ? "earlierDays" : "earlierOnTop";
  const texts = [
    others && t(`sspCards.${key}`, { days: others, deduction: formatPence(deduction) }),
    reduced && t("sspCards.earlierHoursReduced", { days: reduced, target: target ?? 0 }),
    hours && t("sspCards.earlierHours", { days: hours }),
    t("sspCards.paidByHand"),
  ];
  return texts.filter((text) => text !== "").join(" ");
}

/** A salary that was typed for a part of its period is the pay of fewer days. */
function salaryPenceOf({ day, salaryPence = 0 }: SettledSickDay, facts: Facts): number {
  const payer = payrollOf(day, facts.recentPayrolls);
  const range = payer && coveredBy(payer);
  const typed = payer?.typedPay?.salary;
  if (!range || typed === undefined || typed >= usualPay(facts, payer.periodsCovered).salary)
    return salaryPence;
  const { all, salaried } = salariedDays(facts, range);
  return salaried.length > 0 ? (salaryPence * all.length) / salaried.length : salaryPence;
}

function byHandText(
  named: readonly SettledSickDay[],
  facts: Facts,
  paymentDate: Day,
  t: T,
): string {
  const salary = Math.round(sumOf(named.map((one) => salaryPenceOf(one, facts))));
  const ssp = sspPenceOf(named);
  const params = {
    days: sickDaysText(named, paymentDate),
    ssp: formatPence(ssp),
    salary: formatPence(salary),
  };
  const key = salary === 0 ? "byHandWithoutSalary" : ssp > 0 ? "byHand" : "byHandWithoutSsp";
  return t(`sspCards.${key}`, params);
}

/** Days that only the clerk can settle. They are named once. */
function sickDaysByHand(worked: WorkedRow, t: T): (string | AdvisedText)[] {
  const { facts, basis } = worked;
  const named = earlierSickDays(worked)("named");
  if (!facts || named.length === 0) return [];
  const weekdays = patternOf(facts);
  // Their sick pay follows from the working days of that time, which the absence can have as its own.
  const isOldWorkingDay = ({ day, sspPence }: SettledSickDay) =>
    sspPence === undefined && !weekdays.includes(weekdayOf(day));
  const [old, others] = [
    named.filter(isOldWorkingDay),
    named.filter((one) => !isOldWorkingDay(one)),
  ];
  const days = sickDaysText(old, basis.paymentDate);
  return [
    ...(old.length > 0 ? [t("sspCards.oldWorkingDays", { days })] : []),
    ...(others.length > 0
      ? [
          {
            detail: byHandText(others, facts, basis.paymentDate, t),
            advice: t("sspCards.byHandAdvice"),
          },
        ]
      : []),
  ];
}

/** A payment after leaving settles no sick day. */
function sickPayAfterLeaving({ row, facts, payment }: WorkedRow, t: T): string | null {
  if (!row.pal || row.sickPay || row.supplementary || !facts || !payment) return null;
  const unpaid = unpaidSickPay(facts, payment.payroll.payment.paymentDate);
  return unpaid && unpaid.sspPence > 0
    ? t("sspCards.notPaidBeforeLeaving", {
        amount: formatPence(unpaid.sspPence),
        days: daysText(unpaid.paidDays),
      })
    : null;
}

/** What earlier payments paid for these sick days above their sick pay, in pounds. */
function overpaidFor(days: readonly SettledSickDay[], facts: Facts): number {
  const paid = days.map(({ day }) => {
    const payroll = payrollOf(day, facts.recentPayrolls);
    return payroll ? paidForDays(payroll, [day], facts) : 0;
  });
  return toPenny(paid.reduce((sum, pounds) => sum + pounds, 0) - sspPenceOf(days) / 100);
}

/**
 * Sick days whose salary this payment should replace with sick pay, and can't. They are named when they begin to wait. A
 * leaver's final payment, which can also come after the last day, is the last that could do it.
 */
function waitingSickDays(worked: WorkedRow, t: T): string | null {
  const { row, facts, payment } = worked;
  if (!facts) return null;
  const paidByCompany = absencesFromRecord(facts.statutorySickPay).filter(
    ({ payMode }) => payMode === "company",
  );
  const waiting = earlierSickDays(worked)("open").filter(
    ({ day, sspPence }) =>
      sspPence !== undefined &&
      !paidByCompany.some((absence) => isSickIn({ start: day, end: day }, absence)),
  );
  const days = daysText(waiting.map(({ day }) => day));
  const leavingDay = leavingDayOf(facts);
  const hasLeft = leavingDay !== null && leavingDay <= (payment?.payroll.payment.period?.end ?? "");
  if (row.finalPayment || hasLeft) {
    const tooMuch = overpaidFor(waiting, facts);
    return tooMuch > 0 ? t("sspCards.waitingLeaver", { days, amount: formatMoney(tooMuch) }) : null;
  }
  const known = new Set(
    ordinaryPayrolls(facts)
      .at(-1)
      ?.sickDays?.flatMap(({ day, sspPence }) => (sspPence === undefined ? [] : day)),
  );
  return waiting.some(({ day }) => !known.has(day)) ? t("sspCards.waiting", { days }) : null;
}

const PAID_ON_TOP = LEAVE_TYPES.filter(({ replacesSalary }) => !replacesSalary);

/** A salary can be for fewer days: those of the employment, without a leave whose pay is added to the salary. */
function salariedDays(facts: Facts, period: DayRange) {
  const { all, employed } = employedDays(facts, period);
  return { all, salaried: employed.filter((day) => !isOnLeave(day, facts, PAID_ON_TOP)) };
}

/** The sick days that come off a typed salary. Whoever typed it may have left them out. Null if there are none. */
function takenOffTypedSalary(worked: WorkedRow) {
  const { row, facts, payment } = worked;
  const { sickDays = [], sickPay, typedPay } = payment?.payroll.payment ?? {};
  if (!facts || !sickPay || typedPay?.salary === undefined) return null;
  const { period } = sickPay;
  const taken = sickDays.filter(({ day, takenPence }) => day >= period.start && takenPence);
  if (taken.length === 0) return null;
  const days = salariedDays(facts, period);
  const dayPay = usualPay(facts, row.periodsCovered).salary / days.all.length;
  const leaves = replacingLeaves(worked);
  /** What to enter, so that this salary is paid. */
  function targetFor(salary: number): number {
    // The deduction grows with the salary. Beside a leave, it is never less than that of the usual salary.
    const target = (salary * days.all.length) / (days.all.length - taken.length);
    return leaves.length > 0 ? Math.max(salary + dayPay * taken.length, target) : target;
  }
  return { ...days, facts, taken, typed: typedPay.salary, dayPay, leaves, targetFor };
}

/** Sick days take the same share off a typed salary for fewer days. Null if the salary allows for that. */
function sickDaysOffPartSalary(worked: WorkedRow, t: T): string | null {
  const found = takenOffTypedSalary(worked);
  if (!found || found.salaried.length === found.all.length) return null;
  const { facts, all, salaried, taken, typed, dayPay, leaves, targetFor } = found;
  const sick = taken.map(({ day }) => day);
  const days = salaried.filter((day) => !isOnLeave(day, facts, leaves));
  const workedDays = days.filter((day) => !sick.includes(day)).length;
  const target = toPenny(workedDays > 0 ? targetFor(dayPay * workedDays) : 0);
  if (Math.abs(typed - target) < 1) return null;
  const counts = { all: all.length, days: days.length };
  return t("sspCards.partPeriod", { ...counts, target: formatMoney(target) });
}

function sickDaysOffTypedSalary(worked: WorkedRow, t: T): string | null {
  const found = takenOffTypedSalary(worked);
  if (!found || found.salaried.length < found.all.length) return null;
  const { facts, all, taken, typed, dayPay, leaves, targetFor } = found;
  const usual = usualPay(facts, worked.row.periodsCovered).salary;
  const { owed: owedBefore = 0 } = owedBeforePeriod(worked) ?? {};
  // As `startedBefore` says, which allows for the sick days.
  if (owedBefore > 0 && typed >= usual + owedBefore) return null;
  const off = sumOf(taken.map(({ takenPence }) => takenPence));
  const deduction = formatPence(off);
  if (off >= penceOf(typed)) return t("sspCards.typedSalaryGone", { deduction });
  const [left, owed] = [formatPence(penceOf(typed) - off), formatMoney(typed)];
  const outside = all.filter((day) => !isOnLeave(day, facts, leaves)).length;
  // More than the pay of all days outside a leave includes the sick days.
  if (leaves.length > 0 && typed > dayPay * outside + 1) {
    return t("sspCards.typedSalaryLess", { deduction, left });
  }
  const salary = formatMoney(targetFor(typed));
  return t("sspCards.typedSalary", { deduction, left, owed, salary });
}

/** The leave days before the payment's period for which an earlier payroll paid the salary. */
function daysWithSalary(worked: WorkedRow): { record: LeaveRecordField; range: DayRange } | null {
  const { facts, payment } = worked;
  const { paymentDate = "", period } = payment?.payroll.payment ?? {};
  if (!facts || !period) return null;
  for (const { key, due } of leaveCardsOf(worked, paymentDate)) {
    const { record, replacesSalary } = STAT_TYPES[key];
    if (!replacesSalary || !due.from || !due.to || due.from >= period.start) continue;
    const lastBefore = addDays(period.start, -1);
    const range = { start: due.from, end: due.to < lastBefore ? due.to : lastBefore };
    const wasPaid = facts.recentPayrolls.some((earlier) => overlaps(coveredBy(earlier), range));
    if (wasPaid) return { record, range };
  }
  return null;
}

function leaveWarning(worked: WorkedRow, t: T): string | null {
  const found = daysWithSalary(worked);
  if (!found) return null;
  const { record, range } = found;
  const type = t(`createPayrollModal.statMenu.types.${record}`);
  const days = shortRange(range.start, range.end);
  const paid = paidBefore(worked, range);
  if (paid === null) return t("leaveCards.earlierDays", { type, days });
  return paid > 0 ? t("leaveCards.earlierPay", { type, days, amount: formatMoney(paid) }) : null;
}

export const statutoryWarnings = {
  earlierSickDays: { steps: EVERYWHERE, textOf: earlierDaysWarning },
  sickDaysByHand: { steps: EVERYWHERE, textOf: sickDaysByHand },
  sickPayAfterLeaving: { steps: EVERYWHERE, textOf: sickPayAfterLeaving },
  waitingSickDays: { steps: EVERYWHERE, textOf: waitingSickDays },
  sickDaysOffPartSalary: { steps: EVERYWHERE, textOf: sickDaysOffPartSalary },
  sickDaysOffTypedSalary: { steps: EVERYWHERE, textOf: sickDaysOffTypedSalary },
  leaveWithSalary: { steps: EVERYWHERE, textOf: leaveWarning },
} satisfies Warnings;
