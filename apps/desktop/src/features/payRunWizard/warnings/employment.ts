/** Warnings about the pay of people who start, leave, or are paid more or less often from now on. */
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import {
  IRREGULAR,
  MONTHS_IN_PERIOD,
  normaliseFreq,
  periodRange,
  reqFreq,
  WEEKS_IN_PERIOD,
} from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { palNicFreq } from "@quorvex/rules/employment/paymentAfterLeaving";
import { isNewStarterSource } from "@quorvex/rules/employment/starterSetup";
import { isRolledUp } from "@quorvex/rules/holiday/rolledUpPay";
import { employedDays } from "@quorvex/rules/pay/payment/employedDays";
import { timeOfPay } from "@quorvex/rules/pay/payment/usualPayOn";
import { isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import { isTooFarAhead } from "@quorvex/rules/rti/daysAhead";
import { formatDate } from "../../../shared/formats/dates.ts";
import { hasUsualPay } from "../payment/followRecord.ts";
import {
  hasAssumedPay,
  hasWorkIn,
  isForOtherDays,
  mayOweMore,
  mondayWeeksTo,
  paidUpToLeaving,
  payTimesOf,
} from "../payment/payTimes.ts";
import { hadBasicPay } from "../payment/runRow.ts";
import { daysText } from "../payment/shortRange.ts";
import type { T } from "../texts.ts";
import { isEmpty } from "./basicPay.ts";
import { type CalculatedRow, EVERYWHERE, type Warnings, type WarningText } from "./warning.ts";

/** Nobody works for longer without pay: earlier payroll software has paid them. */
const LONGEST_UNPAID_DAYS = 92;

/** The first day that a file's hours can be for: one without dates has HMRC's weeks and months. */
function firstDayOfHours({ row, facts }: CalculatedRow): Day | undefined {
  const { salaryType, hourLines, linesEdited, hoursPeriod } = row;
  if (salaryType !== "hourly" || !hourLines || linesEdited || !hoursPeriod) return undefined;
  const { start } = hoursPeriod;
  const isMonthly = (normaliseFreq(facts.payrollType) ?? "") in MONTHS_IN_PERIOD;
  // Those of a firm that counts from the 21st to the 20th have no other days.
  const isOfMonth = isMonthly && start.slice(8) <= "06";
  return isOfMonth ? `${start.slice(0, 7)}-01` : mondayWeeksTo(start).start;
}

/** The first payment has the full usual pay, however long the employment is, or the hours of one file. */
function startedWarning(worked: CalculatedRow, t: T): string | null {
  const { facts, basis } = worked;
  const { paymentDate } = basis;
  const startedOn = toYmd(facts.dateStarted);
  const isAssumed = hasAssumedPay(worked);
  const firstDay = isAssumed
    ? payTimesOf(paymentDate, facts).at(-1)?.start
    : firstDayOfHours(worked);
  if (!startedOn || !firstDay || isLeaverPayOpen(worked)) return null;
  if (facts.recentPayrolls.some(hadBasicPay)) return null;
  // Earlier payroll software has paid everybody else.
  const isUnpaidBefore =
    isNewStarterSource(facts.starterType?.source) &&
    startedOn >= addDays(firstDay, -LONGEST_UNPAID_DAYS) &&
    hasWorkIn(facts, { start: startedOn, end: addDays(firstDay, -1) });
  const isPart = isAssumed && startedOn > firstDay && isForOtherDays(facts, paymentDate);
  if (!isUnpaidBefore && !isPart) return null;
  const date = formatDate(startedOn);
  return t(startedOn > paymentDate ? "warnings.startsLater" : "warnings.started", { date });
}

/** With such a frequency, a right start can be long before the first pay. */
const RARELY_PAID: readonly (PayFrequency | null)[] = ["M6", "MA", ...IRREGULAR];

/** For example a start in January with last year's date: HMRC gets it, and a later correction is never reported. */
function neverPaidWarning({ row, facts, basis }: CalculatedRow, t: T): WarningText | null {
  const { starterType, payrollIdHmrc, recentPayrolls, rejectedPayments = [] } = facts;
  const startedOn = toYmd(facts.dateStarted);
  const isNew = isNewStarterSource(starterType?.source) && starterType?.isSended !== true;
  // `recentPayrolls` goes back to the last tax year only.
  const isPaid =
    recentPayrolls.length > 0 || rejectedPayments.length > 0 || payrollIdHmrc?.source === "fps";
  if (!startedOn || !isNew || isPaid || row.supplementary || row.pal) return null;
  const { paymentDate } = basis;
  const earliest = payTimesOf(paymentDate, facts).at(-1)?.start ?? paymentDate;
  const isLongAgo = RARELY_PAID.includes(normaliseFreq(facts.payrollType))
    ? startedOn < taxYearOf(paymentDate).start
    : startedOn < addDays(earliest, -LONGEST_UNPAID_DAYS);
  if (!isLongAgo) return null;
  const date = formatDate(startedOn);
  const advice = t("warnings.paidElsewhere");
  return {
    text: `${t("warnings.neverPaid", { date })} ${advice}`,
    parts: {
      detail: t("warnings.startedOn", { date }),
      advice: `${t("warnings.neverPaidMany")} ${advice}`,
    },
  };
}

function paidTwiceWarning({ row, basis }: CalculatedRow, t: T): string | null {
  return basis.context?.paidTwice.includes(row.id) ? t("warnings.paidTwice") : null;
}

/** Somebody had a one-off job here before, for example. */
function otherRecordWarning({ payment }: CalculatedRow, t: T): string | null {
  return payment.effects.isOtherRecordLeftOut ? t("warnings.otherRecord") : null;
}

/** After the last day, or if the user says so. */
function isLastPayment({ row, facts, basis }: CalculatedRow): boolean {
  const leavingDay = leavingDayOf(facts);
  return leavingDay !== null && (leavingDay <= basis.paymentDate || row.finalPayment === true);
}

/** For example after a bonus by itself. Somebody has typed it, perhaps before the last day was known. */
function isUsualPayExtra({ row, usual, summary }: CalculatedRow): boolean {
  return row.supplementary && summary.basicPay > 0 && hasUsualPay({ row, usual });
}

/** True if `leaver` asks what is still owed. No other question about the days of the pay is worth asking then. */
export function isLeaverPayOpen(worked: CalculatedRow): boolean {
  const { facts, basis } = worked;
  return (
    isLastPayment(worked) &&
    (hasAssumedPay(worked) || isUsualPayExtra(worked)) &&
    (isForOtherDays(facts, basis.paymentDate) || mayOweMore(facts, basis.paymentDate))
  );
}

/** Whoever leaves is owed the holiday that they haven't taken (Working Time Regulations 1998, reg. 14). */
function mayBeOwedHoliday({ row, facts }: CalculatedRow): boolean {
  const isPaidOtherwise = isRolledUp(facts) || facts.offPayrollWorker;
  return !row.holidayPay && !isPaidOtherwise && !isPensionPayee(facts);
}

/** True if a payment after leaving has NICs of one week, and wages would have those of the usual period. */
function hasNicsOfOneWeek({ row, facts, payment }: CalculatedRow): boolean {
  const usual = reqFreq(facts.payrollType);
  const { niLiable } = payment.payroll.payment;
  return row.pal !== null && niLiable !== false && palNicFreq(row.pal.type, usual) !== usual;
}

/** The last day was entered after a payday that had paid for it. A part of the usual pay would be for the same days again. */
function paidUpWarning({ row, facts, basis, summary }: CalculatedRow, t: T): string | null {
  const paid = paidUpToLeaving(facts, basis.paymentDate);
  if (!paid || row.supplementary || summary.basicPay <= 0) return null;
  const date = formatDate(leavingDayOf(facts));
  return t("warnings.paidUpToLeaving", { date, payday: formatDate(paid.payday) });
}

/** Only the employer knows whether that payday has paid for days after the last one, and whether this payment makes up for it. */
function paidForLaterDaysWarning(worked: CalculatedRow, t: T): WarningText | null {
  const { row, facts, basis } = worked;
  const paid = paidUpToLeaving(facts, basis.paymentDate);
  if (!paid?.isForLaterDays || row.supplementary || row.pal || !isLastPayment(worked)) return null;
  const date = formatDate(leavingDayOf(facts));
  return {
    text: t("warnings.paidForLaterDays", { date, payday: formatDate(paid.payday) }),
    advice: { about: `paidForLaterDays ${date}`, changes: [] },
  };
}

/** A last payment has the full usual pay too, and holiday only if somebody adds it. */
function leaverWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, basis, summary, payment } = worked;
  const leavingDay = leavingDayOf(facts);
  if (!leavingDay || (row.supplementary && !payment.effects.isFinal)) return null;
  const date = formatDate(leavingDay);
  if (row.pal) {
    if (isEmpty(worked)) return t("warnings.emptyAfterLeaving", { date });
    if (summary.basicPay <= 0) return null;
    const text = t("warnings.paidAgain", { date });
    return hasNicsOfOneWeek(worked) ? `${text} ${t("warnings.wagesOwed")}` : text;
  }

  const { paymentDate, today } = basis;
  if (!isLastPayment(worked)) {
    // Before the last day, the FPS tells HMRC of the leaving only if the box is ticked.
    const { period } = payment.payroll.payment;
    const isNear = leavingDay <= (period?.end ?? paymentDate) && !isTooFarAhead(leavingDay, today);
    const label = t("createPayrollModal.finalPayment.label", { date });
    return isNear ? t("warnings.leaves", { label }) : null;
  }
  const paidUp = paidUpWarning(worked, t);
  if (paidUp) return paidUp;
  if (isLeaverPayOpen(worked)) return t("warnings.left", { date });
  return mayBeOwedHoliday(worked) ? t("warnings.leftHoliday", { date }) : null;
}

