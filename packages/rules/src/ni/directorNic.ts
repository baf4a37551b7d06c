/** A director's NICs on the earnings of the director period to date (CA44). */
import type { DirectorNicMethod, NiBands, NiSegment } from "@quorvex/contracts/niFigures";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import type { NicConfig } from "@quorvex/contracts/taxYearConfig";
import { type Contributions, niBandsOf, nicForPeriods } from "./class1Nic.ts";
import { directorThresholds } from "./directorPeriod.ts";
import { niLetterOf } from "./niLetters.ts";
import type { NiThresholds } from "./niThresholds.ts";
import { mergeLetters, nicPerSegment, type SegmentNic } from "./nicSegments.ts";
import { subtractPounds, sumPounds } from "../money/pounds.ts";

/** Earnings under these letters take the lower part of the thresholds; C isn't one of them. */
const REDUCED_RATE: ReadonlySet<string> = new Set(["B", "E", "I"]);

export interface DirectorDue extends Contributions, NiBands {
  byLetter: SegmentNic[];
  thresholds: NiThresholds;
}

export interface DirectorEarnings {
  segments: readonly NiSegment[];
  nic: NicConfig;
  weeks: number;
}

/** The NICs due on all earnings of the director period, which may have been under several letters. */
export function directorNicDueSegments({ segments, nic, weeks }: DirectorEarnings): DirectorDue {
  const thresholds = directorThresholds(nic, weeks);
  const isReduced = ({ letter }: NiSegment): boolean => REDUCED_RATE.has(letter);
  const ordered = [
    ...segments.filter(isReduced),
    ...segments.filter((segment) => !isReduced(segment)),
  ];
  const byLetter = nicPerSegment(ordered, thresholds, nic);
  return {
    employee: sumPounds(byLetter.map((part) => part.employee)),
    employer: sumPounds(byLetter.map((part) => part.employer)),
    ...niBandsOf(sumPounds(byLetter.map((part) => part.gross)), thresholds),
    byLetter,
    thresholds,
  };
}

export interface DirectorEarningsUnderOneLetter {
  grossToDate: number;
  category?: string | null;
  nic: NicConfig;
  weeks: number;
}

export function directorNicDue(earnings: DirectorEarningsUnderOneLetter): DirectorDue {
  const { grossToDate, category, nic, weeks } = earnings;
  const segments = [{ letter: niLetterOf(category), gross: grossToDate }];
  return directorNicDueSegments({ segments, nic, weeks });
}

/** Adds a payment to the segment of its NI letter. Segments stay in order of first use. */
export function addToSegments(
  segments: readonly NiSegment[],
  letter: string | null | undefined,
  gross: number,
): NiSegment[] {
  return mergeLetters([
    ...segments,
    { letter: niLetterOf(letter), gross: Math.max(0, gross || 0) },
  ]);
}

/** The director period so far. */
export interface DirectorBefore {
  segments?: readonly NiSegment[] | null;
  /** In place of segments: earnings that were all under this payment's letter. */
  gross?: number;
  employee?: number | null;
  employer?: number | null;
}

export interface DirectorPayment {
  method: DirectorNicMethod;
  /** The last payment of the year or of the directorship. */
  final?: boolean;
  gross: number;
  freq: PayFrequency;
  periods?: number;
  category?: string | null;
  nic: NicConfig;
  weeks: number;
  before?: DirectorBefore;
}

/** The NICs of one payment. Negative amounts are refunds. */
export type DirectorPaymentNic = Contributions & { segments: NiSegment[] } & (
    | { annual: false; bandsYTD?: undefined; byLetter?: undefined }
    | { annual: true; bandsYTD: NiBands; byLetter: SegmentNic[] }
  );

function segmentsBefore(before: DirectorBefore, category: string): readonly NiSegment[] {
  if (before.segments) return before.segments;
  return before.gross && before.gross > 0 ? [{ letter: category, gross: before.gross }] : [];
}

/**
 * AN (annual method) calculates every payment on the year to date. AL (alternative method) calculates
 * payments as for an ordinary employee, then recalculates the whole year in the final payment.
 */
export function directorNicThisPayment(payment: DirectorPayment): DirectorPaymentNic {
  const { method, final = false, gross, freq, periods = 1, nic, weeks, before = {} } = payment;
  const category = niLetterOf(payment.category);
  const segments = addToSegments(segmentsBefore(before, category), category, gross);
  if (method === "AL" && !final) {
    const { employee, employer } = nicForPeriods({ gross, freq, category, nic, periods });
    return { employee, employer, annual: false, segments };
  }
  const due = directorNicDueSegments({ segments, nic, weeks });
  return {
    employee: subtractPounds(due.employee, before.employee),
    employer: subtractPounds(due.employer, before.employer),
    annual: true,
    segments,
    bandsYTD: { atLEL: due.atLEL, lelToPT: due.lelToPT, ptToUEL: due.ptToUEL },
    byLetter: due.byLetter,
  };
}
