/** Warnings about maternity, paternity and the other statutory leaves. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { MONTHS_IN_PERIOD } from "@quorvex/rules/calendar/payPeriods";
import { daysBesideLeave } from "@quorvex/rules/pay/payment/usualPayOn";
import { assumedPaidBefore } from "@quorvex/rules/statutory/leaveDays";
import { LEAVE_TYPES, STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { absencesFromRecord, isSickIn } from "@quorvex/rules/statutory/sickAbsences";
import { formatDate } from "../../../shared/formats/dates.ts";
import { leaveOf } from "../payment/employedDays.ts";
import { hasUsualPay } from "../payment/followRecord.ts";
import { leaveCardsOf } from "../payment/leaveCards.ts";
import { ordinaryPayrolls } from "../payment/runRow.ts";
import { shortRange } from "../payment/shortRange.ts";
import type { T } from "../texts.ts";
import { calendarTimeOf, hadNoBasicPay, isEarlyInMonth, mayHavePaidFrom } from "./payTime.ts";
import { type CalculatedRow, EVERYWHERE, type Warnings } from "./warning.ts";

/** The leaves that this payment pays on top of the salary or the hours. */
function paidOnTop({ summary }: CalculatedRow) {
  const codes = summary.statutoryLines.map(({ code }) => code);
  return LEAVE_TYPES.flatMap((type) => {
    const code = codes.find((one) => one.toLowerCase() === type.key);
    return code && !type.replacesSalary ? [{ type, code }] : [];
  });
}

/** Most employers pay either the leave or the salary. */
function leaveOnTopWarning(worked: CalculatedRow, t: T): string | null {
  const { summary } = worked;
  const [onTop] = paidOnTop(worked);
  return onTop && summary.basicPay > 0 && hasUsualPay(worked)
    ? t("warnings.leaveOnTop", { code: onTop.code })
    : null;
}

/** Sick pay ends where a leave begins that replaces the salary. Beside any other leave, the days that both cover are paid twice. */
function sickOnLeaveWarning(worked: CalculatedRow, t: T): string | null {
  const { facts, summary } = worked;
  if (!summary.sspPeriod) return null;
  const absences = absencesFromRecord(facts.statutorySickPay);
  const twice = paidOnTop(worked)
    .map(({ type }) => leaveOf(type, facts))
    .find((leave) => leave && absences.some((absence) => isSickIn(leave, absence)));
  return twice ? t("warnings.sickOnLeave", { date: formatDate(twice.start) }) : null;
}

/** The leave was entered after a payday, whose payment may have been for days of the leave. */
function lateLeaveWarning(worked: CalculatedRow, t: T): string | null {
  const { facts, basis } = worked;
  const last = ordinaryPayrolls(facts).at(-1);
  if (!last || hadNoBasicPay(last)) return null;
  const late = leaveCardsOf(worked, basis.paymentDate).find(
    ({ key, due: { from } }) =>
      STAT_TYPES[key].replacesSalary && from && mayHavePaidFrom(from, last, facts),
  );
  if (!late?.due.from) return null;
  return t("warnings.lateLeave", {
    type: t(`createPayrollModal.statMenu.types.${STAT_TYPES[late.key].record}`),
    from: formatDate(late.due.from),
    payday: formatDate(last.paymentDate),
  });
}

/**
 * Beside a leave, a salary is worked out for the payday's calendar month, and usual hours for HMRC's. Many employers pay the
 * month before early in a month, and calendar months to everybody, with more or fewer days of the leave.
 */
function payBesideLeaveWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, payment, basis } = worked;
  const { paymentDate } = basis;
  const { payFreq, period } = payment.payroll.payment;
  if (row.supplementary || row.pal || !hasUsualPay(worked)) return null;
  if (!(payFreq in MONTHS_IN_PERIOD)) return null;
  const partOn = (payday: Day, salaryType = facts.salaryType) => {
    const beside = daysBesideLeave({ ...facts, salaryType }, payday);
    return beside ? beside.worked / beside.all : 1;
  };
  const { start, end } = calendarTimeOf(paymentDate, payFreq);
  const otherPayday = isEarlyInMonth(paymentDate) ? addDays(start, -1) : paymentDate;
  if (partOn(paymentDate) === partOn(otherPayday, "fixed")) return null;
  const time = row.salaryType === "hourly" && period ? period : { start, end };
  return t("warnings.payBesideLeave", { days: shortRange(time.start, time.end) });
}

/** The previous software paid the first part of the leave, and nobody entered up to which day. */
function leaveGoesOnWarning(worked: CalculatedRow, t: T): string[] {
  const { facts, basis } = worked;
  return leaveCardsOf(worked, basis.paymentDate).flatMap(({ key, due: { from, leaveStart } }) => {
    const { record } = STAT_TYPES[key];
    const payday = assumedPaidBefore(key, facts[record] ?? {}, facts);
    const goesOn = payday && leaveStart && leaveStart <= payday && from === addDays(payday, 1);
    if (!goesOn) return [];
    const type = t(`createPayrollModal.statMenu.types.${record}`);
    return [
      t("warnings.leaveGoesOn", { type, from: formatDate(from), payday: formatDate(payday) }),
    ];
  });
}

/** ERA 1996 ss. 73 and 75B, with the regulations made under them. */
const WEEKS_OF_LEAVE = 52;

/** Statutory pay ends after 39 weeks, but maternity and adoption leave can last 52, and the rest of it is unpaid. */
function leaveEndedWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, summary, payment, basis } = worked;
  if (row.supplementary || row.pal || !summary.basicPay || !hasUsualPay(worked)) return null;
  const { start, end } = calendarTimeOf(basis.paymentDate, payment.payroll.payment.payFreq);
  const last = ordinaryPayrolls(facts).at(-1);
  for (const type of [STAT_TYPES.smp, STAT_TYPES.sap]) {
    const paid = leaveOf(type, facts);
    // A shorter leave has a last day because somebody is back.
    if (!paid || addDays(paid.end, 1) !== addDays(paid.start, type.maxWeeks * 7)) continue;
    const isFirst = paid.end >= addDays(start, -1) && paid.end < end;
    const endOfLeave = addDays(paid.start, WEEKS_OF_LEAVE * 7);
    // Whoever is back was paid.
    const goesOn = paid.end < start && endOfLeave > start && last && hadNoBasicPay(last);
    if (isFirst || goesOn) {
      const name = t(`createPayrollModal.statMenu.types.${type.record}`);
      return t("warnings.leaveEnded", { type: name, date: formatDate(paid.end) });
    }
  }
  return null;
}

export const leaveWarnings = {
  leaveOnTop: { steps: EVERYWHERE, textOf: leaveOnTopWarning },
  sickOnLeave: { steps: EVERYWHERE, textOf: sickOnLeaveWarning },
  payBesideLeave: { steps: EVERYWHERE, textOf: payBesideLeaveWarning },
  lateLeave: { steps: EVERYWHERE, textOf: lateLeaveWarning },
  leaveGoesOn: { steps: EVERYWHERE, textOf: leaveGoesOnWarning },
  leaveEnded: { steps: EVERYWHERE, textOf: leaveEndedWarning },
} satisfies Warnings;