/**
 * Pay by weeks is for those up to the payday's, whichever blocks HMRC counts from 6 April. Monthly pay is for its calendar month, and
 * that of a quarter or a year can come at any time in it.
 */
function timePaidOn(payday: Day, freq: PayFrequency, periods = 1): DayRange | null {
  const weeks = WEEKS_IN_PERIOD[freq];
  if (weeks) return mondayWeeksTo(payday, weeks * periods);
  const isLonger = (MONTHS_IN_PERIOD[freq] ?? 1) > 1;
  // HMRC's months end on the 5th.
  const lastDay = isLonger ? addDays(periodRange(payday, freq).end, -5) : payday;
  return timeOfPay({ payrollType: freq }, lastDay, periods);
}

/** A salary that is paid early in a month can be for that month or for the one before. */
const canBeForMonthBefore = (payday: Day, payrollType: PayFrequency) =>
  payrollType in MONTHS_IN_PERIOD && payTimesOf(payday, { payrollType }).length > 1;

/**
 * Weeks and months rarely end together, and HMRC's periods don't tell which days are missing or paid twice. Only the employer
 * knows whether there was a week in hand.
 */
function newFrequencyWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, basis, usual, summary } = worked;
  const isChanged = Boolean(facts.payrollTypeHistory?.at(-1)?.effectiveFrom);
  // An extra payment can have the pay of the days until the new frequency starts.
  const last = facts.recentPayrolls.findLast((paid) => !paid.supplementary || hadBasicPay(paid));
  const [before, now] = [last?.period?.freq, normaliseFreq(facts.payrollType)];
  if (!isChanged || !last?.period || !before || !now || before === now) return null;
  if (row.supplementary || row.pal) return null;
  // Whoever types the pay knows of those days. A file has the hours of the new period.
  if (!row.hourLines && !hasUsualPay({ row, usual })) return null;
  const own = timePaidOn(basis.paymentDate, now, row.periodsCovered);
  if (!own) return null;
  const isMixed = before in MONTHS_IN_PERIOD !== now in MONTHS_IN_PERIOD;
  // Imported hours know their days, such as those of the week before. Beside a salary, they are overtime.
  const hoursUntil = isMixed && last.workingHours ? last.hoursPeriod?.end : undefined;
  const paidUntil = hoursUntil ?? timePaidOn(last.paymentDate, before)?.end ?? last.period.end;
  const between = { start: addDays(paidUntil, 1), end: addDays(own.start, -1) };
  if (between.start === own.start && !isMixed) return null;
  const isUnclear =
    canBeForMonthBefore(last.paymentDate, before) || canBeForMonthBefore(basis.paymentDate, now);
  const hasDays = !isUnclear && hasWorkIn(facts, between);
  // Nothing is paid twice beside a leave that replaces the whole pay.
  if (!hasDays && summary.basicPay <= 0) return null;
  const text = t("warnings.newFrequency", { date: formatDate(last.paymentDate) });
  if (!hasDays) return text;
  const days = daysText(employedDays(facts, between).employed);
  return `${text} ${t("warnings.newFrequencyDays", { days })}`;
}

export const employmentWarnings = {
  paidTwice: { steps: EVERYWHERE, textOf: paidTwiceWarning },
  otherRecord: { steps: EVERYWHERE, textOf: otherRecordWarning },
  neverPaid: { steps: ["review"], isAboutStarter: true, textOf: neverPaidWarning },
  started: { steps: EVERYWHERE, textOf: startedWarning },
  leaver: { steps: EVERYWHERE, textOf: leaverWarning },
  paidForLaterDays: { steps: EVERYWHERE, textOf: paidForLaterDaysWarning },
  newFrequency: { steps: EVERYWHERE, textOf: newFrequencyWarning },
} satisfies Warnings;
