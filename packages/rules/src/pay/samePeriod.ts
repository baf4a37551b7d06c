/**
 * An extra payment in a pay period that was already paid: NICs, loans and pension are due on the period's
 * total less what was taken before (CWG2 §1.12), so thresholds and free pay are given only once.
 */
import type { DayRange, PeriodIdentity } from "@quorvex/contracts/payPeriod";
import type { InPeriodFigures } from "@quorvex/contracts/payment";
import { toYmd } from "../calendar/days.ts";
import {
  IRREGULAR,
  isExtraPeriod,
  normaliseFreq,
  overlaps,
  periodRange,
} from "../calendar/payPeriods.ts";
import { penceOf, poundsOf, sumPounds } from "../money/pounds.ts";

/** The figures that have to be there before payments can be added up. */
export const INPERIOD_FIELDS = [
  "nicEarnings",
  "loanEarnings",
  "pensionEarnings",
  "eeNIC",
  "erNIC",
  "studentLoan",
  "pgLoan",
  "eePension",
  "erPension",
] as const satisfies readonly (keyof InPeriodFigures)[];

type InPeriodField = (typeof INPERIOD_FIELDS)[number];
export type InPeriodTotals = Record<InPeriodField | "eePensionGross", number>;

/** A `Date` on the server, a string in JSON. */
type Instant = Date | string | null | undefined;

/** An earlier payment as the payroll history lists it. */
export interface PeriodPayment {
  paymentDate?: unknown;
  createdAt?: Instant;
  period?: Partial<Pick<PeriodIdentity, "start" | "end">> | null;
  /** Whether it was taxed on the Week1/Month1 basis. */
  basisNonCumulative?: boolean | null;
  taxDeducted?: number | null;
  inPeriod?: Partial<InPeriodFigures> | null;
}

function storedRange({ period }: PeriodPayment): DayRange | null {
  return period?.start && period.end ? { start: period.start, end: period.end } : null;
}

/** The payments made up to the payday in its pay period; irregular payments are a period each. */
export function earlierInSamePeriod<T extends PeriodPayment>(
  payments: readonly T[] | null | undefined,
  payDay: unknown,
  freq: unknown,
): T[] {
  const day = toYmd(payDay);
  const frequency = normaliseFreq(freq);
  if (!payments || day === null || frequency === null || IRREGULAR.includes(frequency)) return [];
  const period = periodRange(day, frequency);
  return payments.filter((payment) => {
    const paidOn = toYmd(payment.paymentDate);
    return paidOn !== null && paidOn <= day && overlaps(storedRange(payment), period);
  });
}

function isNumber(value: unknown): value is number {
  return typeof value === "number" && Number.isFinite(value);
}

function hasFigures(
  figures: Partial<InPeriodFigures> | null | undefined,
): figures is InPeriodFigures {
  return Boolean(figures) && INPERIOD_FIELDS.every((field) => isNumber(figures?.[field]));
}

/** Null if any amount is missing. */
function sumKnown(amounts: readonly unknown[]): number | null {
  const known = amounts.filter(isNumber);
  return known.length === amounts.length ? sumPounds(known) : null;
}

/**
 * The totals of the period's payments. Null if any payment has no stored figures: they are never estimated.
 */
export function sumInPeriod(
  payments: readonly Pick<PeriodPayment, "inPeriod">[],
): InPeriodTotals | null {
  const figures = payments.map((payment) => payment.inPeriod).filter(hasFigures);
  if (figures.length === 0 || figures.length < payments.length) return null;
  const totals = Object.fromEntries(
    INPERIOD_FIELDS.map((field) => [field, sumPounds(figures.map((one) => one[field]))]),
  ) as Record<InPeriodField, number>;
  const grossPensions = figures.map((one) => one.eePensionGross ?? one.eePension);
  return { ...totals, eePensionGross: sumPounds(grossPensions) };
}

/**
 * The deduction for an extra payment: the amount due on the period's total minus the amount already deducted.
 */
export function dueNow(totalAmount: number, alreadyAmount: number): number {
  return poundsOf(Math.max(0, penceOf(totalAmount) - penceOf(alreadyAmount)));
}

export interface ExtraTaxBasis {
  error: null | "basisChanged" | "noBasis";
  /** The period's basis: true for Week1/Month1. */
  basis: boolean;
  /**
   * True if tax is calculated on the period's total, with free pay given once (PAYE Regulations 2003, reg.
   * 29(2)).
   */
  extraNonCum: boolean;
  earlierTax: number;
  earlierPbik: number;
  earlierTaxable: number;
}

export interface ExtraPaymentFacts {
  /** The basis that this payment would have by itself. */
  basisNonCumulative: boolean;
  payDay: unknown;
  freq: unknown;
  /** The Week1/Month1 flag of the employee's record, and when it or such a code was last set. */
  flag?: boolean;
  flagSetAt?: Instant;
}

function timeOf(instant: Instant): number {
  return instant ? new Date(instant).getTime() : Number.NaN;
}

/**
 * Whether an HMRC notice changed the tax basis between the payments. Any other difference comes from the
 * starter rules, which tax a first payment non-cumulatively; then the period keeps its original basis.
 */
function changedWithinPeriod(
  payments: readonly PeriodPayment[],
  { flag = false, flagSetAt }: ExtraPaymentFacts,
): boolean {
  if (flag) return true;
  const setAt = timeOf(flagSetAt);
  const madeAt = payments.map((payment) => timeOf(payment.createdAt)).filter(Number.isFinite);
  return madeAt.length === 0 ? Number.isFinite(setAt) : madeAt.some((time) => setAt > time);
}

function isMonth1(payment: PeriodPayment): boolean {
  return payment.basisNonCumulative === true;
}

/** Whether an extra payment is taxed cumulatively as usual, or non-cumulatively on the period's total. */
export function extraTaxBasis(
  payments: readonly PeriodPayment[],
  facts: ExtraPaymentFacts,
): ExtraTaxBasis {
  const basis = payments.some(isMonth1);
  const result: ExtraTaxBasis = {
    error: null,
    basis,
    extraNonCum: false,
    earlierTax: 0,
    earlierPbik: 0,
    earlierTaxable: 0,
  };
  if (payments.length === 0) return { ...result, error: "noBasis" };
  const isMixed = basis && !payments.every(isMonth1);
  const differs = basis !== facts.basisNonCumulative;
  if (isMixed || (differs && changedWithinPeriod(payments, facts))) {
    return { ...result, error: "basisChanged" };
  }
  // Weeks 53, 54 and 56 are always non-cumulative, whatever the code's basis (CWG2 §1.13).
  if (!basis && !isExtraPeriod(facts.payDay, facts.freq)) return result;

  const earlierTax = sumKnown(payments.map((payment) => payment.taxDeducted));
  const earlierPbik = sumKnown(payments.map(({ inPeriod }) => inPeriod?.pbik));
  const earlierTaxable = sumKnown(
    payments.map(({ inPeriod }) => inPeriod?.taxEarnings ?? inPeriod?.nicEarnings),
  );
  if (earlierTax === null || earlierPbik === null || earlierTaxable === null) {
    return { ...result, error: "noBasis" };
  }
  return { ...result, extraNonCum: true, earlierTax, earlierPbik, earlierTaxable };
}
