/** Warnings about sickness that is paid, or was paid, without knowing its last day. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { SettledSickDay } from "@quorvex/contracts/statutoryPay";
import { addDays } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { patternOf } from "@quorvex/rules/holiday/workingDays";
import { penceOf } from "@quorvex/rules/money/pounds";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { payrollOf, usualHoursPay } from "@quorvex/rules/statutory/earlierSickDays";
import { LEAVE_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { absencesFromRecord } from "@quorvex/rules/statutory/sickAbsences";
import { sickWarningsOn } from "@quorvex/rules/statutory/sickWarnings";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatPence } from "../../../shared/formats/money.ts";
import { daysPaidBy, paidSickDays, sspPenceOf, typedAmountOf } from "../payment/earlierPay.ts";
import { isOnLeave, leaveOf } from "../payment/employedDays.ts";
import type { Earlier, Facts } from "../payment/runRow.ts";
import { sickDaysText } from "../payment/shortRange.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { withSickShare } from "./sickShare.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

/** Sick pay ends with the employment, and where maternity or adoption pay begins. */
function assumedUntil(facts: Facts | undefined, { start, end }: DayRange): Day {
  const leaves = LEAVE_TYPES.flatMap((type) => {
    const leave = type.replacesSalary ? leaveOf(type, facts) : null;
    return leave ? addDays(leave.start, -1) : [];
  });
  const ends = [leavingDayOf(facts) ?? end, ...leaves].filter((day) => day >= start && day < end);
  return ends.toSorted()[0] ?? end;
}

function stillSickWarning({ facts, payment, basis }: WorkedRow, t: T): string | null {
  const { sickPay: sick, sickDays = [] } = payment?.payroll.payment ?? {};
  // Late sick pay of somebody who has left assumes nothing.
  if (!sick || !sickDays.some(({ day }) => day >= sick.period.start)) return null;
  const found = sickWarningsOn(basis.today, sick, facts?.statutorySickPay);
  if (!found.includes("SSP_OPEN_ABSENCE_ASSUMED")) return null;
  return t("sickness.assumed", { date: formatDate(assumedUntil(facts, sick.period)) });
}

/** What is owed, in pence, for paid sick days of a payment that were worked. Null if only the clerk knows. */
function owedFor(days: readonly SettledSickDay[], payer: Earlier, facts: Facts): number | null {
  const { dayPay, period, typedPay, holiday, sickDays = [], hoursBeforeReduce } = payer;
  const { workingHours = 0, hourlyPrice = 0 } = payer;
  // The company paid the salary as usual, and the sick pay was a part of it.
  const isInSalary = ({ day, takenPence }: SettledSickDay) =>
    takenPence === undefined && day >= (period?.start ?? day);
  if (dayPay) return days.every(isInSalary) ? 0 : null;
  if (!typedPay || typedPay.workingHours !== undefined || holiday) return null;
  if (hoursBeforeReduce === undefined) return workingHours > 0 ? -sspPenceOf(days) : null;
  const payOf = (some: readonly SettledSickDay[]) =>
    some.reduce(
      (sum, { day }) => sum + usualHoursPay(day, facts.recentPayrolls, patternOf(facts)),
      0,
    );
  const all = payOf(sickDays.filter(({ outcome }) => outcome === "paid"));
  // Company pay takes fewer hours off, and late sick days can be more than the payment had.
  const isAllOff = (hoursBeforeReduce - workingHours) * hourlyPrice > all - 1;
  return isAllOff ? penceOf(payOf(days)) - sspPenceOf(days) : null;
}

/**
 * What a sick day takes off a typed salary isn't the day's pay: the salary was raised for the sick days, or was for a part
 * of the period. The usual pay is owed then, less the SSP.
 */
function usualPayLeftOut({ day }: SettledSickDay, facts: Facts): number | null {
  const payer = payrollOf(day, facts.recentPayrolls);
  const own = payer?.sickDays?.find((one) => one.day === day && one.takenPence !== undefined);
  if (!payer || !own || payer.typedPay?.salary === undefined) return null;
  const { salary } = usualPay(facts, payer.periodsCovered);
  const pence = Math.round(penceOf(salary) / daysPaidBy(payer, facts).length);
  return pence > 0 ? pence - sspPenceOf(paidSickDays(facts.recentPayrolls, [own])) : null;
}

