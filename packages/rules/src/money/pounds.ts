/** Amounts are stored in pounds but summed in whole pence, to avoid floating-point error in totals. */

type Amount = number | null | undefined;

/**
 * Converts pounds to whole pence. Stored amounts are already whole pence, so this only removes floating-point
 * error. Half a penny rounds up, and a missing or non-finite amount gives 0.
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
