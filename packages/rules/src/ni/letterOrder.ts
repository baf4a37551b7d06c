/** Earnings of one period under several letters, charged in the published order (CWG2 §3.5.1). */
import type { NiSegment } from "@quorvex/contracts/niFigures";
import type { NicConfig } from "@quorvex/contracts/taxYearConfig";
import type { Contributions } from "./class1Nic.ts";
import { mergeLetters, nicPerSegment } from "./nicSegments.ts";
import type { NiThresholds } from "./niThresholds.ts";
import { sumPounds } from "../money/pounds.ts";

/** M and H have the same rank. */
const RANK: ReadonlyMap<string, number> = new Map([
  ["Z", 0],
  ["M", 1],
  ["H", 1],
  ["J", 2],
  ["B", 3],
  ["A", 4],
  ["C", 5],
]);

/** One letter needs no order; for Freeport, Investment Zone and veteran letters none is published. */
export function canBeOrdered(letters: ReadonlySet<string>): boolean {
  return letters.size <= 1 || [...letters].every((letter) => RANK.has(letter));
}

export function nicOnSegments(
  segments: readonly NiSegment[],
  thresholds: NiThresholds,
  nic: NicConfig,
): Contributions {
  const rankOf = ({ letter }: NiSegment): number => RANK.get(letter) ?? RANK.size;
  const ordered = mergeLetters(segments).toSorted((a, b) => rankOf(a) - rankOf(b));
  const charged = nicPerSegment(ordered, thresholds, nic);
  return {
    employee: sumPounds(charged.map((part) => part.employee)),
    employer: sumPounds(charged.map((part) => part.employer)),
  };
}
