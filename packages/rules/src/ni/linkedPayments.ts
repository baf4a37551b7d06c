/** Converts stored payments to what aggregation needs: payday, NI letter and figures. */
import type {
  AggregatedFigures,
  AggregationPayment,
  LinkedEmployment,
  NiPeers,
} from "@quorvex/contracts/niAggregation";
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { toYmd } from "../calendar/days.ts";
import { normaliseFreq } from "../calendar/payPeriods.ts";
import { niLetterOf } from "./niLetters.ts";
import { sumPounds } from "../money/pounds.ts";

/**
 * Linked companies supply only payments liable to Class 1 NICs. This employment's history has all payments.
 */
export interface OwnPayment extends AggregationPayment {
  payment?: { niLiable?: boolean | null } | null;
}

export interface PaidEarnings {
  paidOn: Day;
  letter: string;
  /** Null if the payroll has no stored figures. */
  figures: AggregatedFigures | null;
}

export interface LinkedEarnings extends PaidEarnings {
  payment: AggregationPayment;
  employment: LinkedEmployment | null;
  /** Null if neither the payment nor its employment has a frequency. */
  freq: PayFrequency | null;
}

function isNumber(value: unknown): boolean {
  return typeof value === "number" && Number.isFinite(value);
}

function figuresOf({ inPeriod }: AggregationPayment): AggregatedFigures | null {
  return inPeriod && [inPeriod.nicEarnings, inPeriod.eeNIC, inPeriod.erNIC].every(isNumber)
    ? inPeriod
    : null;
}

function earningsOf(payment: AggregationPayment): PaidEarnings[] {
  const paidOn = toYmd(payment.paymentDate);
  if (paidOn === null) return [];
  const letter = niLetterOf(payment.inPeriod?.letter || payment.NIlettersAndValues?.niLetter);
  return [{ paidOn, letter, figures: figuresOf(payment) }];
}

/** The correction of a closed year is stored like a payment of that year, but pays nothing and has no figures. */
export function isCorrection({ inPeriod, NIlettersAndValues: ni }: AggregationPayment): boolean {
  return !inPeriod && ni?.grossEarningsForNICsInPd === 0;
}

/** Excludes pay that isn't liable to Class 1 NICs, such as pay before the 16th birthday. */
export function paidEarnings(payments: readonly OwnPayment[]): PaidEarnings[] {
  return payments
    .filter((paid) => paid.payment?.niLiable !== false && !isCorrection(paid))
    .flatMap(earningsOf);
}

/** Excludes employments for which aggregation was judged not reasonably practicable (NIM10009). */
export function linkedPayments(peers: NiPeers | null | undefined): LinkedEarnings[] {
  return (peers?.rows ?? []).flatMap((payment) => {
    const employment = peers?.records[payment.rec] ?? null;
    if (employment?.notPracticable) return [];
    const freq = normaliseFreq(payment.period?.freq) ?? normaliseFreq(employment?.payrollType);
    return earningsOf(payment).map((earnings) => ({ ...earnings, payment, employment, freq }));
  });
}

type Figure = Exclude<keyof AggregatedFigures, "letter">;

export function sumOf(payments: readonly PaidEarnings[], figure: Figure): number {
  return sumPounds(payments.map(({ figures }) => figures?.[figure]));
}

export function isPaidIn({ start, end }: DayRange): (payment: { paidOn: Day }) => boolean {
  return ({ paidOn }) => paidOn >= start && paidOn <= end;
}
