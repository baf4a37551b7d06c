/** A payment that also covers the pay periods that were missed. */
import type { PeriodCoverage } from "@quorvex/contracts/payment";
import type { Day } from "@quorvex/contracts/payPeriod";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { coverageOf } from "@quorvex/rules/pay/payment/coveredPeriods";
import { type Facts, type RunRow, usualPay } from "./runRow.ts";

/** Null for a row that can only cover its own period, or whose periods can't be worked out. */
export function coverageOfRow(row: RunRow, facts: Facts, paymentDate: Day): PeriodCoverage | null {
  const freq = normaliseFreq(facts.payrollType);
  if (freq === null || row.pal || row.supplementary) return null;
  try {
    return coverageOf(facts, paymentDate, freq);
  } catch {
    return null;
  }
}

/** The pay follows the number of periods, unless the user has changed it. */
export function withPeriodsCovered(row: RunRow, facts: Facts, periodsCovered: number): RunRow {
  const [before, after] = [usualPay(facts, row.periodsCovered), usualPay(facts, periodsCovered)];
  const hasUsualHours = !row.hourLines && row.workingHours === before.workingHours;
  return {
    ...row,
    periodsCovered,
    salary: row.salary === before.salary ? after.salary : row.salary,
    workingHours: hasUsualHours ? after.workingHours : row.workingHours,
  };
}

/** After the payday or the records have changed, a row that covers missed periods covers those that are missed now. */
export function followCoverage(row: RunRow, facts: Facts | undefined, paymentDate: Day): RunRow {
  if (row.periodsCovered === 1 || !facts) return row;
  const coverage = coverageOfRow(row, facts, paymentDate);
  return withPeriodsCovered(row, facts, coverage?.allowMulti ? coverage.maxPeriodsCovered : 1);
}
