/** A payment that covers several pay periods: equal parts, each worked out on one period (NIM08710). */
import { penceOf, poundsOf, toPenny } from "../money/pounds.ts";

/** Truncates to an integer of at least 1. NaN and infinite values give 1. */
export function wholePeriods(periods: number): number {
  return Number.isFinite(periods) ? Math.max(1, Math.trunc(periods)) : 1;
}

/** Equal parts in whole pence; the last takes the rest, so that they add up to the amount. */
export function splitEqually(amount: number, parts: number): number[] {
  const count = wholePeriods(parts);
  const pence = penceOf(amount);
  const part = Math.trunc(pence / count);
  const equal = Array.from({ length: count - 1 }, () => poundsOf(part));
  return [...equal, poundsOf(pence - part * (count - 1))];
}

export function sumOverPeriods(
  amount: number,
  periods: number,
  fn: (part: number) => number,
): number {
  if (wholePeriods(periods) === 1) return fn(amount);
  const total = splitEqually(amount, periods).reduce((sum, part) => sum + fn(part), 0);
  return toPenny(total);
}

/** `sumOverPeriods` over two amounts that belong together, such as pay and benefits. */
export function sumOverPeriodsWith(
  a: number,
  b: number,
  periods: number,
  fn: (partOfA: number, partOfB: number) => number,
): number {
  if (wholePeriods(periods) === 1) return fn(a, b);
  const partsOfB = splitEqually(b, periods);
  const total = splitEqually(a, periods).reduce(
    (sum, part, index) => sum + fn(part, partsOfB[index] ?? 0),
    0,
  );
  return toPenny(total);
}
