/** Warnings about sickness that is paid, or was paid, without knowing its last day. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { SettledSickDay } from "@quorvex/contracts/statutoryPay";
import { addDays } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { patternOf } from "@quorvex/rules/holiday/workingDays";
import { penceOf } from "@quorvex/rules/money/pounds";
import { usualHoursPay } from "@quorvex/rules/statutory/earlierSickDays";
import { leaveRange } from "@quorvex/rules/statutory/leaveDays";
import { LEAVE_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { absencesFromRecord } from "@quorvex/rules/statutory/sickAbsences";
import { sickWarningsOn } from "@quorvex/rules/statutory/sickWarnings";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatPence } from "../../../shared/formats/money.ts";
import type { Facts } from "../payment/runRow.ts";
import { daysText } from "../payment/shortRange.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

/** Sick pay ends with the employment, and where maternity or adoption pay begins. */
function assumedUntil(facts: Facts | undefined, { start, end }: DayRange): Day {
  const leaves = LEAVE_TYPES.flatMap(({ key, record, replacesSalary }) => {
    const leave = replacesSalary ? leaveRange(key, facts?.[record]) : null;
    return leave ? addDays(leave.start, -1) : [];
  });
  const ends = [leavingDayOf(facts) ?? end, ...leaves].filter((day) => day >= start && day < end);
  return ends.toSorted()[0] ?? end;
}

function stillSickWarning({ facts, payment, basis }: WorkedRow, t: T): string | null {
  const sick = payment?.payroll.payment.sickPay;
  if (!sick) return null;
  const found = sickWarningsOn(basis.today, sick, facts?.statutorySickPay);
  if (!found.includes("SSP_OPEN_ABSENCE_ASSUMED")) return null;
  return t("sickness.assumed", { date: formatDate(assumedUntil(facts, sick.period)) });
}

type Earlier = Facts["recentPayrolls"][number];

function isOnLeave(day: Day, facts: Facts | null | undefined): boolean {
  return LEAVE_TYPES.some(({ key, record }) => {
    const leave = leaveRange(key, facts?.[record]);
    return leave !== null && leave.start <= day && day <= leave.end;
  });
}

const sspOf = (days: readonly SettledSickDay[]) =>
  days.reduce((sum, { sspPence = 0 }) => sum + sspPence, 0);

/** What is owed, in pence, for paid sick days of a payment that were worked. Null if only the clerk knows. */
function owedFor(days: readonly SettledSickDay[], payer: Earlier, facts: Facts): number | null {
  const { dayPay, period, typedPay, holiday, sickDays = [], hoursBeforeReduce } = payer;
  const { workingHours = 0, hourlyPrice = 0 } = payer;
  // The company paid the salary as usual, and the sick pay was a part of it.
  const isInSalary = ({ day, takenPence }: SettledSickDay) =>
    takenPence === undefined && day >= (period?.start ?? day);
  if (dayPay) return days.every(isInSalary) ? 0 : null;
  if (!typedPay || typedPay.workingHours !== undefined || holiday) return null;
  if (hoursBeforeReduce === undefined) return workingHours > 0 ? -sspOf(days) : null;
  const payOf = (some: readonly SettledSickDay[]) =>
    some.reduce(
      (sum, { day }) => sum + usualHoursPay(day, facts.recentPayrolls, patternOf(facts)),
      0,
    );
  const all = payOf(sickDays.filter(({ outcome }) => outcome === "paid"));
  // Company pay takes fewer hours off, and late sick days can be more than the payment had.
  const isAllOff = (hoursBeforeReduce - workingHours) * hourlyPrice > all - 1;
  return isAllOff ? penceOf(payOf(days)) - sspOf(days) : null;
}

