/** Warnings about maternity, paternity and the other statutory leaves. */
import type { StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { MONTHS_IN_PERIOD } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { weekdayOf } from "@quorvex/rules/calendar/weeks";
import { patternOf, workingDaysBetween } from "@quorvex/rules/calendar/workingDays";
import { openingForTaxYear } from "@quorvex/rules/employment/openingYtd";
import { leaveOf } from "@quorvex/rules/pay/payment/employedDays";
import { sickHoursOf } from "@quorvex/rules/pay/payment/sickHours";
import { daysBesideLeave, timeOfPay, usualPayOn } from "@quorvex/rules/pay/payment/usualPayOn";
import { poundsOf } from "@quorvex/rules/money/pounds";
import { assumedPaidBefore } from "@quorvex/rules/statutory/leaveDays";
import { LEAVE_TYPES, type LeaveType, STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { absencesFromRecord } from "@quorvex/rules/statutory/sickAbsences";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney, formatPence } from "../../../shared/formats/money.ts";
import { weekdaysOfRecord } from "../../../shared/holiday/workingWeek.ts";
import { isTypedWith } from "../payment/advice.ts";
import { hasUsualPay } from "../payment/followRecord.ts";
import { type LeaveCard, leaveCardsOf } from "../payment/leaveCards.ts";
import {
  hasAssumedPay,
  hasLeaveIn,
  hasWorkIn,
  isForOtherDays,
  payTimesOf,
  REPLACING,
  timesOfEarlier,
} from "../payment/payTimes.ts";
import {
  type Earlier,
  type Facts,
  hadBasicPay,
  ordinaryPayrolls,
  paydayPayrolls,
} from "../payment/runRow.ts";
import { daysText, shortRange } from "../payment/shortRange.ts";
import type { T } from "../texts.ts";
import { onlyPaymentWarning } from "./basicPay.ts";
import { isLeaverPayOpen } from "./employment.ts";
import { type CalculatedRow, EVERYWHERE, type Warnings, type WarningText } from "./warning.ts";

/** The leaves that this payment pays on top of the salary or the hours. */
function paidOnTop({ summary }: CalculatedRow) {
  const codes = summary.statutoryLines.map(({ code }) => code);
  return LEAVE_TYPES.flatMap((type) => {
    const code = codes.find((one) => one.toLowerCase() === type.key);
    return code && !type.replacesSalary ? [{ type, code }] : [];
  });
}

/**
 * What the last monthly salary has lost, maybe for a leave of two weeks: its pay goes by tax months, and has a rest for this one.
 * A second block has its own days. The record gives it those right after the first, which the last payment would have paid.
 */
function loweredBefore({ key, maxWeeks }: LeaveType, worked: CalculatedRow, t: T): string[] {
  const last = paydayPayrolls(worked.facts).at(-1);
  const { salary, usualSalary = 0 } = last?.typedPay ?? {};
  const { freq = "", end = "" } = last?.period ?? {};
  const { from = "" } = worked.payment.payroll.payment.statutoryPaid?.[key] ?? {};
  if (!last?.statutoryPaid?.[key] || !(freq in MONTHS_IN_PERIOD) || maxWeeks > 2) return [];
  if (from <= end || salary === undefined || salary >= usualSalary) return [];
  const [date, amount] = [formatDate(last.paymentDate), formatMoney(usualSalary - salary)];
  return [t("warnings.loweredBefore", { date, amount })];
}

/** Most employers pay either the leave or the salary. */
function leaveOnTopWarning(worked: CalculatedRow, t: T): string | null {
  const { summary } = worked;
  const [onTop] = paidOnTop(worked);
  return onTop && summary.basicPay > 0 && hasUsualPay(worked) && !isLeaverPayOpen(worked)
    ? [
        t("warnings.leaveOnTop", { code: onTop.code }),
        ...loweredBefore(onTop.type, worked, t),
      ].join(" ")
    : null;
}

/**
 * A leave that is paid on top of the salary isn't paid for a week with sick pay (SI 2002/2822 reg. 18, SI 2014/3051 regs. 14
 * and 26, SI 2020/233 reg. 9). Only the clerk knows whether the employee was ill.
 */
function sickOnLeaveWarning(worked: CalculatedRow, t: T): string | null {
  const { sickDays = [], statutoryPaid } = worked.payment.payroll.payment;
  const twice = paidOnTop(worked).find(({ type }) => {
    const paid = statutoryPaid?.[type.key];
    return sickDays.some(
      ({ day, outcome }) => outcome === "paid" && paid && day >= paid.from && day <= paid.to,
    );
  });
  return twice ? t("warnings.sickOnLeave", { code: twice.code }) : null;
}

/** A file has the hours of one payment, and says nothing of earlier ones. */
const hasHoursFromFile = ({ row }: CalculatedRow) =>
  row.salaryType === "hourly" && Boolean(row.hourLines);

/**
 * Beside a leave that is paid on top, `leaveOnTop` asks about the usual pay, so that the clerk thinks of late ones too. Later
 * weeks of such a leave have no days of their own in the record.
 */
function isAskedAbout(key: StatutoryLeaveType, worked: CalculatedRow): boolean {
  const isFirst = !worked.facts.recentPayrolls.some(({ statutoryPaid }) => statutoryPaid?.[key]);
  return STAT_TYPES[key].replacesSalary || (isFirst && hasHoursFromFile(worked));
}

/** True if the payment had the leave up to the end of its period. Weeks that were added later may have been paid as salary. */
function wasLeaveKnown({ statutoryPaid, period }: Earlier, key: StatutoryLeaveType): boolean {
  const paid = statutoryPaid?.[key];
  return paid !== undefined && paid.to >= (period?.end ?? "");
}

const paysSalary = (one: Earlier) => hadBasicPay(one) && one.basicPay !== 0;

/**
 * What the first payment of a leave has asked, if it had no basic pay to take anything off. The first salary after the leave asks
 * again.
 */
function askedWithoutPay({ facts, summary, payment }: CalculatedRow) {
  const all = paydayPayrolls(facts);
  const isAfterLeave = summary.basicPay > 0 && !payment.payroll.payment.statutoryPaid;
  // Days worked during the leave have their pay beside the leave's.
  const index = all.findLastIndex((one) => paysSalary(one) && !one.statutoryPaid) + 1;
  const first = all[index];
  const leaves = isAfterLeave && first && !paysSalary(first) ? first.statutoryPaid : null;
  return REPLACING.map(({ key }) => ({
    key,
    from: leaves?.[key]?.from,
    paid: all.slice(0, index),
    advice: "warnings.notTakenOff" as const,
  }));
}

/** A leave that was entered after paydays, whose payments may have been for days of the leave. */
function lateLeaveOf(worked: CalculatedRow) {
  const { facts, basis } = worked;
  const due = leaveCardsOf(worked, basis.paymentDate).map((card) => ({
    key: card.key,
    from: card.due.from,
    paid: paydayPayrolls(facts),
    advice: "warnings.afterLeave" as const,
  }));
  for (const { key, from, paid, advice } of [...askedWithoutPay(worked), ...due]) {
    if (!from || !isAskedAbout(key, worked)) continue;
    const payments = paid.filter(
      (one) =>
        hadBasicPay(one) &&
        !wasLeaveKnown(one, key) &&
        timesOfEarlier(one).some(
          ({ start, end }) =>
            workingDaysBetween(from > start ? from : start, end, patternOf(facts)).length > 0,
        ),
    );
    const [first, last] = [payments.at(0), payments.at(-1)];
    if (!first || !last) continue;
    const text = {
      from: formatDate(from),
      count: payments.length,
      first: formatDate(first.paymentDate),
      payday: formatDate(last.paymentDate),
    };
    return { key, text, advice };
  }
  return null;
}

/** True if `hours` names the days of the hours already. */
function hasSickHours(worked: CalculatedRow): boolean {
  const { salaryType, workingHours, hoursBeforeReduce } = worked.row;
  const hours = salaryType === "hourly" ? (hoursBeforeReduce ?? workingHours) : null;
  return (
    Boolean(hours) &&
    sickHoursOf(worked.facts, worked.payment.payroll.payment, worked.row.hourlyPrice ?? 0).hours > 0
  );
}

/** A leave can have ended earlier than a payment paid it. Without its record, the payrolls tell which days they paid as leave. */
const NO_LEAVES: Partial<Facts> = Object.fromEntries(
  LEAVE_TYPES.map(({ record }) => [record, undefined]),
);

/** True if nobody changed what the system had worked out for the payday's own week or month. */
function hadPayOfOwnTime(paid: Earlier, facts: Facts): boolean {
  const { typedPay, paymentDate, periodsCovered, workingHours, dayPay } = paid;
  if (dayPay || workingHours === undefined)
    return typedPay !== undefined && typedPay.salary === undefined;
  // Hours beside a leave count as typed, as they aren't the record's.
  const hours = paid.hoursBeforeReduce ?? workingHours;
  return [facts, { ...facts, ...NO_LEAVES }].some(
    (then) => hours === (usualPayOn(then, paymentDate, periodsCovered).workingHours ?? 0),
  );
}

/** True if the payday's own week or month has no working day outside the leave. */
function hasNoPayBesideLeave(facts: Facts, payday: Day, periods: number): boolean {
  return daysBesideLeave(facts, payday, periods)?.worked === 0;
}

/**
 * True if the question below was asked before, and the pay was left as it was: it is the same with this payment. Whoever
 * overlooked that a part of the pay was missing is asked again when there is none.
 */
function isOwnTimePaid(facts: Facts, isNone: boolean): boolean {
  const asked = paydayPayrolls(facts).filter(
    ({ statutoryPaid, paymentDate, periodsCovered }) =>
      REPLACING.some(({ key }) => statutoryPaid?.[key]) &&
      isForOtherDays(facts, paymentDate, periodsCovered),
  );
  const isAnswered = asked.some(
    ({ paymentDate, periodsCovered }) =>
      !isNone || hasNoPayBesideLeave(facts, paymentDate, periodsCovered),
  );
  return isAnswered && asked.every((paid) => hadPayOfOwnTime(paid, facts));
}

/** Beside a leave, the usual pay is worked out for the payday's own week or month. */
function payBesideLeaveWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, basis } = worked;
  const { periodsCovered: periods } = row;
  const [own] = payTimesOf(basis.paymentDate, facts, periods);
  const isNone = hasNoPayBesideLeave(facts, basis.paymentDate, periods);
  const isAsked =
    own &&
    hasAssumedPay(worked) &&
    hasLeaveIn(facts, basis.paymentDate, periods) &&
    isForOtherDays(facts, basis.paymentDate, periods) &&
    !isOwnTimePaid(facts, isNone) &&
    // Another question about the same pay is enough.
    !isLeaverPayOpen(worked) &&
    !onlyPaymentWarning(worked, t) &&
    !hasSickHours(worked);
  if (!isAsked) return null;
  const days = shortRange(own.start, own.end);
  const text = t(isNone ? "warnings.noPayBesideLeave" : "warnings.payBesideLeave", { days });
  // Either this payment has too little, or the last one had too much. Of several, one had too much in any case.
  const late = lateLeaveOf(worked);
  if (late?.text.count !== 1) return text;
  return `${text} ${t("warnings.orLateLeave", late.text)} ${t(late.advice)}`;
}

