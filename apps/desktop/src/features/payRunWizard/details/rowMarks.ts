import type { Day } from "@quorvex/contracts/payPeriod";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { daysBesideLeave } from "@quorvex/rules/pay/payment/usualPayOn";
import { formatMoney, formatPence } from "../../../shared/formats/money.ts";
import { doneText, isChange } from "../payment/advice.ts";
import { coverageOfRow } from "../payment/coverage.ts";
import { hasUsualPay } from "../payment/followRecord.ts";
import type { Facts, RunRow } from "../payment/runRow.ts";
import { daysText, shortRange } from "../payment/shortRange.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";

export interface RowMark {
  text: string;
  /** The row's panel has a question for the user. */
  needsLook: boolean;
}

/** The leaving date, if this payment can be marked as the last one before it. */
export function upcomingLeavingDay(row: RunRow, facts: Facts, paymentDate: Day): Day | null {
  const leavingDay = leavingDayOf(facts);
  return leavingDay !== null && !row.pal && paymentDate < leavingDay ? leavingDay : null;
}

/** Beside a leave, the usual pay is for fewer days. Which days a typed pay is for, only the user knows. */
function daysOfPay({ row, facts, usual, basis }: WorkedRow, t: T): string | null {
  const beside =
    facts &&
    hasUsualPay({ row, usual }) &&
    daysBesideLeave(facts, basis.paymentDate, row.periodsCovered);
  if (!beside) return null;
  const { time, days } = beside;
  return days.length > 0
    ? t("marks.basicPayFor", { days: daysText(days) })
    : t("marks.noBasicPayFor", { days: shortRange(time.start, time.end) });
}

/** Where the employer pays in arrears: the clerk sees whose hours to type. */
function daysOfHours({ row, request, basis }: WorkedRow, t: T): string | null {
  const [own] = request?.paidHours ?? [];
  return own && row.salaryType === "hourly" && own.end < basis.paymentDate
    ? t("marks.hoursFor", { days: shortRange(own.start, own.end) })
    : null;
}

/** What a closed row holds beyond its columns, in a few words. */
export function rowMarks(worked: WorkedRow, paymentDate: Day, t: T): RowMark[] {
  const { row, facts, summary, payment, plannedHoliday } = worked;
  if (!facts) return [];
  const sick = payment?.payroll.payment.sickPay;
  const benefits = payment?.figures.benefitsTotalForTaxAndNIC;
  const isFinal = payment?.effects.isFinal === true;
  const hasMissed = row.periodsCovered === 1 && coverageOfRow(row, facts, paymentDate)?.allowMulti;
  const questions = [
    hasMissed && t("marks.missed"),
    plannedHoliday?.inPeriod && !row.holiday && t("marks.plannedHoliday"),
    !isFinal && upcomingLeavingDay(row, facts, paymentDate) && t("marks.leaving"),
  ];
  const extras = (["commission", "holidayPay", "sickPay", "maternity"] as const).map(
    (key) => row[key] && `${t(`fields.${key}`)} ${formatMoney(row[key])}`,
  );
  const contents = [
    daysOfPay(worked, t),
    daysOfHours(worked, t),
    row.supplementary && t("createPayrollModal.extra.offer"),
    row.pal && t("marks.afterLeaving"),
    isFinal && t("marks.final"),
    row.periodsCovered > 1 && t("marks.periods", { n: row.periodsCovered }),
    row.hourLines && t("imported.badge"),
    row.holiday && !row.holidayPay && t("createPayrollModal.holiday.title"),
    ...extras,
    ...(row.advice ?? []).map((one) => isChange(one) && `✓ ${doneText(one, t)}`),
    sick && `SSP ${formatPence(sick.sspPence)}`,
    ...(summary?.statutoryLines ?? []).map(({ code, amount }) => `${code} ${formatMoney(amount)}`),
    benefits && `${t("marks.benefits")} ${formatMoney(benefits)}`,
    summary?.arrears && t("breakdown.arrears"),
    (payment?.payroll.payment.adjustments ?? row.onStrike) &&
      t("createPayrollModal.adjustments.title"),
  ];
  const marks = (list: unknown[], needsLook: boolean) =>
    list.filter((text) => typeof text === "string").map((text) => ({ text, needsLook }));
  return [...marks(questions, true), ...marks(contents, false)];
}
