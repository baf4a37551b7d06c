/**
 * What an employer pays HMRC each month. Calculated from year-to-date figures, not each month's own, so that
 * a later FPS that restates the year is reflected in the following months' payments.
 */
import type { HmrcFrequency } from "@quorvex/contracts/company";
import type {
  HmrcLiability,
  LiabilityBreakdown,
  LiabilityMonth,
  LiabilitySnapshot,
  RecoveryReported,
} from "@quorvex/contracts/hmrcLiability";
import type { Day, TaxYearLabel } from "@quorvex/contracts/payPeriod";
import { toYmd } from "../calendar/days.ts";
import { addYearsMonths } from "../calendar/monthSteps.ts";
import { taxYearFromStart } from "../calendar/taxCalendar.ts";
import { subtractPounds, sumPounds, toPenny } from "../money/pounds.ts";
import { levyDue } from "./apprenticeshipLevy.ts";
import { moveOffWeekend, payeDueDate } from "./epsCalendar.ts";
import { paidWith } from "./paymentState.ts";
import { computeRecoverable, recoveryRatesYear } from "./statutoryRecovery.ts";

/** Pounds a year since 2025-26 (National Insurance Contributions Act 2014 s. 1), for years whose rates lack it. */
export const EMPLOYMENT_ALLOWANCE_MAX = 10_500;

/** A snapshot; an amount that it lacks is 0. */
export type GivenSnapshot = Partial<LiabilitySnapshot> &
  Pick<LiabilitySnapshot, "month"> & {
    /** Whether the Employment Allowance counts in this month; by default as `employmentAllowance.claimed` says. */
    allowanceClaimed?: boolean;
    recoveryReported?: RecoveryReported;
  };

export interface LiabilityInput {
  /** The start year. */
  taxYear: number;
  frequency?: HmrcFrequency;
  /** Of a month, if the frequency was changed; by default `frequency`. */
  frequencyOf?: (month: number) => HmrcFrequency;
  accountsOfficeReference?: string;
  /** Small employers' relief. */
  ser?: boolean;
  employmentAllowance?: { claimed: boolean; max?: number };
  levy?: { liable: boolean; annualAllowance?: number };
  /** One for each tax month that has data. */
  months: readonly GivenSnapshot[];
  /**
   * What the year's previous payroll software reported, up to its last month. `months` include it, and none of it is
   * due again. Its `cisSufferedYtd` is only what earlier payments were lowered by; absent if nobody has said it.
   */
  before?: GivenSnapshot;
}

const ON_THE_BILL = ["tax", "eeNI", "erNI", "studentLoan", "pgLoan", "class1A", "levy"] as const;
const OFF_THE_BILL = ["statutoryRecovered", "employmentAllowance", "cis"] as const;
const PARTS = [...ON_THE_BILL, ...OFF_THE_BILL];

const NOTHING: LiabilityBreakdown = {
  tax: 0,
  eeNI: 0,
  erNI: 0,
  studentLoan: 0,
  pgLoan: 0,
  class1A: 0,
  levy: 0,
  statutoryRecovered: 0,
  employmentAllowance: 0,
  cis: 0,
};

function isTaxMonth(month: unknown): month is number {
  return typeof month === "number" && Number.isInteger(month) && month >= 1 && month <= 12;
}

export interface PaymentToName {
  accountsOfficeRef?: string;
  /** The start year. */
  taxYear: number;
  /** The tax month. */
  periodIndex: number;
  frequency?: HmrcFrequency;
}

/** The Accounts Office reference with the payment's year and month (GOV.UK, Pay employers' PAYE). */
export function paymentReference(payment: PaymentToName): string {
  const { accountsOfficeRef = "", taxYear, periodIndex, frequency } = payment;
  if (!Number.isInteger(taxYear)) throw new Error("paymentReference: taxYear required");
  if (!isTaxMonth(periodIndex)) throw new Error("paymentReference: periodIndex 1–12 required");
  const suffix = [(taxYear + 1) % 100, paidWith(periodIndex, frequency)];
  return (
    accountsOfficeRef.trim() + suffix.map((number) => String(number).padStart(2, "0")).join("")
  );
}

