/**
 * Class 1 NICs of a person paid by several associated companies. The earnings are charged as one payment
 * (SSCBA 1992 sch. 1 para. 1(1)(b), SSCR 2001 reg. 15): each payment is charged the NICs on the earnings
 * period's total, minus the NICs already paid in that period.
 */
import type { NiPeers } from "@quorvex/contracts/niAggregation";
import type { NiBands } from "@quorvex/contracts/niFigures";
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { type LoanBasis, loanBasis, loanBesideDirector } from "./aggregatedLoan.ts";
import { areAllSent, refusalOf } from "./aggregationChecks.ts";
import type { AggregationInput } from "./aggregationInput.ts";
import { type AggregationRefusalCode, AT_HMRC, DIRECTOR_YEAR } from "./aggregationRefusals.ts";
import { type AggregationWindow, directorWindow, periodWindow } from "./aggregationWindow.ts";
import type { Contributions } from "./class1Nic.ts";
import { directorPeriodOf, directorThresholds } from "./directorPeriod.ts";
import { nicOnSegments } from "./letterOrder.ts";
import {
  isPaidIn,
  type LinkedEarnings,
  linkedPayments,
  paidEarnings,
  type PaidEarnings,
  sumOf,
} from "./linkedPayments.ts";
import { niLetterOf } from "./niLetters.ts";
import { bandsBetween } from "./nicSegments.ts";
import { periodThresholds } from "./niThresholds.ts";
import { addPounds, subtractPounds } from "../money/pounds.ts";

export interface AggregationRefused {
  aggregated: true;
  error: AggregationRefusalCode;
  reason?: typeof AT_HMRC | typeof DIRECTOR_YEAR;
}

/** The payments at linked companies that were included in an aggregation. */
export interface AggregationBasis {
  payrollIds: string[];
  nicEarnings: number;
  eeNIC: number;
  erNIC: number;
}

/** The NICs of this payment. Negative if earlier payments paid more than is now due on the total. */
interface BorneNic extends Contributions {
  aggregated: true;
  error?: undefined;
  /** This payment's part of the FPS bands. */
  slices: NiBands;
  basis: AggregationBasis;
  loan: LoanBasis | null;
  freq: PayFrequency;
}

export type AggregatedNic = BorneNic &
  (
    | { mode: "period"; range: DayRange }
    | { mode: "director"; weeks: number; start: Day; range?: undefined }
  );

/** This employment's earlier payments in the window. */
function ownEarlierIn(window: AggregationWindow, input: AggregationInput): PaidEarnings[] {
  const { own, ownEarlier, ownEarlierLetter, payDay, freq } = input;
  if (window.mode === "period" && window.freq === freq) {
    const letter = niLetterOf(ownEarlierLetter);
    return ownEarlier ? [{ paidOn: payDay, letter, figures: ownEarlier }] : [];
  }
  const range = window.mode === "period" ? window.range : { start: window.start, end: payDay };
  return paidEarnings(own).filter(isPaidIn(range));
}

function basisOf(linked: readonly LinkedEarnings[]): AggregationBasis {
  return {
    payrollIds: linked.flatMap(({ payment }) => payment.payrollId ?? []),
    nicEarnings: sumOf(linked, "nicEarnings"),
    eeNIC: sumOf(linked, "eeNIC"),
    erNIC: sumOf(linked, "erNIC"),
  };
}

function shareOfTotal(
  window: AggregationWindow,
  { nic, gross, category }: AggregationInput,
  earlier: readonly PaidEarnings[],
): Contributions & { slices: NiBands } {
  const thresholds =
    window.mode === "director"
      ? directorThresholds(nic, window.weeks)
      : periodThresholds(nic, window.freq);
  const thisPayment = { letter: niLetterOf(category), gross: Math.max(0, gross || 0) };
  const segments = earlier.map(({ letter, figures }) => ({
    letter,
    gross: figures?.nicEarnings ?? 0,
  }));
  const due = nicOnSegments([...segments, thisPayment], thresholds, nic);
  const earned = sumOf(earlier, "nicEarnings");
  return {
    employee: subtractPounds(due.employee, sumOf(earlier, "eeNIC")),
    employer: subtractPounds(due.employer, sumOf(earlier, "erNIC")),
    slices: bandsBetween(earned, addPounds(earned, thisPayment.gross), thresholds),
  };
}

