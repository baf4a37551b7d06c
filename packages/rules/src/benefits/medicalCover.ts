/** Private medical cover that is payrolled: its value in the year and what it costs the employer. */
import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxYearFromStart, taxYearOf } from "../calendar/taxCalendar.ts";
import { subtractPounds, sumPounds, toPenny } from "../money/pounds.ts";
import { isPayrolledMedical } from "../ni/class1Benefits.ts";
import {
  anniversaryIn,
  earlierDay,
  isInTaxYear,
  laterDay,
  recordDay,
  type ValuedDays,
} from "./benefitYear.ts";
import {
  annualRate,
  benefitAnnualInYear,
  daysOfRecord,
  isPayrolledBenefitRecord,
  type ValuedRecord,
} from "./recordValue.ts";

type MedicalFlags = Pick<EmployeeBenefit, "category"> &
  Partial<Pick<EmployeeBenefit, "paidToEmployee" | "includeInPayroll" | "isActive">>;
export type MedicalRecord = ValuedRecord & MedicalFlags;

/** A policy that is paid out to the employee is cash pay instead. */
export function isPayrolledMedicalRecord(record: MedicalFlags): boolean {
  return isPayrolledMedical(record) && isPayrolledBenefitRecord(record);
}

export interface CoveredYear {
  leavingDay?: Day | null;
  employmentStart?: Day | null;
  payDay: Day;
  /** Previous software has taxed a part of it. */
  isMoved?: boolean;
}

/**
 * The policies that have begun by the payday; a yearly premium counts once it is due, for the days from then on. Previous
 * software spreads a premium over the whole year, so after it the premium counts from the start.
 */
export function medicalInYear(
  records: readonly MedicalRecord[],
  startYear: number,
  { leavingDay, employmentStart, payDay, isMoved }: CoveredYear,
): ValuedDays[] {
  return records.filter(isPayrolledMedicalRecord).flatMap((record) => {
    const start = recordDay(record.effectiveDate);
    // A premium is one sum, whenever the job began.
    const isByDay = ["weekly", "monthly"].includes(record.paymentFrequency);
    const employed = { leavingDay, employmentStart: isByDay ? employmentStart : null };
    const from = laterDay(start, employed.employmentStart);
    if (start === null || from === null || from > payDay) return [];
    if (isMoved) {
      const value = benefitAnnualInYear(record, { startYear, ...employed });
      return { value, ...daysOfRecord(record, employed) };
    }
    return {
      value: benefitAnnualInYear(record, { startYear, ...employed, dueBy: payDay }),
      from: record.paymentFrequency === "annual" ? anniversaryIn(start, startYear) : from,
      to: earlierDay(recordDay(record.endDate), leavingDay),
    };
  });
}

/** The total value of the policies in the tax year. */
export function medicalAnnualOf(...policies: Parameters<typeof medicalInYear>): number {
  return sumPounds(medicalInYear(...policies).map(({ value }) => value));
}

interface Policy {
  start: Day;
  end: Day | null;
  isOneOff: boolean;
  yearlyCost: number;
}

function policyOf(record: MedicalRecord): Policy[] {
  const start = recordDay(record.effectiveDate);
  const isOneOff = record.paymentFrequency === "one-time";
  const end = recordDay(record.endDate);
  return start === null ? [] : [{ start, end, isOneOff, yearlyCost: annualRate(record) }];
}

function isInForce({ start, end, isOneOff }: Policy, payDay: Day, startYear: number): boolean {
  const runs = start <= payDay && (end === null || end >= payDay);
  return runs && (!isOneOff || isInTaxYear(start, startYear));
}

/** Cover that the company pays for, and that the payroll doesn't tax. */
export function isUnpayrolledMedical(record: MedicalFlags): boolean {
  return isPayrolledMedical(record) && record.isActive !== false && !record.includeInPayroll;
}

export function isCoveredOn(payDay: Day, records: readonly MedicalRecord[]): boolean {
  const { startYear } = taxYearOf(payDay);
  return records.flatMap(policyOf).some((policy) => isInForce(policy, payDay, startYear));
}

/** Of the policies that ended in the tax year before the payday, those that ended last. */
function lastEnded(policies: readonly Policy[], payDay: Day, startYear: number): Policy[] {
  const yearStart = taxYearFromStart(startYear).start;
  const ended = policies.filter(
    ({ start, end }) => end !== null && end >= yearStart && end < payDay && start <= end,
  );
  const lastDay = ended.reduce((latest, { end }) => (end && end > latest ? end : latest), "");
  return ended.filter(({ end }) => end === lastDay);
}

/** A year's cost to the employer of the cover in force on the payday, or of the cover that ended last. */
export function medicalCostOf(
  records: readonly MedicalRecord[],
  { payDay, startYear }: { payDay?: Day | null; startYear?: number } = {},
): number {
  const medical = records.filter(isPayrolledMedicalRecord);
  if (!payDay) return sumPounds(medical.map(annualRate));
  const year = startYear ?? taxYearOf(payDay).startYear;
  const policies = medical.flatMap(policyOf);
  const inForce = policies.filter((policy) => isInForce(policy, payDay, year));
  const counted = inForce.length > 0 ? inForce : lastEnded(policies, payDay, year);
  return sumPounds(counted.map(({ yearlyCost }) => yearlyCost));
}

/**
 * One policy: what it costs, or the pay that was given up for it when that is more (ITEPA 2003 s. 203A), less what the
 * employee made good.
 */
export function medicalCashEquivalent({
  cost,
  madeGood,
  amountForgone = 0,
}: {
  cost: number;
  madeGood: number;
  amountForgone?: number;
}): { costToEmployer: number; cashEquiv: number } {
  const costToEmployer = toPenny(Math.max(cost, amountForgone));
  return { costToEmployer, cashEquiv: Math.max(0, subtractPounds(costToEmployer, madeGood)) };
}
