/** Chooses the PAYE table (week or month number, cumulative or not) for a payment and calculates its tax. */
import type { PayFrequency, PeriodBasis } from "@quorvex/contracts/payPeriod";
import type { TaxBands } from "@quorvex/contracts/taxYearConfig";
import { basisOf, IRREGULAR, MONTHS_IN_PERIOD, WEEKS_IN_PERIOD } from "../calendar/payPeriods.ts";
import { payeTax } from "./payeTax.ts";
import { withStandardCode } from "./taxCode.ts";

export interface IncomeTaxInput {
  /** This payment's taxable pay. */
  salary: number;
  /** Monthly when absent. */
  freq?: PayFrequency | null;
  code: string;
  /** Only `false` selects the cumulative basis; null and undefined don't. */
  basisNonCumulative?: boolean | null;
  /** Taxable pay and tax of the year before this payment: 0 when there was none, absent when unknown. */
  grossPayYTD?: number | null;
  taxPaidYTD?: number | null;
  /** The tax week or month of the payment. */
  periodNumber?: number | null;
  /** The payrolled benefits in the taxable pay. */
  pbik?: number | null;
  /** Irregular and one-off payments on the Week1 basis: the weeks that this one covers. */
  weeksSinceLastPayment?: number | null;
  taxBands: TaxBands;
}

interface PayeTable {
  basis: PeriodBasis;
  n: number;
  nonCumulative: boolean;
}

/**
 * The table for a regular payment. Cumulative: the table of the last week or month covered. Non-cumulative:
 * the table for the period's length (PAYErout §13.5). A payday after week 52 or month 12 is always
 * non-cumulative (PAYErout §14).
 */
function scheduledTable(freq: PayFrequency, periodNumber: number | null): PayeTable {
  const basis = basisOf(freq);
  const length = MONTHS_IN_PERIOD[freq] ?? WEEKS_IN_PERIOD[freq] ?? 1;
  const onItsOwn = { basis, n: length, nonCumulative: true };
  if (periodNumber === null) return onItsOwn;
  const n = Math.ceil(periodNumber / length) * length;
  return n > (basis === "month" ? 12 : 52) ? onItsOwn : { basis, n, nonCumulative: false };
}

/** Payments without a schedule use the weekly tables and have no week 53 (CWG2 §1.7). */
function irregularTable(periodNumber: number | null, weeksCovered: number): PayeTable {
  return periodNumber === null
    ? { basis: "week", n: weeksCovered, nonCumulative: true }
    : { basis: "week", n: Math.min(52, periodNumber), nonCumulative: false };
}

/**
 * The period number for the cumulative basis. Null on Week1/Month1, or if year-to-date figures are missing.
 */
function cumulativePeriod(input: IncomeTaxInput): number | null {
  const { basisNonCumulative, grossPayYTD, taxPaidYTD, periodNumber } = input;
  const isKnown = (grossPayYTD ?? null) !== null && (taxPaidYTD ?? null) !== null;
  return basisNonCumulative === false && isKnown ? (periodNumber ?? null) : null;
}

/** The tax of one payment in pounds; negative for a refund. */
export function appIncomeTax(input: IncomeTaxInput): number {
  const freq = input.freq ?? "M1";
  const period = cumulativePeriod(input);
  const table = IRREGULAR.includes(freq)
    ? irregularTable(period, input.weeksSinceLastPayment ?? 1)
    : scheduledTable(freq, period);
  return payeTax({
    // No object spread here: it would take 90% of the calculation's time.
    basis: table.basis,
    n: table.n,
    nonCumulative: table.nonCumulative,
    pay: input.salary,
    pbik: input.pbik ?? 0,
    priorPayToDate: input.grossPayYTD ?? 0,
    priorTaxToDate: input.taxPaidYTD ?? 0,
    code: withStandardCode(input.code.trim().toUpperCase()),
    taxBands: input.taxBands,
  }).tax;
}

/**
 * The weeks that an irregular payment on the Week1 basis covers (CWG2 §1.7): since the last payment of this
 * tax year, or since the employment began in it, or since 6 April.
 */
export function irregularWeeks(
  taxWeek: number,
  previousPaymentWeek?: number | null,
  startWeek?: number | null,
): number {
  return Math.max(1, Math.min(52, taxWeek) - (previousPaymentWeek ?? startWeek ?? 0));
}