/** The usual pay beside a leave is a part by working days, which nobody has entered. */
function weekdaysWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, basis } = worked;
  const beside = daysBesideLeave(facts, basis.paymentDate, row.periodsCovered);
  return beside?.days.length && hasAssumedPay(worked) && weekdaysOfRecord(facts).length === 0
    ? t("warnings.weekdays")
    : null;
}

function lateLeaveWarning(worked: CalculatedRow, t: T): WarningText | null {
  const late = isLeaverPayOpen(worked) ? null : lateLeaveOf(worked);
  if (!late || (late.text.count === 1 && payBesideLeaveWarning(worked, t))) return null;
  const type = t(`createPayrollModal.statMenu.types.${STAT_TYPES[late.key].record}`);
  return {
    text: `${t("warnings.lateLeave", { ...late.text, type })} ${t(late.advice)}`,
    advice: { about: `lateLeave ${late.key} ${late.text.from}`, changes: [] },
  };
}

/** True if the review asks what an earlier payment has paid for days of a leave. */
export function isLateLeaveAskedAbout(worked: CalculatedRow, t: T): boolean {
  const isAsked = lateLeaveWarning(worked, t) ?? payBesideLeaveWarning(worked, t);
  return isAsked !== null && lateLeaveOf(worked) !== null;
}