/** By when the pension contributions of a payday must be with the provider (the Pensions Regulator). */
export function pensionDueDate(payYmd: Day): Day {
  if (payYmd?.length !== 10 || toYmd(payYmd) === null) {
    throw new Error("pensionDueDate: YYYY-MM-DD required");
  }
  return moveOffWeekend(`${addYearsMonths(payYmd, 0, 1).slice(0, 8)}22`);
}

function recoveredToDate({ taxYear: y, ser = false }: LiabilityInput, paidYTD = {}): number {
  const { recovered, compensation } = computeRecoverable({ y, ser, paidYTD });
  return sumPounds([...Object.values(recovered), ...Object.values(compensation)]);
}

/** The Employment Allowance can only be set against the employer's own NICs. */
function allowanceFor({ employmentAllowance }: LiabilityInput, erNI: number | undefined): number {
  const max = employmentAllowance?.max || EMPLOYMENT_ALLOWANCE_MAX;
  return Math.max(0, Math.min(max, toPenny(erNI)));
}

/** What the previous software took off stays off, also when the allowance isn't claimed here. */
function allowanceUsedBefore(input: LiabilityInput): number {
  const { employmentAllowance, months, before } = input;
  const isClaimed =
    employmentAllowance?.claimed || months.some(({ allowanceClaimed }) => allowanceClaimed);
  return isClaimed ? allowanceFor(input, before?.erNI) : 0;
}

function levyToDate({ levy }: LiabilityInput, { month, payBillYtd = 0 }: GivenSnapshot): number {
  if (!levy?.liable) return 0;
  const { annualAllowance = 0 } = levy;
  return levyDue({ payBillYTD: payBillYtd, annualAllowance, taxMonth: month });
}

function partsToDate(
  input: LiabilityInput,
  snapshot: GivenSnapshot,
  employmentAllowance: number,
): LiabilityBreakdown {
  return {
    tax: toPenny(snapshot.tax),
    eeNI: toPenny(snapshot.eeNI),
    erNI: toPenny(snapshot.erNI),
    studentLoan: toPenny(snapshot.studentLoan),
    pgLoan: toPenny(snapshot.pgLoan),
    class1A: toPenny(snapshot.class1A),
    levy: levyToDate(input, snapshot),
    statutoryRecovered: recoveredToDate(input, snapshot.statutoryPaidYtd),
    employmentAllowance,
    cis: toPenny(snapshot.cisSufferedYtd),
  };
}

function totalOf(parts: LiabilityBreakdown): number {
  const [bill, off] = [ON_THE_BILL, OFF_THE_BILL].map((names) =>
    sumPounds(names.map((name) => parts[name])),
  );
  return subtractPounds(bill, off);
}

/**
 * What the previous software asked the employer to pay. A credit that it left, such as from recovered maternity pay, is
 * still with HMRC.
 */
function askedBefore(reported: LiabilityBreakdown): number {
  const bill = Math.max(0, totalOf({ ...reported, cis: 0 }));
  return subtractPounds(bill, reported.cis);
}

/** The year whose recovery rates are used in place of unknown ones; undefined if the year has its own. */
function borrowedRates(taxYear: number): TaxYearLabel | undefined {
  const year = recoveryRatesYear(taxYear);
  return year === taxYearFromStart(taxYear).label ? undefined : year;
}

function movement(now: LiabilityBreakdown, before: LiabilityBreakdown): LiabilityBreakdown {
  const moved = { ...NOTHING };
  for (const part of PARTS) moved[part] = subtractPounds(now[part], before[part]);
  return moved;
}

/** The month with which a month's payment is made. */
function paymentOf(month: number, { frequency, frequencyOf }: LiabilityInput): number {
  return paidWith(month, frequencyOf?.(month) ?? frequency);
}

/** Whether the previous software reported a part of the payment that a month begins. */
function isPartOfPayment(month: number, input: LiabilityInput, monthBefore = 0): boolean {
  const { before } = input;
  if (!before) return false;
  const payment = paymentOf(month, input);
  const paidBefore = monthBefore && paymentOf(monthBefore, input);
  return payment <= paymentOf(before.month, input) && payment > paidBefore;
}

/**
 * The first month with an allowance that didn't cover its employer NICs. A month that got none of it counts only if nobody has said
 * that the previous software claimed it: then the claim here seems to have done nothing.
 */
