/** What a benefit record is worth in a tax year. */
import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toPenny } from "../money/pounds.ts";
import { fromU, toU } from "../paye/units.ts";
import {
  anniversaryIn,
  daysAvailable,
  earlierDay,
  isInTaxYear,
  laterDay,
  recordDay,
  type ValuedDays,
  valueOfDays,
} from "./benefitYear.ts";

export type ValuedRecord = Pick<
  EmployeeBenefit,
  "amount" | "paymentFrequency" | "effectiveDate" | "endDate"
>;

/** Whether the payroll taxes a record. */
export function isPayrolledBenefitRecord({
  includeInPayroll,
  isActive,
}: Partial<Pick<EmployeeBenefit, "includeInPayroll" | "isActive">>): boolean {
  return includeInPayroll === true && isActive !== false;
}

const TIMES_A_YEAR = { "one-time": 1, weekly: 52, monthly: 12, annual: 1 } as const;

/** A whole year's amount in pounds; a one-off counts once. */
export function annualRate({ amount, paymentFrequency }: ValuedRecord): number {
  return fromU(toU(amount) * TIMES_A_YEAR[paymentFrequency]);
}

export interface ValuedYear {
  startYear: number;
  leavingDay?: Day | null;
  employmentStart?: Day | null;
  /** Leaves out a yearly amount that falls due later than this. */
  dueBy?: Day | null;
}

function isWithin(day: Day, from: Day | null, to: Day | null): boolean {
  return (from === null || day >= from) && (to === null || day <= to);
}

/** The days that a record's value in the tax year is for. A one-off has a single day. */
export function daysOfRecord(
  record: ValuedRecord,
  { leavingDay, employmentStart }: Pick<ValuedYear, "leavingDay" | "employmentStart">,
): Omit<ValuedDays, "value"> {
  const start = recordDay(record.effectiveDate);
  if (record.paymentFrequency === "one-time") return { from: start, to: start };
  return {
    from: laterDay(start, employmentStart),
    to: earlierDay(recordDay(record.endDate), leavingDay),
  };
}

/**
 * A record's value in the tax year, in pounds. Single and yearly amounts count whole in the year in which they fall
 * due, weekly and monthly ones by the day.
 */
export function benefitAnnualInYear(record: ValuedRecord, year: ValuedYear): number {
  const { startYear, leavingDay = null, employmentStart, dueBy } = year;
  const start = recordDay(record.effectiveDate);
  if (start === null) return 0;
  const rate = annualRate(record);
  if (record.paymentFrequency === "one-time") {
    const counts = isInTaxYear(start, startYear) && isWithin(start, null, leavingDay);
    return counts ? toPenny(rate) : 0;
  }
  const { from, to: end } = daysOfRecord(record, { leavingDay, employmentStart });
  if (record.paymentFrequency === "annual") {
    const counts = isWithin(anniversaryIn(start, startYear), from, earlierDay(end, dueBy));
    return counts ? toPenny(rate) : 0;
  }
  return valueOfDays(rate, daysAvailable(from, end, startYear), startYear);
}
