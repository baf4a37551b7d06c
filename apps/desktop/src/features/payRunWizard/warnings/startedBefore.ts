import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { IRREGULAR, normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { isNewStarterSource } from "@quorvex/rules/employment/starterSetup";
import { patternOf, workingDaysBetween } from "@quorvex/rules/holiday/workingDays";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { hasUsualPay } from "./overpay.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

/**
 * Whoever starts between a payday and the end of its pay period isn't in that run, and their first payment covers only
 * the next period. Typed pay is taken to include the days before it.
 */
function startedBeforeWarning({ row, facts, basis }: WorkedRow, t: T): string | null {
  const freq = normaliseFreq(facts?.payrollType);
  const startedOn = toYmd(facts?.dateStarted);
  if (!facts || !freq || !startedOn || IRREGULAR.includes(freq)) return null;
  if (row.supplementary || row.pal || !hasUsualPay(row, facts)) return null;
  // Earlier payroll software has paid everybody else.
  if (!isNewStarterSource(facts.starterType?.source) || facts.recentPayrolls.length > 0)
    return null;

  const until = addDays(periodRange(basis.paymentDate, freq).start, -1);
  const days = workingDaysBetween(startedOn, until, patternOf(facts));
  if (days.length === 0) return null;
  const { start, end } = periodRange(startedOn, freq);
  const share = days.length / workingDaysBetween(start, end, patternOf(facts)).length;
  const { salary, workingHours, hourlyPrice } = usualPay(facts, 1);
  const pay = row.salaryType === "hourly" ? (workingHours ?? 0) * (hourlyPrice ?? 0) : salary;
  return t("unpaid.startedBefore", {
    date: formatDate(startedOn),
    until: formatDate(until),
    amount: formatMoney((pay ?? 0) * share),
  });
}

export const startedBeforeWarnings = {
  startedBefore: { steps: EVERYWHERE, textOf: startedBeforeWarning },
} satisfies Warnings;
