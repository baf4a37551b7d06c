/** Warnings about what was paid before: a rejected run, missed periods, and a payday that comes too soon. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { addYearsMonths } from "@quorvex/rules/calendar/monthSteps";
import { nextPayday, SCHEDULED } from "@quorvex/rules/calendar/payPeriodDue";
import { MONTHS_IN_PERIOD, normaliseFreq, overlaps } from "@quorvex/rules/calendar/payPeriods";
import { lastPaidWithOpening } from "@quorvex/rules/employment/openingYtd";
import { MONDAY_TO_FRIDAY, workingDaysBetween } from "@quorvex/rules/holiday/workingDays";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { coverageOfRow, rejectedBefore } from "../payment/coverage.ts";
import { shortRange } from "../payment/shortRange.ts";
import { ordinaryPayrolls } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

/** A rejected payment counts as unpaid, although the person may have the money. */
function rejectedWarning({ facts, payment }: WorkedRow, t: T): string | null {
  const { paymentDate = "", period } = payment?.payroll.payment ?? {};
  const earlier = facts ? rejectedBefore(facts, paymentDate) : [];
  const ofOtherPeriod = earlier.find(({ range }) => !overlaps(range, period));
  if (ofOtherPeriod) return t("warnings.rejected", { date: formatDate(ofOtherPeriod.paymentDate) });
  const [replaced] = earlier;
  return replaced
    ? t("warnings.rejectedThisPeriod", { date: formatDate(replaced.paymentDate) })
    : null;
}

/**
 * Somebody on a salary is seldom unpaid for a whole period. The hours of others can well be none. A payment can cover this
 * year's missed periods, but never last year's.
 */
function missedWarning({ row, facts, payment }: WorkedRow, t: T): string[] | null {
  if (!facts || !payment || row.salaryType !== "fixed") return null;
  const { paymentDate } = payment.payroll.payment;
  const coverage = coverageOfRow(row, facts, paymentDate);
  const leavingDay = leavingDayOf(facts);
  const missed = coverage?.missed.filter(({ start }) => !leavingDay || start <= leavingDay) ?? [];
  const [first, last] = [missed[0], missed.at(-1)];
  if (!coverage || rejectedBefore(facts, paymentDate).length > 0) return null;
  const isMissed = first && last && row.periodsCovered === 1;
  const count = row.closedYearArrears?.amount ? 0 : coverage.priorYearMissed;
  const { salary } = usualPay(facts, row.periodsCovered);
  // The salary may have been typed before the missed periods were added.
  const isTooLittle = row.periodsCovered > 1 && !row.recordChanged && (row.salary ?? 0) < salary;
  const several = { count: row.periodsCovered, salary: formatMoney(salary) };
  return [
    ...(isTooLittle ? [t("warnings.forSeveral", several)] : []),
    ...(isMissed ? [t("warnings.missed", { range: shortRange(first.start, last.end) })] : []),
    ...(count > 0 ? [`${t("createPayrollModal.coverage.priorYearShort", { count })}.`] : []),
  ];
}

/** A payday can come this much earlier for a weekend, a bank holiday or a short month. */
const MOST_DAYS_EARLY = 4;

const isLastInMonth = (day: Day) => addDays(day, 7).slice(0, 7) !== day.slice(0, 7);

/** True for paydays like the last Friday of each month. Two of them alone can be a coincidence. */
function areLastInMonth(paydays: readonly Day[]): boolean {
  const [first] = paydays;
  return (
    paydays.length > 2 &&
    paydays.every((day) => isLastInMonth(day) && first && daysBetween(first, day) % 7 === 0)
  );
}

/**
 * True if somebody who is paid this often can't have their next payday yet. Beside people who are paid more often, the
 * payday is probably theirs, so an early one needs a reason: a weekend, or a rule like the last Friday.
 */
function isTooSoon(
  { facts, basis }: WorkedRow,
  last: Day,
  payday: Day,
  freq: PayFrequency,
): boolean {
  const months = MONTHS_IN_PERIOD[freq];
  const next = months ? addYearsMonths(last, 0, months) : nextPayday(last, freq);
  if (next === null || payday >= next) return false;
  const daysEarly = Math.min(MOST_DAYS_EARLY, Math.floor(daysBetween(last, next) / 3));
  if (payday < addDays(next, -daysEarly)) return true;
  const oftener = SCHEDULED.slice(0, SCHEDULED.indexOf(freq));
  if (!basis.context?.frequencies.some((other) => oftener.includes(other))) return false;
  const earlier = facts ? ordinaryPayrolls(facts).slice(-2) : [];
  const paydays = [...earlier.map(({ paymentDate }) => paymentDate), payday];
  const hasWorkingDay = workingDaysBetween(addDays(payday, 1), next, MONDAY_TO_FRIDAY).length > 0;
  return hasWorkingDay && !areLastInMonth(paydays);
}

/**
 * The last payday, if the next one can't have come yet: the run's payday belongs to another group of employees,
 * such as a weekly one of the monthly paid.
 */
function paidTooSoonAfter(worked: WorkedRow): Day | null {
  const { row, facts, payment, summary } = worked;
  const freq = normaliseFreq(facts?.payrollType);
  if (!facts || !payment || !summary || !freq || row.supplementary) return null;
  // Only a bonus, for example, may well be paid between the paydays.
  if (summary.basicPay <= 0 && summary.sspPeriod <= 0 && summary.statutoryLines.length === 0)
    return null;
  const { paymentDate } = payment.payroll.payment;
  const last = lastPaidWithOpening<{ paymentDate: Day }>(
    ordinaryPayrolls(facts).at(-1) ?? null,
    facts,
    paymentDate,
  )?.paymentDate;
  if (!last || last >= paymentDate) return null;
  return isTooSoon(worked, last, paymentDate, freq) ? last : null;
}

function tooSoonWarning(payment: WorkedRow, t: T): string | null {
  const lastPayday = paidTooSoonAfter(payment);
  return lastPayday && t("overpay.tooSoon", { date: formatDate(lastPayday) });
}

export const earlierPaymentWarnings = {
  rejected: { steps: EVERYWHERE, textOf: rejectedWarning },
  missed: { steps: EVERYWHERE, textOf: missedWarning },
  tooSoon: { steps: EVERYWHERE, textOf: tooSoonWarning },
} satisfies Warnings;
