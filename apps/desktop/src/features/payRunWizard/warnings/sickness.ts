/** Warnings about sick days whose pay the system can't settle alone. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { SettledSickDay, SickDayOutcome } from "@quorvex/contracts/statutoryPay";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { weekdayOf } from "@quorvex/rules/calendar/weeks";
import { patternOf } from "@quorvex/rules/calendar/workingDays";
import { penceOf, poundsOf } from "@quorvex/rules/money/pounds";
import { sickDaysAtMove, unpaidSickPay } from "@quorvex/rules/pay/payment/absencePay";
import {
  employedDays,
  isOnLeave,
  isSickWithoutPay,
  leaveOf,
  replacingLeaves,
} from "@quorvex/rules/pay/payment/employedDays";
import { sickTimeOf } from "@quorvex/rules/pay/payment/sickHours";
import { LEAVE_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { coveredBy, extraPayrollOf, payrollOf } from "@quorvex/rules/statutory/paidPeriods";
import { settledDays } from "@quorvex/rules/statutory/settledSickDays";
import { absencesFromRecord, isSickIn } from "@quorvex/rules/statutory/sickAbsences";
import { limitDaysUpTo, sickWarningsOn } from "@quorvex/rules/statutory/sickWarnings";
import { weekdaysOn } from "@quorvex/rules/statutory/sickWeeklyRate";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatPence } from "../../../shared/formats/money.ts";
import { sickWarningText } from "../../statutoryForms/sickWarningText.ts";
import { advisedPay, isTypedWith } from "../payment/advice.ts";
import { daysByRecord } from "../payment/daysByRecord.ts";
import { hasUsualPay } from "../payment/followRecord.ts";
import { type Facts, hadBasicPay, ordinaryPayrolls } from "../payment/runRow.ts";
import { shortRange, sickDaysText } from "../payment/shortRange.ts";
import { sicknessWaitsFrom } from "../payment/sickDaysWait.ts";
import type { T } from "../texts.ts";
import { isLateLeaveAskedAbout } from "./leave.ts";
import { type CalculatedRow, EVERYWHERE, type Warnings, type WarningText } from "./warning.ts";

const sumOf = (amounts: readonly (number | undefined)[]) =>
  amounts.reduce<number>((sum, pence = 0) => sum + pence, 0);

const sspOf = (days: readonly SettledSickDay[]) => sumOf(days.map(({ sspPence }) => sspPence));

const textOf = (days: readonly SettledSickDay[], worked: CalculatedRow) =>
  sickDaysText(
    days.map(({ day }) => day),
    worked,
  );

/** The sick days before the payment's own period with which it does this. */
function earlierDays({ payment }: CalculatedRow, wanted: SickDayOutcome): SettledSickDay[] {
  const { sickDays = [], period } = payment.payroll.payment;
  return sickDays.filter(({ day, outcome }) => outcome === wanted && day < (period?.start ?? ""));
}

/** Sick pay ends with the employment, and where maternity or adoption pay begins. */
function assumedUntil(facts: Facts, { start, end }: DayRange): Day {
  const leaves = LEAVE_TYPES.flatMap((type) => {
    const leave = type.replacesSalary ? leaveOf(type, facts) : null;
    return leave ? addDays(leave.start, -1) : [];
  });
  const ends = [leavingDayOf(facts) ?? end, ...leaves].filter((day) => day >= start && day < end);
  return ends.toSorted()[0] ?? end;
}

function stillSickWarning({ facts, payment, basis }: CalculatedRow, t: T): string | null {
  const { sickPay: sick, sickDays = [] } = payment.payroll.payment;
  // Late sick pay of somebody who has left assumes nothing.
  if (!sick || !sickDays.some(({ day }) => day >= sick.period.start)) return null;
  const found = sickWarningsOn(basis.today, sick, facts.statutorySickPay);
  if (!found.includes("SSP_OPEN_ABSENCE_ASSUMED")) return null;
  return t("sickness.assumed", { date: formatDate(assumedUntil(facts, sick.period)) });
}

/** Said once, with the payment that pays the last day. Its warning comes back with every later sickness. */
function limitReachedWarning({ facts, payment }: CalculatedRow, t: T): string | null {
  const { sickPay: sick, sickDays = [] } = payment.payroll.payment;
  if (!sick?.warnings.includes("SSP_LIMIT_REACHED")) return null;
  const last = limitDaysUpTo(sick, facts.statutorySickPay);
  const isNow = sickDays.some(({ day, outcome }) => outcome === "paid" && last.includes(day));
  return isNow ? sickWarningText("SSP_LIMIT_REACHED", t.language) : null;
}

