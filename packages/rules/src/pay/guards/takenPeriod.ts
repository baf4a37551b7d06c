/** Whether a pay period was paid already, so that an ordinary payment would pay it twice. */
import type { RecordId } from "@quorvex/contracts/employee";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { Refusal } from "@quorvex/contracts/refusal";
import { IRREGULAR, normaliseFreq, overlaps, periodRange } from "../../calendar/payPeriods.ts";
import { quotable } from "../../rti/fieldText.ts";

/** The date range that a payroll paid for, including any missed periods that it covered. */
function daysTaken({ period, payment }: RecentPayroll): DayRange | null {
  if (!period) return null;
  const coveredFrom = payment.coveredRange?.start ?? period.start;
  return { start: coveredFrom < period.start ? coveredFrom : period.start, end: period.end };
}

/**
 * The payroll that already paid this period. Compares date ranges, so a weekly payroll blocks a monthly one.
 */
export function takenBy(
  facts: Pick<PayrollCreateRow, "recentPayrolls" | "payrollType">,
  payDay: Day,
): RecentPayroll | null {
  const freq = normaliseFreq(facts.payrollType);
  if (freq === null || IRREGULAR.includes(freq)) return null;
  const period = periodRange(payDay, freq);
  const isInTheWay = (payroll: RecentPayroll) =>
    !payroll.supplementary && overlaps(daysTaken(payroll), period);
  return facts.recentPayrolls.find(isInTheWay) ?? null;
}

export interface TakenPeriod {
  employeeId: RecordId;
  employeeName: string;
  /** The pay run that already paid the period. */
  batchObjectId: RecordId;
  batchId: string;
  submissionStatus?: SubmissionStatus | null;
  /** The dates already paid, such as "2026-10-06..2026-11-05". */
  period: string;
}

/** One refusal for the whole run, naming everybody. */
export function takenPeriodRefusal(taken: readonly TakenPeriod[]): Refusal {
  const names = taken.map(({ employeeName, period }) => `${quotable(employeeName)} (${period})`);
  const people = names.join(", ");
  return {
    code: "PAY_PERIOD_TAKEN",
    field: "employees",
    tr: `Bu ödeme döneminde zaten bordrosu var: ${people}.`,
    en: `Already has a payroll in this pay period: ${people}.`,
  };
}
