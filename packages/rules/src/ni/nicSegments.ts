/** Earnings under several letters stacked on one set of thresholds: each letter bears its own slice. */
import type { LetterNic, NiBands, NiSegment } from "@quorvex/contracts/niFigures";
import type { NicConfig } from "@quorvex/contracts/taxYearConfig";
import { niBandsOf, nicOnSlice } from "./class1Nic.ts";
import { niLetterOf } from "./niLetters.ts";
import type { NiThresholds } from "./niThresholds.ts";
import { addPounds, subtractPounds } from "../money/pounds.ts";

export interface SegmentNic extends LetterNic {
  gross: number;
}

/** One segment a letter, in the order in which the letters were first used. */
export function mergeLetters(segments: readonly NiSegment[]): NiSegment[] {
  const totals = new Map<string, number>();
  for (const segment of segments) {
    const letter = niLetterOf(segment.letter);
    totals.set(letter, addPounds(totals.get(letter), segment.gross));
  }
  return Array.from(totals, ([letter, gross]) => ({ letter, gross }));
}

/**
 * The bands that the earnings from `lo` to `hi` add. The LEL goes whole to the slice that reaches it,
 * for it is only reported in whole multiples.
 */
export function bandsBetween(lo: number, hi: number, thresholds: NiThresholds): NiBands {
  const upTo = niBandsOf(hi, thresholds);
  const before = niBandsOf(lo, thresholds);
  return {
    atLEL: upTo.atLEL - before.atLEL,
    lelToPT: subtractPounds(upTo.lelToPT, before.lelToPT),
    ptToUEL: subtractPounds(upTo.ptToUEL, before.ptToUEL),
  };
}

/** NICs segment by segment, in the order given; segments without earnings fall out. */
export function nicPerSegment(
  segments: readonly NiSegment[],
  thresholds: NiThresholds,
  nic: NicConfig,
): SegmentNic[] {
  let lo = 0;
  return segments
    .filter((segment) => segment.gross > 0)
    .map(({ letter, gross }) => {
      const hi = addPounds(lo, gross);
      const contributions = nicOnSlice({ lo, hi, thresholds, category: letter, nic });
      const bands = bandsBetween(lo, hi, thresholds);
      lo = hi;
      return { letter, gross, ...contributions, ...bands };
    });
}
