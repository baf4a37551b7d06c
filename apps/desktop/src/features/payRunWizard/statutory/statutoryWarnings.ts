/** What to check in a payment because of sickness or leave that lies before its pay period. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { SickPayment } from "@quorvex/contracts/statutoryPay";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { overlaps } from "@quorvex/rules/calendar/payPeriods";
import { patternOf, workingDaysBetween } from "@quorvex/rules/holiday/workingDays";
import { unpaidSickPay } from "@quorvex/rules/pay/payment/absencePay";
import { isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import {
  earlierDaysIn,
  rangesOf,
  sickDaysPaidTooMany,
} from "@quorvex/rules/statutory/earlierSickDays";
import { absencesFromRecord, isSickIn, sickPayPeriod } from "@quorvex/rules/statutory/sickAbsences";
import { type LeaveRecordField, STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { formatPence } from "../../../shared/formats/money.ts";
import { shortRange } from "../details/shortRange.ts";
import { usualPay } from "../run/runRow.ts";
import type { WorkedRow } from "../run/workRow.ts";
import type { T } from "../texts.ts";
import { leaveCardsOf } from "./statutoryView.ts";

/** "02/11–05/11, 16/11" */
export function daysText(days: readonly Day[]): string {
  return rangesOf(days)
    .map(({ start, end }) => shortRange(start, end))
    .join(", ");
}

function earlierDaysText(sick: SickPayment, isHourly: boolean, t: T): string | null {
  const earlier = earlierDaysIn(sick);
  if (earlier.length === 0) return null;
  const days = daysText(earlier);
  const isInSalary = sick.segments
    .filter((segment) => segment.days.some((day) => earlier.includes(day)))
    .every(({ payMode }) => payMode === "company");
  if (isInSalary && !isHourly) return t("sspCards.earlierInSalary", { days });
  const text =
    sick.deductionPence > 0
      ? t("sspCards.earlierDays", { days, deduction: formatPence(sick.deductionPence) })
      : t(isHourly ? "sspCards.earlierHours" : "sspCards.earlierOnTop", { days });
  return `${text} ${t("sspCards.paidByHand")}`;
}

function sickWarning({ row, facts, payment }: WorkedRow, t: T): string | null {
  if (!facts?.statutorySickPay?.absences?.length || !payment || row.supplementary) return null;
  const { paymentDate, sickPay } = payment.payroll.payment;
  if (row.pal) {
    const unpaid = row.sickPay ? null : unpaidSickPay(facts, paymentDate);
    return unpaid && unpaid.sspPence > 0
      ? t("sspCards.notPaidBeforeLeaving", {
          amount: formatPence(unpaid.sspPence),
          days: daysText(unpaid.paidDays),
        })
      : null;
  }
  return sickPay ? earlierDaysText(sickPay, row.salaryType === "hourly", t) : null;
}

/**
 * Sick days that this payment should pay and can't. Days further back were named in the last payment; a leaver's
 * final payment names them again.
 */
function unpaidSicknessWarning({ row, facts, payment }: WorkedRow, t: T): string | null {
  if (!facts?.statutorySickPay?.absences?.length || !payment) return null;
  const { paymentDate, sickPay, periodsCovered = 1 } = payment.payroll.payment;
  if (row.supplementary || row.pal || periodsCovered > 1 || isPensionPayee(facts)) return null;
  const unpaid = unpaidSickPay(facts, paymentDate);
  if (!unpaid) return null;
  const days = earlierDaysIn(unpaid).filter((day) => !sickPay?.paidDays.includes(day));
  const lastPeriod = sickPayPeriod(addDays(unpaid.period.start, -1), facts.payrollType);
  return days.some((day) => row.finalPayment || day >= lastPeriod.start)
    ? t("sspCards.waiting", { days: daysText(days) })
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

function endedSicknessWarning({ row, facts }: WorkedRow, t: T): string | null {
  if (!facts || row.supplementary) return null;
  const days = sickDaysPaidTooMany(facts.statutorySickPay, facts.recentPayrolls);
  return days.length > 0 ? t("sspCards.paidTooMany", { days: daysText(days) }) : null;
}

/** Sick days come off the salary as a share of the whole period, also where the salary is for a part of it. */
function partPeriodWarning({ row, facts, payment }: WorkedRow, t: T): string | null {
  const sick = payment?.payroll.payment.sickPay;
  if (!facts || !sick || sick.deductionPence === 0) return null;
  if ((row.salary ?? 0) >= usualPay(facts, row.periodsCovered).salary) return null;
  const { start, end } = sick.period;
  const [startedOn, leftOn] = [toYmd(facts.dateStarted) ?? start, leavingDayOf(facts) ?? end];
  const daysIn = (from: Day, to: Day) => workingDaysBetween(from, to, patternOf(facts)).length;
  const employed = daysIn(startedOn > start ? startedOn : start, leftOn < end ? leftOn : end);
  const all = daysIn(start, end);
  return employed < all
    ? t("sspCards.partPeriod", { deduction: formatPence(sick.deductionPence), employed, all })
    : null;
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
  return t("leaveCards.earlierDays", {
    type: t(`createPayrollModal.statMenu.types.${record}`),
    days: shortRange(range.start, range.end),
  });
}

export function statutoryWarnings(worked: WorkedRow, t: T): (string | null)[] {
  return [
    sickWarning,
    unpaidSicknessWarning,
    sickBeforeFirstPay,
    endedSicknessWarning,
    partPeriodWarning,
    leaveWarning,
  ].map((warning) => warning(worked, t));
}
