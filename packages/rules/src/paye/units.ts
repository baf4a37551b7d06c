/** The unit of the PAYE routines: whole ten-thousandths of a pound, so that every rounding is exact. */

/** One pound in units. */
export const U = 10_000;
/** One penny in units. */
export const P = 100;

/** A rate of 1 in basis points. */
export const BP = 10_000;

export function toU(pounds: number): number {
  return Math.round(pounds * U);
}

export function fromU(units: number): number {
  return units / U;
}

export function floorTo(value: number, step: number): number {
  return Math.floor(value / step) * step;
}

export function ceilTo(value: number, step: number): number {
  return Math.ceil(value / step) * step;
}

export function rateBp(rate: number): number {
  return Math.round(rate * BP);
}
