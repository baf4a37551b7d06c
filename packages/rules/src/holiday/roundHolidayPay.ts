/** Far below any difference that a whole unit could make. */
const BINARY_ERROR = 1e-9;

/** Averages of holiday pay are worked unrounded and rounded once, half a penny (or hundredth of an hour) up. */
export function roundHolidayPay(value: number): number {
  return Math.floor(value + 0.5 + BINARY_ERROR);
}
