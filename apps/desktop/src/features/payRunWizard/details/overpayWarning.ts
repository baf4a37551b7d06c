import { daysBetween, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { IRREGULAR, normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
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

/** Warns of a payday that belongs to another group of employees, such as a weekly one of the monthly paid. */
function tooSoonWarning({ row, facts, payment }: WorkedRow, t: T): string | null {
  const freq = normaliseFreq(facts?.payrollType);
  if (!facts || !payment || !freq || IRREGULAR.includes(freq) || row.supplementary) return null;
  const { paymentDate } = payment.payroll.payment;
  const last = facts.recentPayrolls.findLast(
    ({ supplementary, submissionStatus }) => !supplementary && submissionStatus !== "rejected",
  )?.paymentDate;
  if (!last || last >= paymentDate) return null;
  const { start, end } = periodRange(paymentDate, freq);
  return daysBetween(last, paymentDate) * 2 < daysBetween(start, end)
    ? t("overpay.tooSoon", { date: formatDate(last) })
    : null;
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
  return tooSoonWarning(worked, t) ?? partPeriodWarning(worked, t);
}
