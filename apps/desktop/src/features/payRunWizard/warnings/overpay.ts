/** Warnings about pay that may not be owed. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { IRREGULAR, normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { patternOf, workingDaysBetween } from "@quorvex/rules/holiday/workingDays";
import { toPenny } from "@quorvex/rules/money/pounds";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import { LEAVE_TYPES, type LeaveType } from "@quorvex/rules/statutory/leaveTypes";
import { coveredBy, wasOnLeave } from "@quorvex/rules/statutory/earlierSickDays";
import { absencesFromRecord, isSickIn } from "@quorvex/rules/statutory/sickAbsences";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { daysPaidBy, paidBefore, paidForDays, typedAmountOf } from "../payment/earlierPay.ts";
import { employedDays, leaveOf } from "../payment/employedDays.ts";
import { leaveCardsOf } from "../payment/leaveCards.ts";
import { shortRange } from "../payment/shortRange.ts";
import type { RowSummary } from "../payment/rowSummary.ts";
import type { Earlier, Facts, RunRow } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

function lineOf({ statutoryLines }: RowSummary, { key }: LeaveType) {
  return statutoryLines.find(({ code }) => code.toLowerCase() === key);
}

/** Sick pay ends where a leave begins that replaces the salary. Beside any other leave, the days that both cover are paid twice. */
function leavePaidTwice({ facts, summary }: WorkedRow): string | null {
  if (!facts || !summary?.sspPeriod) return null;
  const absences = absencesFromRecord(facts.statutorySickPay);
  const beside = LEAVE_TYPES.filter((type) => !type.replacesSalary && lineOf(summary, type));
  const leaves = beside.map((type) => leaveOf(type, facts));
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
function partPeriodWarning({ row, facts, payment, basis }: WorkedRow, t: T): string | null {
  const freq = normaliseFreq(facts?.payrollType);
  if (!facts || !payment || !freq || IRREGULAR.includes(freq) || !hasUsualPay(row, facts))
    return null;
  const { paymentDate, coveredRange } = payment.payroll.payment;
  const range = coveredRange ?? periodRange(paymentDate, freq);
  const { start, end } = range;
  // Reduced hours leave out the days before the start and after the leaving too, unless nothing would be left.
  if (row.hoursBeforeReduce && employedDays(facts, range).employed.length > 0) return null;
  // Whoever leaves on a Friday has worked the whole week.
  const isWorked = (from: Day, to: Day) =>
    workingDaysBetween(from, to, patternOf(facts)).length > 0;
  const leavingDay = leavingDayOf(facts);
  const hasLeftBefore = leavingDay !== null && leavingDay < start;
  if (leavingDay && (hasLeftBefore || isWorked(addDays(leavingDay, 1), end))) {
    const isGone = leavingDay < basis.today;
    const key = hasLeftBefore ? "leftBefore" : isGone ? "left" : "leaves";
    return t(`overpay.${key}`, { date: formatDate(leavingDay) });
  }
  const started = toYmd(facts.dateStarted);
  return started && started > start && started <= end && isWorked(start, addDays(started, -1))
    ? t("overpay.started", { date: formatDate(started) })
    : null;
}

/** The salary or the wages in the row, in pounds. Hours that were reduced for days off count in full. */
function enteredPay({ salaryType, salary, hourlyPrice, ...hours }: RunRow): number {
  if (salaryType === "fixed") return salary ?? 0;
  return (hours.hoursBeforeReduce ?? hours.workingHours ?? 0) * (hourlyPrice ?? 0);
}

/** The advice names an amount, and whoever follows it may round that, or the hours. Pounds. */
const MOST_ROUNDING = 1;

/** Hours that were reduced for sick days still pay the leave, so its share of the usual pay is named for them too. */
function addedToPayWarning(worked: WorkedRow, summary: RowSummary, t: T): string | null {
  const { row, facts, payment } = worked;
  const type = LEAVE_TYPES.find((one) => !one.replacesSalary && lineOf(summary, one));
  if (!type) return null;
  const { code = "" } = lineOf(summary, type) ?? {};
  const { period, coveredRange = period } = payment?.payroll.payment ?? {};
  const due = leaveCardsOf(worked, payment?.payroll.payment.paymentDate ?? "").find(
    ({ key }) => key === type.key,
  )?.due;
  if (!facts || !coveredRange || !due?.from || !due.to) return t("overpay.addedToPay", { code });
  const leave = { start: due.from, end: due.to };
  const lastBefore = addDays(coveredRange.start, -1);
  const before = { ...leave, end: leave.end < lastBefore ? leave.end : lastBefore };
  const paid = before.start <= before.end ? paidBefore(worked, before) : 0;
  const { all, employed } = employedDays(facts, coveredRange);
  const days = employed.filter((day) => day >= leave.start && day <= leave.end);
  const { salary, workingHours, hourlyPrice } = usualPay(facts, row.periodsCovered);
  const usual = row.salaryType === "fixed" ? salary : (workingHours ?? 0) * (hourlyPrice ?? 0);
  const tooMuch = (paid ?? 0) + (usual * days.length) / all.length;
  if (paid === null) return t("overpay.addedToPay", { code });
  // The leave lies in missed periods, whose salary nobody has paid.
  if (tooMuch === 0) return null;
  if (!hasUsualPay(row, facts)) {
    const isTakenOff = enteredPay(row) < usual - tooMuch + MOST_ROUNDING;
    return isTakenOff ? null : t("overpay.addedToPay", { code });
  }
  const from = paid > 0 ? leave.start : (days[0] ?? leave.start);
  return t("overpay.addedOnDays", {
    code,
    days: shortRange(from, days.at(-1) ?? leave.end),
    amount: formatMoney(tooMuch),
  });
}

/** A row starts with the usual pay, also where that may not be owed. Null if there is no doubt. */
function overpayWarning(worked: WorkedRow, t: T): string | null {
  const { row, summary } = worked;
  const leaveStart = leavePaidTwice(worked);
  if (leaveStart) return t("overpay.sickOnLeave", { date: formatDate(leaveStart) });
  if (!summary) return null;
  // With all hours taken off for sick days, more is owed back if the leave replaces pay too.
  if (summary.basicPay <= 0) {
    return row.hoursBeforeReduce && !row.pal ? addedToPayWarning(worked, summary, t) : null;
  }
  if (row.pal) return t("overpay.afterLeaving");
  const texts = [addedToPayWarning(worked, summary, t), partPeriodWarning(worked, t)];
  return texts.filter((text) => text !== null).join(" ") || null;
}

interface PaidTooFar {
  end: Day;
  text: "paidAfterLeaving" | "typedAfterLeaving";
  pounds: number;
}

/** What an earlier payment has for days after the leaving. */
function paidTooFar(payroll: Earlier, leavingDay: Day, facts: Facts): PaidTooFar[] {
  const range = coveredBy(payroll);
  if (!range) return [];
  const all = daysPaidBy(payroll, facts);
  const after = all.filter((day) => day > leavingDay && !wasOnLeave(day, [payroll]));
  if (after.length === 0) return [];
  const typed = typedAmountOf(payroll);
  if (typed !== undefined) {
    const { salary, workingHours } = usualPay(facts, payroll.periodsCovered);
    const usual = payroll.typedPay?.salary === undefined ? workingHours : salary;
    // Less than the pay for the other days surely leaves these out, as for a leaving that was known.
    const isMore = typed * all.length > (usual ?? 0) * (all.length - after.length);
    return isMore ? [{ end: range.end, text: "typedAfterLeaving", pounds: 0 }] : [];
  }
  const pounds = toPenny(paidForDays(payroll, after, facts));
  return pounds > 0 ? [{ end: range.end, text: "paidAfterLeaving", pounds }] : [];
}

/** The leaving was entered after paydays whose payments cover later days. */
function paidAfterLeavingWarning({ row, facts }: WorkedRow, t: T): string | null {
  const leavingDay = leavingDayOf(facts);
  if (!facts || !leavingDay || row.supplementary || row.pal || isPensionPayee(facts)) return null;
  const payments = facts.recentPayrolls.flatMap((one) => paidTooFar(one, leavingDay, facts));
  const last = payments.findLast(({ pounds }) => pounds > 0) ?? payments.at(-1);
  if (!last) return null;
  return t(`overpay.${last.text}`, {
    date: formatDate(leavingDay),
    until: formatDate(last.end),
    amount: formatMoney(payments.reduce((sum, { pounds }) => sum + pounds, 0)),
  });
}

export const overpayWarnings = {
  overpay: { steps: EVERYWHERE, textOf: overpayWarning },
  paidAfterLeaving: { steps: EVERYWHERE, textOf: paidAfterLeavingWarning },
} satisfies Warnings;
