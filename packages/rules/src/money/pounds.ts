/** Amounts are pounds in records and whole pence in sums, so that no total is a floating-point one. */

type Amount = number | null | undefined;

/**
 * An amount in whole pence. Recorded amounts are whole pence already, so this only takes off the binary error;
 * half a penny that a caller brings goes up, and what isn't a number counts as nothing.
 */
export function penceOf(pounds: Amount): number {
  const finer = Math.round((pounds ?? 0) * 1_000_000);
  return Number.isFinite(finer) ? Math.round(finer / 10_000) + 0 : 0;
}

export function poundsOf(pence: number): number {
  return pence / 100;
}

/** An amount in pounds to the nearest penny. */
export function toPenny(amount: Amount): number {
  return poundsOf(penceOf(amount));
}

export function addPounds(a: Amount, b: Amount): number {
  return poundsOf(penceOf(a) + penceOf(b));
}

export function subtractPounds(a: Amount, b: Amount): number {
  return poundsOf(penceOf(a) - penceOf(b));
}

export function sumPounds(amounts: readonly Amount[]): number {
  return poundsOf(amounts.reduce<number>((pence, amount) => pence + penceOf(amount), 0));
}
