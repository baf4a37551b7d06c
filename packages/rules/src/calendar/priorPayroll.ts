/** Which earlier payroll a payment continues from, and whether the year's history is complete. */
import type { Day, PeriodIdentity } from "@quorvex/contracts/payPeriod";
import { nextDay, toYmd } from "./days.ts";
import { normaliseFreq, periodRange } from "./payPeriods.ts";
import { taxYearOf } from "./taxCalendar.ts";

export interface PaidPeriod {
  paymentDate?: unknown;
  createdAt?: unknown;
  period?: Partial<Pick<PeriodIdentity, "taxYearStart" | "start" | "freq">> | null;
}

interface DatedItem<T> {
  item: T;
  paidOn: Day;
}

function paidInYearOf<T extends PaidPeriod>(payrolls: readonly T[], payday: Day): DatedItem<T>[] {
  const { startYear } = taxYearOf(payday);
  return payrolls.flatMap((item) => {
    const paidOn = toYmd(item?.paymentDate);
    if (paidOn === null || paidOn > payday) return [];
    const itemYear = item.period?.taxYearStart ?? taxYearOf(paidOn).startYear;
    return itemYear === startYear ? [{ item, paidOn }] : [];
  });
}

function instantOf(value: unknown): number {
  const ms =
    value instanceof Date
      ? value.getTime()
      : typeof value === "string" || typeof value === "number"
        ? new Date(value).getTime()
        : Number.NaN;
  return Number.isNaN(ms) ? Number.NEGATIVE_INFINITY : ms;
}

function isLater<T extends PaidPeriod>(a: DatedItem<T>, b: DatedItem<T>): boolean {
  if (a.paidOn !== b.paidOn) return a.paidOn > b.paidOn;
  return instantOf(a.item.createdAt) > instantOf(b.item.createdAt);
}

/**
 * The payroll whose year-to-date figures a payment continues: the latest of the same tax year that was
 * paid on or before the payday. The server and the desktop both ask here, so they can't disagree.
 */
export function pickPriorPayroll<T extends PaidPeriod>(
  payrolls: readonly T[] | null | undefined,
  payday: unknown,
): T | null {
  const day = toYmd(payday);
  if (day === null || !Array.isArray(payrolls)) return null;
  const [first, ...others] = paidInYearOf<T>(payrolls, day);
  if (!first) return null;
  return others.reduce((best, next) => (isLater(next, best) ? next : best), first).item;
}

/** The start of the period after the employee's start date. A history that begins by then is complete. */
function latestWholeStart(startedOn: Day, frequency: unknown): Day {
  const freq = normaliseFreq(frequency);
  return freq === null ? startedOn : nextDay(periodRange(startedOn, freq).end);
}

/**
 * True when the stored payrolls reach back to the first period of the tax year, or of the employment when
 * that began later. Otherwise another system paid the employee earlier in the year.
 */
export function historyFromYearStart(
  payrolls: readonly PaidPeriod[] | null | undefined,
  payday: unknown,
  employmentStart: unknown,
): boolean {
  const day = toYmd(payday);
  if (day === null || !Array.isArray(payrolls)) return true;
  const [head, ...others] = paidInYearOf<PaidPeriod>(payrolls, day);
  if (!head) return true;
  const first = others.reduce((best, next) => (next.paidOn < best.paidOn ? next : best), head);
  const firstPeriodStart = toYmd(first.item.period?.start);
  if (firstPeriodStart === null) return true;
  const yearStart = taxYearOf(day).start;
  const startedOn = toYmd(employmentStart);
  if (startedOn === null || startedOn <= yearStart) return firstPeriodStart <= yearStart;
  return firstPeriodStart <= latestWholeStart(startedOn, first.item.period?.freq);
}