/** The sick days for which a leave leaves too little salary. Later payments of the leave don't repeat them. */
function waitingForSalary(worked: CalculatedRow): SettledSickDay[] {
  const { facts, payment } = worked;
  const isLeave = replacingLeaves(payment.payroll.payment).length > 0;
  if (!isLeave || payment.effects.isFinal) return [];
  const waiting = earlierDays(worked, "open").filter(({ sspPence }) => sspPence);
  const before = ordinaryPayrolls(facts).at(-1)?.sickDays ?? [];
  const isKnown = before.some(({ day, outcome }) => day === waiting[0]?.day && outcome === "open");
  return isKnown ? [] : waiting;
}

function sicknessWaitsWarning(worked: CalculatedRow, t: T): string | null {
  const from = sicknessWaitsFrom(worked.facts, worked.payment);
  if (from) return t("sickness.waits", { date: formatDate(from) });
  const later = waitingForSalary(worked);
  return later.length > 0 ? t("sickness.waitsForSalary", { days: textOf(later, worked) }) : null;
}

/** True if the hours of a file leave room for the sick days: they are what was worked. Typed hours can be anything. */
function wereHoursLess(day: Day, days: readonly Day[], { row, facts }: CalculatedRow): boolean {
  const { hoursTotal } = facts;
  const paid = [
    ...(row.hourLines ? [{ range: row.hoursPeriod, hours: row.workingHours }] : []),
    ...ordinaryPayrolls(facts)
      .filter(({ hoursPeriod, timesheetImportId }) => hoursPeriod ?? timesheetImportId)
      .map((earlier) => ({
        range: earlier.hoursPeriod ?? coveredBy(earlier),
        hours: earlier.workingHours,
      })),
  ];
  const includes = (range: DayRange | null | undefined, one: Day) =>
    range !== null && range !== undefined && one >= range.start && one <= range.end;
  const { range, hours } = paid.find((one) => includes(one.range, day)) ?? {};
  if (!range || !hours || !hoursTotal) return false;
  const sick = days.filter((one) => includes(range, one)).length;
  return hours + (hoursTotal * sick) / employedDays(facts, range).all.length <= hoursTotal + 0.01;
}

/** A salary that was paid for late sick days comes off by itself. Typed hours may leave those days out or not. */
function lateSickHoursWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, payment } = worked;
  const { recentPayrolls } = facts;
  const lastPayday = ordinaryPayrolls(facts).at(-1)?.paymentDate ?? "";
  const isHourly = row.salaryType === "hourly";
  // `hours` says by how much the usual hours are too many. Beside a leave there can be none.
  const hasHours = Boolean(row.workingHours || row.hoursBeforeReduce);
  const isReduced = isHourly && hasHours && hasUsualPay(worked);
  const time = sickTimeOf(payment.payroll.payment);
  const days = earlierDays(worked, "paid").filter(({ day, takenPence }) => {
    const extra = extraPayrollOf(day, recentPayrolls);
    const payer = extra ?? payrollOf(day, recentPayrolls);
    if (!payer || takenPence !== undefined) return false;
    // Payrolls of earlier releases don't tell whether their hours were typed, so `hours` doesn't know them.
    const isKnown = payer.typedPay && payer.typedPay.workingHours === undefined;
    const isAfterPayday = day > lastPayday && day > (extra?.paymentDate ?? "");
    // The usual hours were for these days too. Only if the pay is still by the hour, `hours` knows them.
    if (isAfterPayday && (isHourly || !isKnown)) return false;
    // These days have waited for this payment.
    if (isHourly && time && day >= time.start && payer.sickDaysWait) return false;
    const hadHours = payer.typedPay?.salary === undefined && !payer.dayPay && hadBasicPay(payer);
    return hadHours && !(isReduced && isKnown);
  });
  const all = days.map(({ day }) => day);
  const named = days.filter(({ day }) => !wereHoursLess(day, all, worked));
  return named.length > 0 ? t("sickness.lateHours", { days: textOf(named, worked) }) : null;
}

