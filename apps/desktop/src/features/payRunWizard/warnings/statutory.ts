/** What to check in a payment because of sickness or leave that lies before its pay period. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { SettledSickDay, SickDayOutcome } from "@quorvex/contracts/statutoryPay";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { overlaps } from "@quorvex/rules/calendar/payPeriods";
import { weekdayOf } from "@quorvex/rules/calendar/weeks";
import { patternOf, workingDaysBetween } from "@quorvex/rules/holiday/workingDays";
import { unpaidSickPay } from "@quorvex/rules/pay/payment/absencePay";
import { hadHours, hadUsualHours } from "@quorvex/rules/statutory/earlierSickDays";
import { absencesFromRecord, isSickIn, sickPayPeriod } from "@quorvex/rules/statutory/sickAbsences";
import { type LeaveRecordField, STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { formatMoney, formatPence } from "../../../shared/formats/money.ts";
import { paidBefore } from "../payment/earlierPay.ts";
import { employedDays } from "../payment/employedDays.ts";
import { daysText, shortRange } from "../payment/shortRange.ts";
import { leaveCardsOf } from "../payment/leaveCards.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { hoursNoticeOf } from "./hoursNotice.ts";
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
  const textOf = (some: readonly SettledSickDay[]) =>
    daysText(
      some.map(({ day }) => day),
      worked.basis.paymentDate,
    );
  const isInSalary = sick.segments
    .filter((segment) => earlier.some(({ day }) => segment.days.includes(day)))
    .every(({ payMode }) => payMode === "company");
  if (isInSalary && row.salaryType === "fixed") {
    return t("sspCards.earlierInSalary", { days: textOf(earlier) });
  }
  const deduction = sumOf(earlier.map(({ takenPence }) => takenPence));
  // Somebody who was paid by the hour before can have days of both kinds.
  const mayHaveHours = ({ day, takenPence }: SettledSickDay) =>
    takenPence === undefined && hadHours(day, facts.recentPayrolls);
  const notice = hoursNoticeOf(worked);
  const target = notice?.target ?? (row.hoursBeforeReduce ? row.workingHours : null);
  const isInReduction = (one: SettledSickDay) =>
    target !== null && mayHaveHours(one) && hadUsualHours(one.day, facts.recentPayrolls);
  const reduced = earlier.filter(isInReduction);
  const withHours = earlier.filter((one) => mayHaveHours(one) && !isInReduction(one));
  const others = earlier.filter((one) => !mayHaveHours(one));
  const params = { days: textOf(others), deduction: formatPence(deduction) };
  const texts = [
    others.length > 0 && t(`sspCards.${deduction > 0 ? "earlierDays" : "earlierOnTop"}`, params),
    reduced.length > 0 &&
      t("sspCards.earlierHoursReduced", { days: textOf(reduced), target: target ?? 0 }),
    withHours.length > 0 && t("sspCards.earlierHours", { days: textOf(withHours) }),
    t("sspCards.paidByHand"),
  ];
  return texts.filter((text) => text !== false).join(" ");
}

function byHandText(named: readonly SettledSickDay[], paymentDate: Day, t: T): string {
  const salary = sumOf(named.map(({ salaryPence }) => salaryPence));
  const ssp = sumOf(named.map(({ sspPence }) => sspPence));
  const params = {
    days: daysText(
      named.map(({ day }) => day),
      paymentDate,
    ),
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
  const days = daysText(
    old.map(({ day }) => day),
    basis.paymentDate,
  );
  return [
    ...(old.length > 0 ? [t("sspCards.oldWorkingDays", { days })] : []),
    ...(others.length > 0
      ? [{ detail: byHandText(others, basis.paymentDate, t), advice: t("sspCards.byHandAdvice") }]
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

/**
 * Sick days that this payment should pay and can't. They are named when they begin to wait, and again in a leaver's
 * final payment, which can also come after the last day.
 */
function waitingSickDays(worked: WorkedRow, t: T): string | null {
  const { row, facts, payment } = worked;
  const waiting = earlierSickDays(worked)("open").filter(({ sspPence }) => sspPence !== undefined);
  const last = facts?.recentPayrolls.findLast(({ supplementary }) => !supplementary);
  const known = new Set(
    last?.sickDays?.flatMap(({ day, sspPence }) => (sspPence === undefined ? [] : day)),
  );
  const leavingDay = leavingDayOf(facts);
  const hasLeft = leavingDay !== null && leavingDay <= (payment?.payroll.payment.period?.end ?? "");
  return waiting.some(({ day }) => row.finalPayment || hasLeft || !known.has(day))
    ? t("sspCards.waiting", { days: daysText(waiting.map(({ day }) => day)) })
    : null;
}

/** Somebody who started shortly before the first payment's period can have been sick before it. */
function sickBeforeFirstPay({ row, facts, payment }: WorkedRow, t: T): string | null {
  const startedOn = toYmd(facts?.dateStarted);
  if (!facts || !payment || !startedOn || row.pal || facts.recentPayrolls.length > 0) return null;
  if (facts.offPayrollWorker || facts.openingYtd?.lastPayDate) return null;
  const { start } = sickPayPeriod(payment.payroll.payment.paymentDate, facts.payrollType);
  const lastBefore = addDays(start, -1);
  if (startedOn > lastBefore || startedOn < sickPayPeriod(lastBefore, facts.payrollType).start)
    return null;
  const absences = absencesFromRecord(facts.statutorySickPay);
  const days = workingDaysBetween(startedOn, lastBefore, patternOf(facts)).filter((day) =>
    absences.some((absence) => isSickIn({ start: day, end: day }, absence)),
  );
  return days.length > 0 ? t("sspCards.beforeFirstPay", { days: daysText(days) }) : null;
}

/** Whoever typed a salary may have left the sick days out. They come off it all the same. */
function sickDaysOffTypedSalary({ facts, payment }: WorkedRow, t: T): string | null {
  const { sickDays = [], sickPay, typedPay } = payment?.payroll.payment ?? {};
  if (!facts || !sickPay || typedPay?.salary === undefined) return null;
  const { start } = sickPay.period;
  const taken = sumOf(sickDays.map(({ day, takenPence }) => (day < start ? 0 : takenPence)));
  if (taken === 0) return null;
  const deduction = formatPence(taken);
  const { all, employed } = employedDays(facts, sickPay.period);
  return employed.length < all.length
    ? t("sspCards.partPeriod", { deduction, employed: employed.length, all: all.length })
    : t("sspCards.typedSalary", { deduction });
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
    const wasPaid = facts.recentPayrolls.some(
      ({ supplementary, payment: { coveredRange }, period: own }) =>
        !supplementary && overlaps(coveredRange ?? own, range),
    );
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
  sickBeforeFirstPay: { steps: EVERYWHERE, textOf: sickBeforeFirstPay },
  sickDaysOffTypedSalary: { steps: EVERYWHERE, textOf: sickDaysOffTypedSalary },
  leaveWithSalary: { steps: EVERYWHERE, textOf: leaveWarning },
} satisfies Warnings;
