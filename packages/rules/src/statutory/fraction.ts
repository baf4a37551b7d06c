/** Exact fractions of pence: statutory pay is worked on them up to its one rounding. */

export interface Fraction {
  num: bigint;
  den: bigint;
}

/** A stored fraction; null when it is none. */
export function fractionOf(
  stored: { num?: number | null; den?: number | null } | null | undefined,
): Fraction | null {
  const { num, den } = stored ?? {};
  const isUsable = Number.isSafeInteger(num) && Number.isSafeInteger(den) && Number(den) > 0;
  return isUsable ? { num: BigInt(Number(num)), den: BigInt(Number(den)) } : null;
}

export function wholePence(pence: number): Fraction {
  return { num: BigInt(pence), den: 1n };
}

export function percentOf({ num, den }: Fraction, percent: number): Fraction {
  return { num: num * BigInt(percent), den: den * 100n };
}

export function isLess(a: Fraction, b: Fraction): boolean {
  return a.num * b.den < b.num * a.den;
}

/** A fraction to show; no amount is worked on it. */
export function asNumber({ num, den }: Fraction): number {
  return Number(num) / Number(den);
}

/**
 * `parts` of the `whole` parts of a weekly rate. A fraction of a penny is always made up to a whole one
 * (SMP Regulations 1986 reg. 28, and the like for every other statutory payment).
 */
export function shareOfWeek(rate: Fraction, parts: number, whole: number): number {
  const divisor = rate.den * BigInt(whole);
  return Number((rate.num * BigInt(parts) + divisor - 1n) / divisor);
}