/** Days that only the clerk can settle. They are named once. */
function sickDaysByHand(worked: CalculatedRow, t: T): WarningText[] {
  const { facts } = worked;
  const [today, payrolls] = [patternOf(facts), facts.recentPayrolls];
  // Their sick pay follows from the working days of that time, which the absence can have as its own.
  const hasNewWeekdays = ({ day, sspPence }: SettledSickDay) =>
    sspPence === undefined &&
    [today, weekdaysOn(day, payrolls) ?? today].some((days) => !days.includes(weekdayOf(day)));
  const named = earlierDays(worked, "named");
  const [unsure, others] = [
    named.filter(hasNewWeekdays),
    named.filter((one) => !hasNewWeekdays(one)),
  ];
  const found: WarningText[] = [];
  if (unsure.length > 0) {
    const days = textOf(unsure, worked);
    found.push({ text: t("sickness.newWorkingDays", { days }) });
  }
  const pence = sspOf(others);
  if (others.length > 0) {
    const params = { days: textOf(others, worked), ssp: formatPence(pence) };
    const parts = { detail: t("sickness.byHand", params), advice: t("sickness.byHandAdvice") };
    // The program doesn't know the pay for them.
    const about = `sickDaysByHand ${others.at(-1)?.day} ${others.length}`;
    const text = `${parts.detail} ${parts.advice}`;
    found.push({ text, pence, parts, advice: { about, changes: [] } });
  }
  return found;
}

/** On the first payment here. The sickness began under the previous software, which may have paid these days. */
function sickAtMoveWarning({ row, facts, basis }: CalculatedRow, t: T): string | null {
  if (row.pal) return null;
  const days = sickDaysAtMove(facts, basis.paymentDate);
  return days.length > 0
    ? t("sickness.atMove", { days: sickDaysText(days, { facts, basis }) })
    : null;
}

/** Sick days that neither this payment nor a later one pays: a payment after leaving has no sick pay. */
function unpaidDaysOfLeaver(worked: CalculatedRow): { pence: number; days: Day[] } {
  const { row, facts, payment, basis } = worked;
  if (row.pal) {
    const { sspPence = 0, paidDays = [] } = unpaidSickPay(facts, basis.paymentDate) ?? {};
    return { pence: sspPence, days: paidDays };
  }
  const waiting = payment.effects.isFinal
    ? earlierDays(worked, "open").filter(({ day }) => isSickWithoutPay(day, facts))
    : [];
  return { pence: sspOf(waiting), days: waiting.map(({ day }) => day) };
}

function unpaidSickPayWarning(worked: CalculatedRow, t: T): WarningText | null {
  if (worked.row.sickPay || worked.row.supplementary) return null;
  const { pence, days } = unpaidDaysOfLeaver(worked);
  const params = { amount: formatPence(pence), days: sickDaysText(days, worked) };
  return pence > 0 ? { text: t("sickness.notPaid", params), pence } : null;
}

/** A payment that was made after the sickness had begun would have taken the day off, if it had been recorded. */
function wasRecordedLate(day: Day, { recentPayrolls, statutorySickPay }: Facts): boolean {
  const payer = payrollOf(day, recentPayrolls);
  const madeOn = toYmd(payer?.createdAt) ?? "";
  const thatDay = { start: day, end: day };
  return (
    !payer?.sickDaysWait &&
    absencesFromRecord(statutorySickPay).some(
      (absence) => isSickIn(thatDay, absence) && absence.start <= madeOn,
    )
  );
}

/**
 * In pence, without what buttons have added. 0 if nobody typed the salary: it can also be the part that is worked out for the month in
 * which a leave ended, which the stored `typedPay` has too.
 */
function typedSalaryOf(worked: CalculatedRow): number {
  const { row } = worked;
  if (row.salaryType !== "fixed" || hasUsualPay(worked)) return 0;
  return penceOf(row.salary) - penceOf(advisedPay(row).salary);
}

/** Lawful, as the salary was overpaid, but nobody expects to be paid so little. `sickDaysOffTypedSalary` names a typed salary. */
function lateSickDaysWarning(worked: CalculatedRow, t: T): WarningText | null {
  const { facts, summary } = worked;
  if (typedSalaryOf(worked) > 0) return null;
  const late = earlierDays(worked, "paid").filter(
    ({ day, takenPence }) => takenPence && wasRecordedLate(day, facts),
  );
  const pence = sumOf(late.map(({ takenPence }) => takenPence));
  if (pence * 2 <= penceOf(summary.basicPay)) return null;
  const params = { amount: formatPence(pence), days: textOf(late, worked) };
  return { text: t("sickness.recordedLate", params), pence };
}

