/** Warnings about pay that may not be owed. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { IRREGULAR, normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { patternOf, workingDaysBetween } from "@quorvex/rules/holiday/workingDays";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { leaveRange } from "@quorvex/rules/statutory/leaveDays";
import { LEAVE_TYPES, type LeaveType } from "@quorvex/rules/statutory/leaveTypes";
import { usualHoursShare } from "@quorvex/rules/statutory/earlierSickDays";
import { absencesFromRecord, isSickIn } from "@quorvex/rules/statutory/sickAbsences";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import type { RowSummary } from "../payment/rowSummary.ts";
import type { Facts, RunRow } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

function lineOf({ statutoryLines }: RowSummary, { key }: LeaveType) {
  return statutoryLines.find(({ code }) => code.toLowerCase() === key);
}

/** Sick pay and the pay of a leave are worked out apart, so the days that both cover are paid twice. */
function leavePaidTwice({ facts, summary }: WorkedRow): string | null {
  if (!facts || !summary?.sspPeriod) return null;
  const absences = absencesFromRecord(facts.statutorySickPay);
  const leaves = LEAVE_TYPES.filter((type) => lineOf(summary, type)).map(({ key, record }) =>
    leaveRange(key, facts[record]),
  );
  const twice = leaves.find(
    (leave) => leave && absences.some((absence) => isSickIn(leave, absence)),
  );
  return twice?.start ?? null;
}

/** Hours that were reduced for days off are usual too: nobody typed them. */
export function hasUsualPay(row: RunRow, facts: Facts): boolean {
  const usual = usualPay(facts, row.periodsCovered);
  return row.salaryType === "fixed"
    ? row.salary === usual.salary
    : !row.hourLines && (row.hoursBeforeReduce ?? row.workingHours) === usual.workingHours;
}

/** Warns while a first or last payment has the pay of a whole period, but the employment covers a part of it. */
function partPeriodWarning({ row, facts, payment }: WorkedRow, t: T): string | null {
  const freq = normaliseFreq(facts?.payrollType);
  if (!facts || !payment || !freq || IRREGULAR.includes(freq) || !hasUsualPay(row, facts))
    return null;
  // Reduced hours leave out the days before the start and after the leaving too.
  if (row.hoursBeforeReduce) return null;
  const { paymentDate, coveredRange } = payment.payroll.payment;
  const { start, end } = coveredRange ?? periodRange(paymentDate, freq);
  // Whoever leaves on a Friday has worked the whole week.
  const isWorked = (from: Day, to: Day) =>
    workingDaysBetween(from, to, patternOf(facts)).length > 0;
  const leavingDay = leavingDayOf(facts);
  if (leavingDay && leavingDay < end && isWorked(addDays(leavingDay, 1), end)) {
    const isGone = leavingDay < paymentDate;
    const key = leavingDay < start ? "leftBefore" : isGone ? "left" : "leaves";
    return t(`overpay.${key}`, { date: formatDate(leavingDay) });
  }
  const started = toYmd(facts.dateStarted);
  return started && started > start && started <= end && isWorked(start, addDays(started, -1))
    ? t("overpay.started", { date: formatDate(started) })
    : null;
}

/** A row starts with the usual pay, also where that may not be owed. Null if there is no doubt. */
function overpayWarning(worked: WorkedRow, t: T): string | null {
  const { row, summary } = worked;
  const leaveStart = leavePaidTwice(worked);
  if (leaveStart) return t("overpay.sickOnLeave", { date: formatDate(leaveStart) });
  if (!summary || summary.basicPay <= 0) return null;
  if (row.pal) return t("overpay.afterLeaving");
  const added = LEAVE_TYPES.filter(({ replacesSalary }) => !replacesSalary)
    .map((type) => lineOf(summary, type))
    .find((line) => line !== undefined);
  if (added) return t("overpay.addedToPay", { code: added.code });
  return partPeriodWarning(worked, t);
}

/** Hours that were only reduced for sick days still include the days after a leaving that wasn't known. */
function isReducedForSickness(
  { recentPayrolls, hoursTotal }: Facts,
  { typedPay = {}, sickDays = [] }: Facts["recentPayrolls"][number],
  weekdays: readonly number[],
  workingDays: readonly Day[],
): boolean {
  const { workingHours, ...others } = typedPay;
  if (workingHours === undefined || Object.keys(others).length > 0) return false;
  const share = sickDays
    .filter(({ outcome }) => outcome !== "removed" && outcome !== "named")
    .reduce((sum, { day }) => {
      const isOwn = workingDays.includes(day);
      return (
        sum + (isOwn ? 1 / workingDays.length : usualHoursShare(day, recentPayrolls, weekdays))
      );
    }, 0);
  return share > 0 && Math.abs(workingHours - (hoursTotal ?? 0) * (1 - share)) < 0.02;
}

/** The leaving was entered after the last payday, whose payment covers the days up to the end of its period. */
function paidAfterLeavingWarning({ row, facts }: WorkedRow, t: T): string | null {
  const leavingDay = leavingDayOf(facts);
  if (!facts || !leavingDay || row.supplementary || row.pal) return null;
  const last = facts.recentPayrolls.findLast(
    ({ supplementary, submissionStatus }) => !supplementary && submissionStatus !== "rejected",
  );
  const range = last?.payment.coveredRange ?? last?.period;
  if (!last || !range) return null;
  const pattern = patternOf(facts);
  const after = workingDaysBetween(addDays(leavingDay, 1), range.end, pattern);
  if (leavingDay < range.start || after.length === 0) return null;
  const all = workingDaysBetween(range.start, range.end, pattern);
  const share = after.length / all.length;
  const { salary, workingHours, hourlyPrice } = usualPay(facts, last.periodsCovered);
  // Typed pay, as for a leaving that was known, is taken to leave these days out.
  const isTyped = Object.keys(last.typedPay ?? {}).length > 0;
  if (isTyped && !isReducedForSickness(facts, last, pattern, all)) return null;
  const pay = last.dayPay
    ? last.dayPay.pence / 100
    : facts.salaryType === "hourly"
      ? (workingHours ?? 0) * (hourlyPrice ?? 0)
      : salary;
  return t("overpay.paidAfterLeaving", {
    date: formatDate(leavingDay),
    until: formatDate(range.end),
    amount: formatMoney(pay * share),
  });
}

export const overpayWarnings = {
  overpay: { steps: EVERYWHERE, textOf: overpayWarning },
  paidAfterLeaving: { steps: EVERYWHERE, textOf: paidAfterLeavingWarning },
} satisfies Warnings;
