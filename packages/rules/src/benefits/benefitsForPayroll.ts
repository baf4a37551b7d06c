/** The payrolled benefit records of one payment: a line for each, and what they add to the pay. */
import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { BenefitLine } from "@quorvex/contracts/payroll";
import { IRREGULAR } from "../calendar/payPeriods.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { addPounds, subtractPounds, sumPounds, toPenny } from "../money/pounds.ts";
import { isClass1Benefit } from "../ni/class1Benefits.ts";
import { idText } from "../rti/fieldText.ts";
import { benefitRecordErrors } from "./benefitRecordErrors.ts";
import { laterDay, recordDay, valueOfDays } from "./benefitYear.ts";
import { isPayrolledMedicalRecord } from "./medicalCover.ts";
import { type OpeningBenefits, taxedBefore, type WithEstimate } from "./openingBenefits.ts";
import {
  annualRate,
  benefitAnnualInYear,
  daysOfRecord,
  isPayrolledBenefitRecord,
  type ValuedRecord,
} from "./recordValue.ts";
import { irregularDaysSince, shareFor } from "./spreading.ts";

/** The fields of a benefit record that payroll reads. Older records may lack some of the flags. */
export type BenefitRecord = ValuedRecord &
  Pick<EmployeeBenefit, "category"> &
  Partial<
    Pick<
      EmployeeBenefit,
      "_id" | "recurrenceType" | "includeInPayroll" | "paidToEmployee" | "isActive"
    >
  > & { id?: string };

export interface BenefitPayment {
  records?: readonly BenefitRecord[] | null;
  /** Of the payday's tax year. */
  startYear?: number;
  payDay: Day;
  /** A one-off dated up to this day is included, even if that is after the payday. */
  periodEnd?: Day | null;
  freq: PayFrequency;
  periodNumber?: number | null;
  periodsCovered?: number | null;
  /** A leaver's final payroll. */
  final?: boolean;
  /** A payment after leaving. */
  pal?: boolean;
  /** A second payment in a period that is paid already. */
  extraRow?: boolean;
  leavingDay?: Day | null;
  employmentStart?: Day | null;
  /** Both from `payrolledByRecord`. */
  payrolledById?: Readonly<Record<string, number>>;
  lastPayDay?: Day | null;
  /** Set where private medical cover is payrolled with the cars and vans. */
  excludeMedical?: boolean;
  /** The total of taxed benefits in the opening figures, for callers that give no `opening`. */
  openingBenefits?: number | null;
  /** Money and Class 1-only vouchers aren't part of it. */
  opening?: OpeningBenefits | null;
}

export interface BenefitTotals {
  /** Taxable pay. */
  all: number;
  /** Paid out with the net pay. */
  cash: number;
  /** Benefits in kind. */
  nonCash: number;
  /** Earnings for Class 1 NICs. */
  class1: number;
}

export interface PaymentBenefits {
  lines: BenefitLine[];
  period: BenefitTotals;
}

export interface BenefitProblem {
  error: "BENEFIT_RECORD_INVALID";
  /** The id of the invalid record. */
  id: string;
  category: string;
  reason: string;
  field?: string;
}

export interface OpeningProblem {
  error: "BENEFIT_OPENING_UNKNOWN";
  /** Both empty: it isn't about one record. */
  id: "";
  category: "";
  reason: "opening";
}

const NOTHING: Readonly<BenefitTotals> = { all: 0, cash: 0, nonCash: 0, class1: 0 };

function startYearOf({ startYear, payDay }: BenefitPayment): number {
  return startYear ?? taxYearOf(payDay).startYear;
}

/** Previous software counts money as pay, not as a taxed benefit. */
function openingOf({ paidToEmployee }: BenefitRecord, { opening }: BenefitPayment) {
  return paidToEmployee === true ? null : opening;
}