/** What the refusal's advice depends on, beside its code. */
function reasonOf(
  window: AggregationWindow,
  error: AggregationRefusalCode,
): AggregationRefused["reason"] {
  if (error === "AGG_OTHER_OPEN_RUN") return areAllSent(window) ? AT_HMRC : undefined;
  const isOfOnePayment = error === "AGG_NO_BASIS" || error === "AGG_OTHER_MULTI_PERIOD";
  return isOfOnePayment && window.mode === "director" ? DIRECTOR_YEAR : undefined;
}

/** Counts all of the person's other payments. */
function aggregateAll(input: AggregationInput): AggregatedNic | AggregationRefused | null {
  const { employee, payDay, freq, peers } = input;
  if (employee.niAggregationOff || !peers?.rows.length) return null;
  // Without a method the director's own calculation refuses the payment.
  if (directorPeriodOf(employee, payDay)?.error) return null;

  const linked = linkedPayments(peers);
  const window =
    directorWindow(payDay, employee, peers, linked) ?? periodWindow(payDay, freq, linked);
  if (window === null) return null;
  if ("error" in window) return { aggregated: true, error: window.error };
  if (window.linked.length === 0) return null;

  const ownEarlier = ownEarlierIn(window, input);
  const error = refusalOf(window, input, ownEarlier);
  if (error !== null) {
    const reason = reasonOf(window, error);
    return { aggregated: true, error, ...(reason && { reason }) };
  }
  const borne = {
    aggregated: true,
    ...shareOfTotal(window, input, [...window.linked, ...ownEarlier]),
    basis: basisOf(window.linked),
  } as const;
  if (window.mode === "director") {
    const { mode, weeks, start } = window;
    return { ...borne, mode, freq, weeks, start, loan: loanBesideDirector(window, payDay, freq) };
  }
  const { mode, range } = window;
  return { ...borne, mode, freq: window.freq, range, loan: loanBasis(window.freq, window.linked) };
}

/** What stops a payment beside another record at this company too: the clerk can settle these here. */
const SETTLED_HERE: readonly AggregationRefusalCode[] = ["AGG_OTHER_OPEN_RUN", "AGG_DIRECTOR_AL"];

function withoutSameCompany({ records, rows }: NiPeers): NiPeers {
  return {
    // The payments name their record by its place in the list.
    records: records.map((record) =>
      record.isSameCompany ? { ...record, notPracticable: true } : record,
    ),
    rows: rows.filter(({ isSameCompany }) => !isSameCompany),
  };
}

export interface CountedPeers {
  peers: NiPeers | null;
  /** The pay by the person's other record at this company is left out. */
  isOtherRecordLeftOut: boolean;
}

/**
 * Which of the person's other payments count. If they can't be aggregated, those of associated companies refuse the payment.
 * Those of this company itself are left out, because nobody may stay unpaid for a second record.
 */
export function countedPeers(input: AggregationInput): CountedPeers {
  const { peers = null } = input;
  const all = { peers, isOtherRecordLeftOut: false };
  if (!peers?.rows.some(({ isSameCompany }) => isSameCompany)) return all;
  const error = aggregateAll(input)?.error;
  if (!error || SETTLED_HERE.includes(error)) return all;
  return { peers: withoutSameCompany(peers), isOtherRecordLeftOut: true };
}

/** Null when no linked company paid the person in the earnings period: the ordinary calculation applies. */
export function aggregateNic(input: AggregationInput): AggregatedNic | AggregationRefused | null {
  return aggregateAll({ ...input, peers: countedPeers(input).peers });
}