/** The sick days come off a typed salary too, and whoever typed it may have left them out. */
function sickDaysOffTypedSalary(worked: CalculatedRow, t: T): WarningText | null {
  const { sickDays = [] } = worked.payment.payroll.payment;
  const typed = typedSalaryOf(worked);
  const taken = sickDays.filter(({ takenPence }) => takenPence);
  if (typed === 0 || taken.length === 0) return null;
  const pence = sumOf(taken.map(({ takenPence }) => takenPence));
  const off = formatPence(pence);
  const left = formatPence(Math.max(0, typed - pence));
  const text = t("sickness.offTypedSalary", { off, left });
  const params = { typed: formatPence(typed), amount: off };
  return {
    text: `${text} ${t("sickness.typeInstead", params)}`,
    pence,
    advice: {
      about: `takenOffTyped ${typed} ${taken.at(-1)?.day} ${taken.length}`,
      changes: [{ salary: poundsOf(pence) }],
    },
  };
}

/**
 * Days that an earlier payment counted as sickness, or asked the clerk to settle, and the record doesn't have any more. What a
 * payment took off the usual salary for them is known. Otherwise only the clerk knows their pay.
 */
function endedSicknessWarning(worked: CalculatedRow, t: T): WarningText[] {
  const { facts, payment } = worked;
  const { sickDays = [] } = payment.payroll.payment;
  const leavingDay = leavingDayOf(facts);
  const removed = sickDays.filter(({ outcome }) => outcome === "removed");
  const isKnown = ({ day, owedPence }: SettledSickDay) =>
    owedPence !== undefined &&
    payrollOf(day, facts.recentPayrolls)?.typedPay?.salary === undefined &&
    (!leavingDay || day <= leavingDay) &&
    !isOnLeave(day, facts);
  // The company paid the salary as usual, and the sick pay was a part of it.
  const { taken } = settledDays(facts.recentPayrolls);
  const wasInSalary = ({ day }: SettledSickDay) =>
    !taken.has(day) && payrollOf(day, facts.recentPayrolls)?.dayPay !== undefined;
  const isLeaveAsked = removed.length > 0 && isLateLeaveAskedAbout(worked, t);
  const known = removed.filter(isKnown);
  const others = removed.filter(
    (one) => !isKnown(one) && !wasInSalary(one) && !(isLeaveAsked && isOnLeave(one.day, facts)),
  );
  const found: WarningText[] = [];
  const pence = sumOf(known.map(({ owedPence }) => owedPence));
  if (pence > 0 && !isTypedWith(worked, poundsOf(pence))) {
    const params = { days: textOf(known, worked), amount: formatPence(pence) };
    const advice = { about: `endedSickness ${pence}`, changes: [{ salary: poundsOf(pence) }] };
    found.push({ text: t("sickness.removedOwed", params), pence, advice });
  }
  if (others.length > 0) {
    found.push({ text: t("sickness.removed", { days: textOf(others, worked) }) });
  }
  return found;
}

/** The sickness was entered or changed after the holiday, whose pay can have been typed. */
function sickOnHolidayWarning({ row, facts }: CalculatedRow, t: T): string | null {
  const { from = "", to = "", days } = row.holiday ?? {};
  const count = daysByRecord(row, facts);
  if (count === null || count === days) return null;
  const range = shortRange(from, to);
  return count === 0
    ? t("sickness.allHoliday", { range, remove: t("createPayrollModal.holiday.remove") })
    : t("sickness.onHoliday", {
        range,
        count,
        days: days ?? 0,
        change: t("createPayrollModal.holiday.change"),
      });
}

export const sicknessWarnings = {
  // Step 2 says these two on the card of the sick pay.
  stillSick: { steps: ["review"], textOf: stillSickWarning },
  sickPayLimit: { steps: ["review"], textOf: limitReachedWarning },
  sicknessWaits: { steps: EVERYWHERE, textOf: sicknessWaitsWarning },
  lateSickDays: { steps: EVERYWHERE, textOf: lateSickDaysWarning },
  lateSickHours: { steps: EVERYWHERE, textOf: lateSickHoursWarning },
  sickDaysByHand: { steps: EVERYWHERE, textOf: sickDaysByHand },
  sickAtMove: { steps: EVERYWHERE, textOf: sickAtMoveWarning },
  unpaidSickPay: { steps: EVERYWHERE, textOf: unpaidSickPayWarning },
  sickDaysOffTypedSalary: { steps: EVERYWHERE, textOf: sickDaysOffTypedSalary },
  endedSickness: { steps: EVERYWHERE, textOf: endedSicknessWarning },
  sickOnHoliday: { steps: EVERYWHERE, textOf: sickOnHolidayWarning },
} satisfies Warnings;