/** What is owed for days that were paid as sickness and were worked, less their SSP. */
function owedForWork(removed: readonly SettledSickDay[], facts: Facts): number | null {
  const salary = removed.reduce(
    (sum, one) => sum + (usualPayLeftOut(one, facts) ?? one.owedPence ?? 0),
    0,
  );
  if (salary > 0) return salary;
  let [owed, known] = [0, 0];
  for (const payer of facts.recentPayrolls) {
    const days = paidSickDays([payer], removed);
    const more = days.length === 0 ? 0 : owedFor(days, payer, facts);
    if (more === null) return null;
    owed += more;
    known += days.length;
  }
  // The others were left to the clerk.
  return known === removed.length ? owed : null;
}

/**
 * Days that an earlier payment counted as sickness and the record doesn't, by what they are now: after the leaving, days of
 * a leave, or probably worked.
 */
function removedDays({ facts, payment }: WorkedRow, kind: "afterLeaving" | "onLeave" | "worked") {
  const leavingDay = leavingDayOf(facts);
  const kindOf = (day: Day) => {
    if (leavingDay && day > leavingDay) return "afterLeaving";
    return isOnLeave(day, facts) ? "onLeave" : "worked";
  };
  const { sickDays = [] } = payment?.payroll.payment ?? {};
  return sickDays.filter(({ day, outcome }) => outcome === "removed" && kindOf(day) === kind);
}

/** Sick pay for days of a leave, or after a leaving, that was entered late. */
function notOwedSickPay(worked: WorkedRow, kind: "onLeave" | "afterLeaving", t: T): string | null {
  const payrolls = worked.facts?.recentPayrolls ?? [];
  // Where nothing was typed, `paidAfterLeaving` includes the sick pay.
  const typed = payrolls.filter((payroll) => typedAmountOf(payroll) !== undefined);
  const paid = paidSickDays(kind === "afterLeaving" ? typed : payrolls, removedDays(worked, kind));
  if (paid.length === 0) return null;
  const days = sickDaysText(paid, worked.basis.paymentDate);
  return t(`sickness.${kind}`, { days, ssp: formatPence(sspPenceOf(paid)) });
}

/** Without any absence, the days may still have been sick days: whoever ends sick pay on the record removes them all. */
function endedSicknessWarning(worked: WorkedRow, t: T): string | null {
  const { facts } = worked;
  const removed = removedDays(worked, "worked");
  if (!facts || removed.length === 0) return null;
  const days = sickDaysText(removed, worked.basis.paymentDate);
  const owed = owedForWork(removed, facts);
  if (owed === 0) return null;
  if (owed !== null) {
    const amount = formatPence(Math.abs(owed));
    if (owed < 0) return t("sickness.paidTwice", { days, ssp: amount });
    const hasAbsence = absencesFromRecord(facts.statutorySickPay).length > 0;
    const text = t(`sickness.${hasAbsence ? "endedBefore" : "noneThenOwed"}`, { days, amount });
    return withSickShare(text, owed / 100, worked, t);
  }
  const ssp = sspPenceOf(paidSickDays(facts.recentPayrolls, removed));
  // Payrolls of earlier releases don't tell the amount.
  return ssp > 0
    ? t("sickness.noneThenSsp", { days, ssp: formatPence(ssp) })
    : t("sickness.noneThen", { days });
}

export const openSicknessWarnings = {
  // Step 2 says so on the card of the sick pay.
  stillSick: { steps: ["review"], textOf: stillSickWarning },
  endedSickness: {
    steps: EVERYWHERE,
    textOf: (worked, t) =>
      [
        endedSicknessWarning(worked, t),
        notOwedSickPay(worked, "onLeave", t),
        notOwedSickPay(worked, "afterLeaving", t),
      ].filter((text) => text !== null),
  },
} satisfies Warnings;