/** A one-off is taxed once and whole; everything else is spread. */
function shareOf(record: BenefitRecord, annual: number, done: number, by: BenefitPayment): number {
  if (record.paymentFrequency === "one-time") return subtractPounds(annual, done);
  const { payDay, freq, periodNumber, periodsCovered, final } = by;
  const startYear = startYearOf(by);
  const spread = { annual, done, freq, periodNumber, periodsCovered, final, startYear, payDay };
  if (!IRREGULAR.includes(freq)) return shareFor(spread);
  const from = laterDay(recordDay(record.effectiveDate), by.employmentStart);
  const lastPayDay = laterDay(by.lastPayDay, openingOf(record, by)?.until);
  const days = irregularDaysSince(lastPayDay, payDay, { from });
  return shareFor({ ...spread, irregularValue: valueOfDays(annualRate(record), days, startYear) });
}

/** True if the benefit starts after the payday or, for a one-off, after the end of the pay period. */
function beginsLater(record: BenefitRecord, { payDay, periodEnd }: BenefitPayment): boolean {
  const isInPeriod = record.paymentFrequency === "one-time" && periodEnd && periodEnd > payDay;
  const start = recordDay(record.effectiveDate);
  return start !== null && start > (isInPeriod ? periodEnd : payDay);
}

function lineOf(record: BenefitRecord, id: string, by: BenefitPayment): BenefitLine | null {
  const { leavingDay, employmentStart } = by;
  const doneHere = toPenny(by.payrolledById?.[id]);
  if (doneHere === 0 && beginsLater(record, by)) return null;
  const startYear = startYearOf(by);
  const annual = benefitAnnualInYear(record, { startYear, leavingDay, employmentStart });
  const value = { value: annual, ...daysOfRecord(record, { leavingDay, employmentStart }) };
  const done = addPounds(doneHere, taxedBefore([value], openingOf(record, by)));
  const period = shareOf(record, annual, done, by);
  if (period === 0) return null;
  const { category, paidToEmployee } = record;
  return { id, category, annual, done, period, cash: paidToEmployee === true };
}

function totalOf(lines: readonly BenefitLine[]): number {
  return sumPounds(lines.map(({ period }) => period));
}

function totalsOf(lines: readonly BenefitLine[]): BenefitTotals {
  const all = totalOf(lines);
  const cash = totalOf(lines.filter((line) => line.cash));
  const class1 = lines.filter(({ category, cash: paidToEmployee }) =>
    isClass1Benefit({ category, paidToEmployee }),
  );
  return { all, cash, nonCash: subtractPounds(all, cash), class1: totalOf(class1) };
}

export function benefitsForPayroll(
  payment: BenefitPayment & WithEstimate,
): PaymentBenefits | BenefitProblem;
export function benefitsForPayroll(
  payment: BenefitPayment,
): PaymentBenefits | BenefitProblem | OpeningProblem;
export function benefitsForPayroll(
  payment: BenefitPayment,
): PaymentBenefits | BenefitProblem | OpeningProblem {
  const { records, excludeMedical = false } = payment;
  const takesNone = payment.pal === true || payment.extraRow === true;
  if (!records?.length || takesNone) return { lines: [], period: { ...NOTHING } };
  const lines: BenefitLine[] = [];
  for (const record of records) {
    if (!isPayrolledBenefitRecord(record)) continue;
    if (excludeMedical && isPayrolledMedicalRecord(record)) continue;
    const id = idText(record._id, record.id);
    const wrong = benefitRecordErrors(record);
    if (wrong) {
      const { reason, field } = wrong;
      return {
        error: "BENEFIT_RECORD_INVALID",
        id,
        category: record.category ?? "",
        reason,
        field,
      };
    }
    const line = lineOf(record, id, payment);
    if (line) lines.push(line);
  }
  if (lines.length > 0 && payment.opening === undefined && (payment.openingBenefits ?? 0) > 0) {
    return { error: "BENEFIT_OPENING_UNKNOWN", id: "", category: "", reason: "opening" };
  }
  return { lines, period: totalsOf(lines) };
}

/**
 * The other benefits, as input for `bikForPayroll`. Vouchers are separate because no Class 1A is due on them.
 */
export function benefitsBesideVehicles({ cash, nonCash, class1 }: BenefitTotals): {
  otherPeriod: number;
  voucherPeriod: number;
} {
  const voucherPeriod = subtractPounds(class1, cash);
  return { otherPeriod: subtractPounds(nonCash, voucherPeriod), voucherPeriod };
}
