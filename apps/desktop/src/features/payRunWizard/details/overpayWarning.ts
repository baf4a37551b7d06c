import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { addYearsMonths } from "@quorvex/rules/calendar/monthSteps";
import { nextPayday } from "@quorvex/rules/calendar/payPeriodDue";
import {
  IRREGULAR,
  MONTHS_IN_PERIOD,
  normaliseFreq,
  periodRange,
} from "@quorvex/rules/calendar/payPeriods";
import { lastPaidWithOpening } from "@quorvex/rules/employment/openingYtd";
import { leaveRange } from "@quorvex/rules/statutory/leaveDays";
import { LEAVE_TYPES, type LeaveType } from "@quorvex/rules/statutory/leaveTypes";
import { absencesFromRecord, isSickIn } from "@quorvex/rules/statutory/sickAbsences";
import { formatDate } from "../../../shared/formats/dates.ts";
import type { RowSummary } from "../review/rowSummary.ts";
import { type Facts, type RunRow, usualPay } from "../run/runRow.ts";
import type { WorkedRow } from "../run/workRow.ts";
import type { T } from "../texts.ts";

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

function hasUsualPay(row: RunRow, facts: Facts): boolean {
  const usual = usualPay(facts, row.periodsCovered);
  return row.salaryType === "fixed"
    ? row.salary === usual.salary
    : !row.hourLines && row.workingHours === usual.workingHours;
}

/** A payday can come this much earlier for a weekend, a bank holiday or a short month. */
const MOST_DAYS_EARLY = 4;

/** The first day on which the next payday can fall; null for irregular pay. */
function earliestNextPayday(last: Day, freq: PayFrequency): Day | null {
  const months = MONTHS_IN_PERIOD[freq];
  const next = months ? addYearsMonths(last, 0, months) : nextPayday(last, freq);
  if (next === null) return null;
  return addDays(next, -Math.min(MOST_DAYS_EARLY, Math.floor(daysBetween(last, next) / 3)));
}

/**
 * The last payday, if the next one can't have come yet: the run's payday belongs to another group of employees,
 * such as a weekly one of the monthly paid.
 */
export function paidTooSoonAfter({ row, facts, payment, summary }: WorkedRow): Day | null {
  const freq = normaliseFreq(facts?.payrollType);
  if (!facts || !payment || !summary || !freq || row.supplementary) return null;
  // Only a bonus, for example, may well be paid between the paydays.
  if (summary.basicPay <= 0 && summary.sspPeriod <= 0 && summary.statutoryLines.length === 0)
    return null;
  const { paymentDate } = payment.payroll.payment;
  const lastHere = facts.recentPayrolls.findLast(
    ({ supplementary, submissionStatus }) => !supplementary && submissionStatus !== "rejected",
  );
  const last = lastPaidWithOpening<{ paymentDate: Day }>(
    lastHere ?? null,
    facts,
    paymentDate,
  )?.paymentDate;
  if (!last || last >= paymentDate) return null;
  return paymentDate < (earliestNextPayday(last, freq) ?? "") ? last : null;
}

/** Warns while a first or last payment has the pay of a whole period, but the employment covers a part of it. */
function partPeriodWarning({ row, facts, payment }: WorkedRow, t: T): string | null {
  const freq = normaliseFreq(facts?.payrollType);
  if (!facts || !payment || !freq || IRREGULAR.includes(freq) || !hasUsualPay(row, facts))
    return null;
  const { paymentDate } = payment.payroll.payment;
  const leavingDay = leavingDayOf(facts);
  if (leavingDay && leavingDay < paymentDate)
    return t("overpay.left", { date: formatDate(leavingDay) });
  const started = toYmd(facts.dateStarted);
  const { start, end } = periodRange(paymentDate, freq);
  return started && started > start && started <= end
    ? t("overpay.started", { date: formatDate(started) })
    : null;
}

/** A row starts with the usual pay, also where that may not be owed. Null if there is no doubt. */
export function overpayWarning(worked: WorkedRow, t: T): string | null {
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
