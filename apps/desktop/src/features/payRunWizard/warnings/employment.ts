/** Warnings about the pay of people who start, leave, or are paid more or less often from now on. */
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { IRREGULAR, MONTHS_IN_PERIOD, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { isNewStarterSource } from "@quorvex/rules/employment/starterSetup";
import { isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import { isTooFarAhead } from "@quorvex/rules/rti/daysAhead";
import { formatDate } from "../../../shared/formats/dates.ts";
import { employedDays, isOnLeave } from "../payment/employedDays.ts";
import { hasUsualPay } from "../payment/followRecord.ts";
import { ordinaryPayrolls } from "../payment/runRow.ts";
import { daysText } from "../payment/shortRange.ts";
import type { T } from "../texts.ts";
import {
  calendarTimeOf,
  hadNoBasicPay,
  isEarlyInMonth,
  isOtherStart,
  mayPayMonthBefore,
} from "./payTime.ts";
import { type CalculatedRow, EVERYWHERE, type Warnings } from "./warning.ts";

/** The first payment has the full usual pay, however long the employment is. */
function startedWarning({ row, facts, usual, basis }: CalculatedRow, t: T): string | null {
  const freq = normaliseFreq(facts.payrollType);
  const startedOn = toYmd(facts.dateStarted);
  if (!freq || !startedOn || IRREGULAR.includes(freq) || facts.recentPayrolls.length > 0)
    return null;
  if (row.supplementary || row.pal || !hasUsualPay({ row, usual })) return null;
  const { start } = calendarTimeOf(basis.paymentDate, freq);
  // Earlier payroll software has paid everybody else.
  const isNew = isNewStarterSource(facts.starterType?.source) || startedOn > start;
  // Where the payday pays the month before, nothing is owed yet to somebody who started in this one.
  const isMonthLater = freq in MONTHS_IN_PERIOD && isEarlyInMonth(basis.paymentDate);
  return isNew && (isMonthLater || isOtherStart(startedOn, start, facts))
    ? t("warnings.started", { date: formatDate(startedOn) })
    : null;
}

function paidTwiceWarning({ row, basis }: CalculatedRow, t: T): string | null {
  return basis.context?.paidTwice.includes(row.id) ? t("warnings.paidTwice") : null;
}

/** Whoever leaves is owed the holiday that they haven't taken (Working Time Regulations 1998, reg. 14). */
function mayBeOwedHoliday({ row, facts }: CalculatedRow): boolean {
  const isPaidOtherwise = facts.holidayBasis === "rolledUp" || facts.offPayrollWorker;
  return !row.holidayPay && !isPaidOtherwise && !isPensionPayee(facts);
}

/** A last payment has the full usual pay too, and holiday only if somebody adds it. */
function leaverWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, basis, summary, payment } = worked;
  const leavingDay = leavingDayOf(facts);
  if (!leavingDay || (row.supplementary && !payment.effects.isFinal)) return null;
  const date = formatDate(leavingDay);
  if (row.pal) return summary.basicPay > 0 ? t("warnings.paidAgain", { date }) : null;

  const { payFreq, period } = payment.payroll.payment;
  const { paymentDate, today } = basis;
  if (leavingDay > paymentDate && !row.finalPayment) {
    // Before the last day, the FPS tells HMRC of the leaving only if the box is ticked.
    const isNear = leavingDay <= (period?.end ?? paymentDate) && !isTooFarAhead(leavingDay, today);
    const label = t("createPayrollModal.finalPayment.label", { date });
    return isNear ? t("warnings.leaves", { label }) : null;
  }
  const { end } = calendarTimeOf(paymentDate, payFreq);
  const isPart =
    summary.basicPay > 0 &&
    hasUsualPay(worked) &&
    isOtherStart(addDays(leavingDay, 1), addDays(end, 1), facts);
  if (isPart) return t("warnings.left", { date });
  return mayBeOwedHoliday(worked) ? t("warnings.leftHoliday", { date }) : null;
}

/** The leaving was entered after a payday that came later than the last day. */
function paidAfterLeavingWarning({ row, facts }: CalculatedRow, t: T): string | null {
  const leavingDay = leavingDayOf(facts);
  if (!leavingDay || row.supplementary || row.pal || isPensionPayee(facts)) return null;
  const dayAfter = addDays(leavingDay, 1);
  // Leave pay goes on after a leaving.
  if (isOnLeave(leavingDay, facts)) return null;
  const paid = ordinaryPayrolls(facts).filter(
    (one) =>
      one.paymentDate > leavingDay &&
      !hadNoBasicPay(one) &&
      !mayPayMonthBefore(dayAfter, one, facts),
  );
  const paydays = paid.map(({ paymentDate }) => formatDate(paymentDate)).join(", ");
  return paydays ? t("warnings.paidAfterLeaving", { date: formatDate(leavingDay), paydays }) : null;
}

/** Days can lie between the last period at the old pay frequency and the first one at the new. */
function newFrequencyWarning({ row, facts, usual }: CalculatedRow, t: T): string | null {
  const { effectiveFrom = null, gapDays = 0 } = facts.payrollTypeHistory?.at(-1) ?? {};
  if (!effectiveFrom || gapDays === 0 || row.supplementary || row.pal) return null;
  // Whoever types the pay knows of those days. A file has the hours of the new period.
  if (!row.hourLines && !hasUsualPay({ row, usual })) return null;
  const isPaidSince = ordinaryPayrolls(facts).some(
    ({ paymentDate }) => paymentDate >= effectiveFrom,
  );
  const gap = { start: addDays(effectiveFrom, -gapDays), end: addDays(effectiveFrom, -1) };
  const isWeekend = !isOtherStart(gap.start, effectiveFrom, facts);
  const days = employedDays(facts, gap).employed;
  return isPaidSince || isWeekend || days.length === 0
    ? null
    : t("warnings.newFrequency", { days: daysText(days) });
}

export const employmentWarnings = {
  paidTwice: { steps: EVERYWHERE, textOf: paidTwiceWarning },
  started: { steps: EVERYWHERE, textOf: startedWarning },
  leaver: { steps: EVERYWHERE, textOf: leaverWarning },
  paidAfterLeaving: { steps: EVERYWHERE, textOf: paidAfterLeavingWarning },
  newFrequency: { steps: EVERYWHERE, textOf: newFrequencyWarning },
} satisfies Warnings;
