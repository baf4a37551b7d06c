import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { IRREGULAR, normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { isNewStarterSource } from "@quorvex/rules/employment/starterSetup";
import { patternOf, workingDaysBetween } from "@quorvex/rules/holiday/workingDays";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { daysPaidBy, hadUsualPay, wholePayOf } from "../payment/earlierPay.ts";
import { employedDays, isSickWithoutPay } from "../payment/employedDays.ts";
import { type Facts, ordinaryPayrolls, type RunRow } from "../payment/runRow.ts";
import { daysText } from "../payment/shortRange.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { hasUsualPay } from "./overpay.ts";
import { withSickShare } from "./sickShare.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

/** The usual pay for some working days, each as its share of its own pay period. */
function usualPayFor(days: readonly Day[], facts: Facts): number {
  const share = days.reduce((sum, day) => {
    const { start, end } = periodRange(day, facts.payrollType);
    return sum + 1 / workingDaysBetween(start, end, patternOf(facts)).length;
  }, 0);
  const { salary, workingHours, hourlyPrice } = usualPay(facts, 1);
  const pay = facts.salaryType === "hourly" ? (workingHours ?? 0) * (hourlyPrice ?? 0) : salary;
  return pay * share;
}

/**
 * Whoever types pay knows of the days before the pay period, and is taken to include them. A file or the phone only has the
 * hours of the period itself.
 */
function mayLackEarlierDays(row: RunRow, facts: Facts): boolean {
  return hasUsualPay(row, facts) || hasHoursAsImported(row);
}

function hasHoursAsImported({ salaryType, hourLines, linesEdited }: RunRow): boolean {
  return salaryType === "hourly" && hourLines !== undefined && !linesEdited;
}

/** The days of an import can be changed. */
function withCheck(text: string, row: RunRow, t: T): string {
  return hasHoursAsImported(row) ? `${text} ${t("unpaid.checkImported")}` : text;
}

/**
 * Whoever starts between a payday and the end of its pay period isn't in that run, and their first payment covers only
 * the next period.
 */
function startedBeforeWarning(worked: WorkedRow, t: T): string | null {
  const { row, facts } = worked;
  const found = owedBeforePeriod(worked);
  if (!facts || !found || !mayLackEarlierDays(row, facts)) return null;
  const { startedOn, until, owed } = found;
  const text = t("unpaid.startedBefore", {
    date: formatDate(startedOn),
    until: formatDate(until),
    amount: formatMoney(owed),
  });
  return withSickShare(withCheck(text, row, t), owed, worked, t);
}

/** The usual pay from the start to the first payment's period, in pounds. */
export function owedBeforePeriod({ row, facts, basis }: WorkedRow) {
  const freq = normaliseFreq(facts?.payrollType);
  const startedOn = toYmd(facts?.dateStarted);
  if (!facts || !freq || !startedOn || IRREGULAR.includes(freq)) return null;
  if (row.supplementary || row.pal) return null;
  // Earlier payroll software has paid everybody else.
  if (!isNewStarterSource(facts.starterType?.source) || facts.recentPayrolls.length > 0)
    return null;

  const until = addDays(periodRange(basis.paymentDate, freq).start, -1);
  // `sickDaysByHand` names the sick days, unless the company pays them as usual.
  const days = workingDaysBetween(startedOn, until, patternOf(facts)).filter(
    (day) => !isSickWithoutPay(day, facts),
  );
  if (days.length === 0) return null;
  return { startedOn, until, owed: usualPayFor(days, facts) };
}

/** The same for days that follow the last payment, if that had the usual pay. */
function lastPayFor(days: readonly Day[], facts: Facts): number | null {
  const last = ordinaryPayrolls(facts).at(-1);
  const lastDays = last ? daysPaidBy(last, facts).length : 0;
  if (!last || lastDays === 0 || !hadUsualPay(last)) return null;
  const pay = wholePayOf(last) / lastDays;
  return pay > 0 ? pay * days.length : null;
}

/** Days can lie between the last period at the old pay frequency and the first one at the new. */
function newFrequencyWarning(worked: WorkedRow, t: T): string | null {
  const { row, facts } = worked;
  const { effectiveFrom = null, gapDays = 0 } = facts?.payrollTypeHistory?.at(-1) ?? {};
  const freq = normaliseFreq(facts?.payrollType);
  if (!facts || !freq || !effectiveFrom || gapDays === 0 || IRREGULAR.includes(freq)) return null;
  if (row.supplementary || row.pal || !mayLackEarlierDays(row, facts)) return null;
  const isPaidSince = ordinaryPayrolls(facts).some(
    ({ paymentDate }) => paymentDate >= effectiveFrom,
  );
  const gap = { start: addDays(effectiveFrom, -gapDays), end: addDays(effectiveFrom, -1) };
  const isWeekend = workingDaysBetween(gap.start, gap.end, patternOf(facts)).length === 0;
  const days = employedDays(facts, gap).employed;
  if (isPaidSince || isWeekend || days.length === 0) return null;
  const owed = lastPayFor(days, facts) ?? usualPayFor(days, facts);
  const text = t("unpaid.newFrequency", { days: daysText(days), amount: formatMoney(owed) });
  return withSickShare(withCheck(text, row, t), owed, worked, t);
}

export const startedBeforeWarnings = {
  startedBefore: { steps: EVERYWHERE, textOf: startedBeforeWarning },
  newFrequency: { steps: EVERYWHERE, textOf: newFrequencyWarning },
} satisfies Warnings;
