/** HMRC's rounding of NICs: to the nearest integer, with exactly half rounded down (SSCR 2001 reg. 12). */
export function nearestHalfDown(numerator: number, divisor: number): number {
  return Math.ceil((numerator - divisor / 2) / divisor) + 0;
}
