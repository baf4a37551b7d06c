/** Tolerance for floating-point error. */
const BINARY_ERROR = 1e-9;

/**
 * Rounds to a whole penny or hundredth of an hour, with halves up. Averages are rounded only once, at the
 * end.
 */
export function roundHolidayPay(value: number): number {
  return Math.floor(value + 0.5 + BINARY_ERROR);
}