function monthWithoutAllowance(
  { before }: LiabilityInput,
  claims: readonly Pick<GivenSnapshot, "allowanceClaimed">[],
  months: readonly LiabilityMonth[],
): number | undefined {
  const isExpected = !before?.allowanceClaimed;
  const found = months.find(({ breakdown: { employmentAllowance, erNI } }, index) => {
    const isShort = claims[index]?.allowanceClaimed && employmentAllowance < erNI;
    return isShort && (employmentAllowance > 0 || isExpected);
  });
  return found?.month;
}

export function computeLiability(input: LiabilityInput): HmrcLiability {
  const { taxYear, accountsOfficeReference: accountsOfficeRef } = input;
  if (!Number.isInteger(taxYear)) {
    throw new Error("computeLiability: taxYear (start year) required");
  }
  const hasMonths: boolean = Array.isArray(input.months);
  if (!hasMonths) throw new Error("computeLiability: months[] required");
  const frequency = input.frequency === "quarterly" ? "quarterly" : "monthly";
  const snapshots = input.months
    .filter(({ month }) => isTaxMonth(month))
    .toSorted((a, b) => a.month - b.month);

  const usedBefore = allowanceUsedBefore(input);
  const reportedBefore = input.before ? partsToDate(input, input.before, usedBefore) : NOTHING;
  const toDate = snapshots.map((snapshot) => {
    const { month, final, erNI, recoveryReported } = snapshot;
    const { allowanceClaimed = input.employmentAllowance?.claimed } = snapshot;
    const allowance = allowanceClaimed ? allowanceFor(input, erNI) : usedBefore;
    const parts = partsToDate(input, snapshot, allowance);
    return { month, final, parts, owed: totalOf(parts), allowanceClaimed, recoveryReported };
  });
  const owedWith = new Map(toDate.map(({ month, owed }) => [paymentOf(month, input), owed]));

  const recoveryRatesOf = snapshots.length > 0 ? borrowedRates(taxYear) : undefined;
  const months: LiabilityMonth[] = [];
  let asked = askedBefore(reportedBefore);
  const creditBefore = subtractPounds(asked, totalOf(reportedBefore));
  let before = reportedBefore;
  for (const { month, final, parts, owed, recoveryReported } of toDate) {
    // A quarter never asks for more than is owed at its end: a later month's credit lowers its earlier months.
    const ownFrequency = input.frequencyOf?.(month) ?? frequency;
    const payment = paidWith(month, ownFrequency);
    const owedAtEnd = owedWith.get(payment) ?? owed;
    const askedNow = Math.max(asked, Math.min(owed, owedAtEnd));
    const amount = subtractPounds(askedNow, asked);
    const breakdown = movement(parts, before);
    const isEstimate = !final || (recoveryRatesOf !== undefined && parts.statutoryRecovered > 0);
    months.push({
      month,
      state: isEstimate ? "estimate" : "final",
      amount,
      carried: Math.min(subtractPounds(owed, askedNow), 0),
      credit: subtractPounds(amount, totalOf(breakdown)),
      dueDate: payeDueDate(taxYear, payment),
      ...(ownFrequency !== frequency && { frequency: ownFrequency }),
      reference: paymentReference({ accountsOfficeRef, taxYear, periodIndex: payment }),
      breakdown,
      ...(isPartOfPayment(month, input, months.at(-1)?.month) && { alsoReportedBefore: true }),
      ...(breakdown.statutoryRecovered > 0 && recoveryReported && { recoveryReported }),
    });
    asked = askedNow;
    before = parts;
  }
  const allowanceEndsIn = monthWithoutAllowance(input, toDate, months);
  const recovers = before.statutoryRecovered > 0;
  const isCisSetOffOpen =
    input.before && input.before.cisSufferedYtd === undefined && before.cis > 0;
  return {
    frequency,
    taxYear,
    months,
    ...(recovers && recoveryRatesOf && { recoveryRatesOf }),
    ...(usedBefore > 0 && { allowanceUsedBefore: usedBefore }),
    ...(usedBefore > 0 && allowanceEndsIn && { allowanceEndsIn }),
    ...(creditBefore > 0 && { creditBefore }),
    ...(isCisSetOffOpen && { isCisSetOffOpen }),
  };
}
