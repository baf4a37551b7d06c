/** A payment that also covers the pay periods that were missed. */
import type { PeriodCoverage } from "@quorvex/contracts/payment";
import type { Day } from "@quorvex/contracts/payPeriod";
import { normaliseFreq, overlaps } from "@quorvex/rules/calendar/payPeriods";
import { toPenny } from "@quorvex/rules/money/pounds";
import { coverageOf } from "@quorvex/rules/pay/payment/coveredPeriods";
import { usualOf } from "./advice.ts";
import { betweenPaydays } from "./openPayday.ts";
import { rejectedBefore } from "./rejectedPayments.ts";
import type { Facts, RunRow } from "./runRow.ts";

export type RowCoverage = Omit<PeriodCoverage, "reason"> & {
  reason: PeriodCoverage["reason"] | "rejected" | "between";
  /** The last payday that was missed, if the payment is made between the paydays. */
  missedPayday?: Day;
  /** The payday that is still to come in the payment's own period. */
  nextPayday?: Day;
};

/** Null for a row that can only cover its own period, or whose periods can't be worked out. */
export function coverageOfRow(row: RunRow, facts: Facts, paymentDate: Day): RowCoverage | null {
  const freq = normaliseFreq(facts.payrollType);
  if (freq === null || row.pal || row.supplementary) return null;
  try {
    const coverage = coverageOf(facts, paymentDate, freq);
    // The people were paid, so the rejected run has to be corrected and not their pay repeated.
    const isRejected = rejectedBefore(facts, paymentDate).some(({ range }) =>
      coverage.missed.some((period) => overlaps(period, range)),
    );
    if (isRejected) return { ...coverage, allowMulti: false, reason: "rejected" };
    // Together with its own period, the payment would take the pay of the next payday.
    const between = coverage.allowMulti ? betweenPaydays(facts, paymentDate) : null;
    if (!between) return coverage;
    const { missed: missedPayday, next: nextPayday } = between;
    return { ...coverage, allowMulti: false, reason: "between", missedPayday, nextPayday };
  } catch {
    return null;
  }
}

/** The pay follows the number of periods, unless the user has changed it. */
export function withPeriodsCovered(
  row: RunRow,
  facts: Facts,
  paymentDate: Day,
  periodsCovered: number,
): RunRow {
  const before = usualOf(row, facts, paymentDate);
  const after = usualOf({ ...row, periodsCovered }, facts, paymentDate);
  const { workingHours, hoursBeforeReduce = null } = row;
  const hasUsualHours =
    !row.hourLines && (hoursBeforeReduce ?? workingHours) === before.workingHours;
  const next = { ...row, periodsCovered };
  if (row.salary === before.salary) next.salary = after.salary;
  if (!hasUsualHours) return next;
  if (hoursBeforeReduce === null) return { ...next, workingHours: after.workingHours };
  // The same days off stay off.
  const off = hoursBeforeReduce - (workingHours ?? 0);
  const left = toPenny(Math.max(0, (after.workingHours ?? 0) - off));
  return { ...next, workingHours: left, hoursBeforeReduce: after.workingHours };
}

/** After the payday or the records have changed, a row that covers missed periods covers those that are missed now. */
export function followCoverage(row: RunRow, facts: Facts | undefined, paymentDate: Day): RunRow {
  if (row.periodsCovered === 1 || !facts) return row;
  const coverage = coverageOfRow(row, facts, paymentDate);
  const periods = coverage?.allowMulti ? coverage.maxPeriodsCovered : 1;
  return withPeriodsCovered(row, facts, paymentDate, periods);
}