/** What is owed for days that were paid as sickness and were worked, less their SSP. */
function owedForWork(removed: readonly SettledSickDay[], facts: Facts): number | null {
  const salary = removed.reduce((sum, { owedPence = 0 }) => sum + owedPence, 0);
  if (salary > 0) return salary;
  let [owed, known] = [0, 0];
  for (const payer of facts.recentPayrolls) {
    const days = (payer.sickDays ?? []).filter(
      ({ day, outcome }) => outcome === "paid" && removed.some((one) => one.day === day),
    );
    const more = days.length === 0 ? 0 : owedFor(days, payer, facts);
    if (more === null) return null;
    owed += more;
    known += days.length;
  }
  // The others were left to the clerk.
  return known === removed.length ? owed : null;
}

/** Sick pay for days of a leave that was entered late. */
function sickPayOnLeave({ facts, payment, basis }: WorkedRow, t: T): string | null {
  const { sickDays = [] } = payment?.payroll.payment ?? {};
  const removed = sickDays.filter(
    ({ day, outcome }) => outcome === "removed" && isOnLeave(day, facts),
  );
  const paid = (facts?.recentPayrolls ?? [])
    .flatMap((payroll) => payroll.sickDays ?? [])
    .filter(({ day, outcome }) => outcome === "paid" && removed.some((one) => one.day === day));
  const days = daysText(
    paid.map(({ day }) => day),
    basis.paymentDate,
  );
  return paid.length > 0 ? t("sickness.onLeave", { days, ssp: formatPence(sspOf(paid)) }) : null;
}

/** Sick pay for days after a leaving that was entered late. Where nothing was typed, `paidAfterLeaving` includes it. */
function sickPayAfterLeaving({ facts, payment, basis }: WorkedRow, t: T): string | null {
  const leavingDay = leavingDayOf(facts);
  const { sickDays = [] } = payment?.payroll.payment ?? {};
  const after = new Set(
    sickDays.flatMap(({ day, outcome }) =>
      leavingDay && day > leavingDay && outcome === "removed" ? day : [],
    ),
  );
  const paid = (facts?.recentPayrolls ?? [])
    .filter(({ typedPay }) => (typedPay?.salary ?? typedPay?.workingHours) !== undefined)
    .flatMap((payroll) => payroll.sickDays ?? [])
    .filter(({ day, outcome }) => outcome === "paid" && after.has(day));
  const days = daysText(
    paid.map(({ day }) => day),
    basis.paymentDate,
  );
  return paid.length > 0
    ? t("sickness.afterLeaving", { days, ssp: formatPence(sspOf(paid)) })
    : null;
}

/** Without any absence, the days may still have been sick days: whoever ends sick pay on the record removes them all. */
function endedSicknessWarning({ facts, payment, basis }: WorkedRow, t: T): string | null {
  const { sickDays = [] } = payment?.payroll.payment ?? {};
  const leavingDay = leavingDayOf(facts);
  const removed = sickDays.filter(
    ({ day, outcome }) =>
      outcome === "removed" && (!leavingDay || day <= leavingDay) && !isOnLeave(day, facts),
  );
  if (removed.length === 0) return null;
  const days = daysText(
    removed.map(({ day }) => day),
    basis.paymentDate,
  );
  const hasAbsence = absencesFromRecord(facts?.statutorySickPay).length > 0;
  const owed = facts && owedForWork(removed, facts);
  if (owed === 0) return null;
  const amount = formatPence(Math.abs(owed ?? 0));
  if (owed && owed > 0)
    return t(`sickness.${hasAbsence ? "endedBefore" : "noneThenOwed"}`, { days, amount });
  if (owed && owed < 0) return t("sickness.paidTwice", { days, ssp: amount });
  const ssp = sspOf(
    (facts?.recentPayrolls ?? [])
      .flatMap((payroll) => payroll.sickDays ?? [])
      .filter(({ day, outcome }) => outcome === "paid" && removed.some((one) => one.day === day)),
  );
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
      [endedSicknessWarning, sickPayOnLeave, sickPayAfterLeaving]
        .map((textOf) => textOf(worked, t))
        .filter((text) => text !== null),
  },
} satisfies Warnings;
