/**
 * NICs on earnings under several letters that share one set of thresholds. Each letter is charged its slice.
 */
import type { LetterNic, NiBands, NiSegment } from "@quorvex/contracts/niFigures";
import type { NicConfig } from "@quorvex/contracts/taxYearConfig";
import { niBandsOf, nicOnSlice } from "./class1Nic.ts";
import { niLetterOf } from "./niLetters.ts";
import type { NiThresholds } from "./niThresholds.ts";
import { addPounds, subtractPounds } from "../money/pounds.ts";

export interface SegmentNic extends LetterNic {
  gross: number;
}

/** Merges segments into one per letter, in order of first use. */
export function mergeLetters(segments: readonly NiSegment[]): NiSegment[] {
  const totals = new Map<string, number>();
  for (const segment of segments) {
    const letter = niLetterOf(segment.letter);
    totals.set(letter, addPounds(totals.get(letter), segment.gross));
  }
  return Array.from(totals, ([letter, gross]) => ({ letter, gross }));
}

/**
 * The band amounts added by the earnings from `lo` to `hi`. The whole LEL goes to the slice that reaches it,
 * because the LEL is only reported in whole multiples.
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

/** NICs for each segment, in the order given. Segments without earnings are omitted. */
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
