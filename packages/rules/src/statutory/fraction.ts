/** Exact fractions of pence, so that statutory pay is rounded only once, at the end. */

export interface Fraction {
  num: bigint;
  den: bigint;
}

/** Converts a stored fraction. Null if it is missing or invalid. */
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

/** For display only. Never calculate an amount from the result. */
export function asNumber({ num, den }: Fraction): number {
  return Number(num) / Number(den);
}

/**
 * `parts`/`whole` of a weekly rate, in pence. A fraction of a penny is always rounded up (SMP Regulations
 * 1986 reg. 28, and the equivalent rules for the other statutory payments).
 */
export function shareOfWeek(rate: Fraction, parts: number, whole: number): number {
  const divisor = rate.den * BigInt(whole);
  return Number((rate.num * BigInt(parts) + divisor - 1n) / divisor);
}