/** The usual pay of these days was left out when their paydays came. Whoever typed a full salary beside the leave has paid them. */
function daysWithoutPay(days: readonly Day[], { facts, basis, row }: CalculatedRow): Day[] {
  const own = timeOfPay(facts, basis.paymentDate, row.periodsCovered);
  const weekdays = patternOf(facts);
  const isPaid = (day: Day) =>
    facts.recentPayrolls.some((paid) => {
      const { salary = 0, usualSalary = Infinity } = paid.typedPay ?? {};
      const time = timeOfPay(facts, paid.paymentDate, paid.periodsCovered);
      return salary >= usualSalary && time && day >= time.start && day <= time.end;
    });
  const before = days.filter((day) => own && day < own.start && !isPaid(day));
  return before.some((day) => weekdays.includes(weekdayOf(day))) ? before : [];
}

/** True if somebody has typed less than the usual salary, maybe because of a leave that is paid on top of it. */
function isSalaryLowered(payday: Day, facts: Facts): boolean {
  const paid = ordinaryPayrolls(facts).find(({ paymentDate }) => paymentDate === payday);
  const { salary = Infinity, usualSalary = 0 } = paid?.typedPay ?? {};
  return salary < usualSalary;
}

/** A leave that ended earlier or began later than planned, after a payday had paid it. */
function overpaidLeaveWarning(worked: CalculatedRow, t: T): WarningText[] {
  const overpaid = (worked.payment.payroll.payment.overpaidLeave ?? []).filter(
    ({ pence }) => pence > 0,
  );
  const all = poundsOf(overpaid.reduce((sum, { pence }) => sum + pence, 0));
  if (overpaid.length === 0) return [];
  const texts = overpaid.map(({ type, payday, days, pence }) =>
    t("warnings.overpaidLeave", {
      payday: formatDate(payday),
      amount: formatPence(pence),
      type: t(`createPayrollModal.statMenu.types.${STAT_TYPES[type].record}`),
      days: daysText(days),
    }),
  );
  const advice = { about: `overpaidLeave ${all}`, changes: [{ salary: -all }] };
  const found: WarningText[] = isTypedWith(worked, -all) ? [] : [{ text: texts.join(" "), advice }];
  const replaced = overpaid.flatMap(({ type, days }) =>
    STAT_TYPES[type].replacesSalary ? days : [],
  );
  const lowered = overpaid.flatMap(({ type, payday, days }) =>
    !STAT_TYPES[type].replacesSalary && isSalaryLowered(payday, worked.facts) ? days : [],
  );
  const owedFor = (otherDays: readonly Day[], name: "payForOtherDays" | "payIfTakenOff") => {
    const text = t(`warnings.${name}`, { otherDays: daysText(otherDays) });
    const about = `${name} ${otherDays.at(-1)} ${otherDays.length}`;
    return otherDays.length > 0 ? [{ text, advice: { about, changes: [] } }] : [];
  };
  // Whoever types pay after the button has taken something off is asked about that again.
  return [
    ...owedFor(daysWithoutPay(replaced, worked), "payForOtherDays"),
    ...owedFor(lowered, "payIfTakenOff"),
    ...found,
  ];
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

/** The leaves in the first payment here of somebody whose opening figures have no pay for them. */
function leavesOfMover(worked: CalculatedRow): LeaveCard[] {
  const { facts, basis } = worked;
  const isMover = facts.starterType?.source === "existing" && facts.recentPayrolls.length === 0;
  return isMover
    ? leaveCardsOf(worked, basis.paymentDate).filter(
        ({ key }) => !assumedPaidBefore(key, {}, facts),
      )
    : [];
}

function paidFromText({ key, due: { from, pence } }: LeaveCard, t: T): string {
  const type = t(`createPayrollModal.statMenu.types.${STAT_TYPES[key].record}`);
  return t("warnings.leaveFromStart", { type, from: formatDate(from), amount: formatPence(pence) });
}

/** The previous software may have paid a leave that began by its last payday. HMRC needs the sum, also if the days are right. */
function noOpeningLeavePayWarning(worked: CalculatedRow, t: T): string[] {
  const { facts, basis } = worked;
  const opening = openingForTaxYear(facts, basis.paymentDate);
  const lastPaid = toYmd(opening?.lastPayDate);
  return leavesOfMover(worked)
    .filter(({ due: { leaveStart } }) => lastPaid && leaveStart && leaveStart <= lastPaid)
    .map((card) => {
      const paidBefore = toYmd(facts[STAT_TYPES[card.key].record]?.paidBefore) ?? "";
      const advice =
        paidBefore >= taxYearOf(basis.paymentDate).start
          ? t("warnings.leavePaidBefore", { date: formatDate(paidBefore) })
          : t("warnings.leavePaidToDate");
      return `${paidFromText(card, t)} ${advice}`;
    });
}

/** Whoever moves here in April has no opening figures: the previous software may have paid a leave up to then. */
function leaveFromBeforeWarning(worked: CalculatedRow, t: T): string[] {
  const { row, facts, basis } = worked;
  if (openingForTaxYear(facts, basis.paymentDate)) return [];
  const [own] = payTimesOf(basis.paymentDate, facts, row.periodsCovered);
  const { start } = own ?? taxYearOf(basis.paymentDate);
  return leavesOfMover(worked)
    .filter(({ key, due: { from } }) => {
      const isEntered = toYmd(facts[STAT_TYPES[key].record]?.paidBefore) !== null;
      return !isEntered && from && from < start;
    })
    .map((card) => `${paidFromText(card, t)} ${t("warnings.leavePaidUpTo")}`);
}

/** The first weeks are paid at 90% of average earnings, and the previous software has paid a part of these. */
function shortEarningsWarning(worked: CalculatedRow, t: T): string[] {
  const { facts, basis } = worked;
  if (facts.starterType?.source !== "existing") return [];
  return leaveCardsOf(worked, basis.paymentDate).flatMap(({ key, due: { from, leaveStart } }) => {
    const { record, earningsWeeks } = STAT_TYPES[key];
    const isShort = earningsWeeks > 0 && facts[record]?.awe?.method === "history-short";
    const type = t(`createPayrollModal.statMenu.types.${record}`);
    return isShort && from === leaveStart ? [t("warnings.shortEarnings", { type })] : [];
  });
}

/** ERA 1996 ss. 73 and 75B, with the regulations made under them. */
const WEEKS_OF_LEAVE = 52;

type Question = "leaveEnded" | "leaveEndedEarly" | "leaveEndedSickness";

interface EndedLeave extends DayRange {
  type: LeaveType;
  question: Question;
}

/** What is asked after a leave. Null if nothing is: somebody entered its last day, and so knows what follows. */
function questionAfter(
  { start, end }: DayRange,
  { key, record, maxWeeks }: LeaveType,
  facts: Facts,
): Question | null {
  // Such a leave can be one week of an illness.
  if (key === "sncp") {
    const absences = absencesFromRecord(facts.statutorySickPay);
    const isSickBefore = absences.some(({ end: last }) => last === addDays(start, -1));
    return isSickBefore ? "leaveEndedSickness" : null;
  }
  if (addDays(end, 1) === addDays(start, maxWeeks * 7)) return "leaveEnded";
  // Parents end it early to share the rest.
  const isShared = facts.sharedParentalPay?.status === true;
  return facts[record]?.endDate || isShared ? null : "leaveEndedEarly";
}

/**
 * A leave after which only the employer knows whether somebody is back. Statutory pay ends after 39 weeks, but maternity and adoption
 * leave can last 52, and the rest of it is unpaid. Whoever isn't back before is due all 39.
 */
export function endedLeaveOf(worked: CalculatedRow): EndedLeave | null {
  const { row, facts, summary, basis } = worked;
  if (row.supplementary || row.pal) return null;
  const [own] = payTimesOf(basis.paymentDate, facts);
  if (!own) return null;
  const { start, end } = own;
  const last = paydayPayrolls(facts).at(-1);
  const dayBefore = addDays(start, -1);
  // Paid on 31 July because 1 August is a Saturday, and then on 1 September: August has no payday.
  const lastPaid = (last && timesOfEarlier(last)[0]?.end) ?? dayBefore;
  const paidUntil = lastPaid < dayBefore ? lastPaid : dayBefore;
  for (const type of [STAT_TYPES.smp, STAT_TYPES.sap, STAT_TYPES.sncp]) {
    const paid = leaveOf(type, facts);
    const question = paid && questionAfter(paid, type, facts);
    // Without pay, a leave that ended early still goes on.
    const isOpen = summary.basicPay ? hasUsualPay(worked) : question === "leaveEndedEarly";
    if (!question || !isOpen) continue;
    // A leave can end just before a weekend, and then the time before this one had no pay either.
    const between = { start: addDays(paid.end, 1), end: paidUntil };
    const isFirst = paid.end < end && !hasWorkIn(facts, between);
    // Neonatal care leave ends with its pay, and `payAgain` asks after later payments.
    const mayGoOn =
      type.key === "sncp"
        ? last?.statutoryPaid?.sncp
        : addDays(paid.start, WEEKS_OF_LEAVE * 7) > start;
    // Whoever is back was paid.
    const goesOn = paid.end < start && mayGoOn && last && !hadBasicPay(last);
    if (isFirst || goesOn) return { ...paid, type, question };
  }
  return null;
}

function leaveEndedWarning(worked: CalculatedRow, t: T): string | null {
  const ended = endedLeaveOf(worked);
  if (!ended) return null;
  const { start, end, type, question } = ended;
  return t(`warnings.${question}`, {
    type: t(`createPayrollModal.statMenu.types.${type.record}`),
    date: formatDate(end),
    weeks: type.maxWeeks,
    lastSick: formatDate(addDays(start, -1)),
  });
}

export const leaveWarnings = {
  leaveOnTop: { steps: EVERYWHERE, textOf: leaveOnTopWarning },
  sickOnLeave: { steps: EVERYWHERE, textOf: sickOnLeaveWarning },
  payBesideLeave: { steps: EVERYWHERE, textOf: payBesideLeaveWarning },
  weekdays: { steps: EVERYWHERE, textOf: weekdaysWarning },
  lateLeave: { steps: EVERYWHERE, textOf: lateLeaveWarning },
  overpaidLeave: { steps: EVERYWHERE, textOf: overpaidLeaveWarning },
  leaveGoesOn: { steps: EVERYWHERE, textOf: leaveGoesOnWarning },
  leaveFromBefore: { steps: EVERYWHERE, textOf: leaveFromBeforeWarning },
  noOpeningLeavePay: { steps: EVERYWHERE, isAboutStarter: true, textOf: noOpeningLeavePayWarning },
  shortEarnings: { steps: EVERYWHERE, textOf: shortEarningsWarning },
  leaveEnded: { steps: EVERYWHERE, textOf: leaveEndedWarning },
} satisfies Warnings;
