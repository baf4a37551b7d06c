/** Amounts as forms, import files and older records hold them: as numbers or as text. */

const PLAIN_DECIMAL = /^[+-]?(?:\d+(?:\.\d*)?|\.\d+)$/u;
/** Tolerance: far below a penny, but above the floating-point error of any accepted amount. */
const TINY_POUNDS = 1e-8;
const TOO_MUCH_POUNDS = 1e9;

/** Empty input gives 0, and non-numeric input gives NaN. */
export function poundsTyped(value: unknown): number {
  if (value === undefined || value === null) return 0;
  if (typeof value === "number") return value;
  const text = typeof value === "string" ? value.trim() : "none";
  if (text === "") return 0;
  return PLAIN_DECIMAL.test(text) ? Number(text) : Number.NaN;
}

/** Like `poundsTyped`, but non-numeric input gives 0. */
export function numberIn(value: unknown): number {
  const number = poundsTyped(value);
  return Number.isFinite(number) ? number : 0;
}

/** Converts to whole pence. Null if non-numeric, a fraction of a penny, or a billion pounds or more. */
export function penceTyped(value: unknown): number | null {
  const pounds = poundsTyped(value);
  if (!(Math.abs(pounds) < TOO_MUCH_POUNDS)) return null;
  // Uses `toFixed` because multiplying is inexact: 1.005 * 100 is 100.49999999999999.
  const wholePence = pounds.toFixed(2);
  const isWhole = Math.abs(Number(wholePence) - pounds) < TINY_POUNDS;
  return isWhole ? Number(wholePence.replace(".", "")) + 0 : null;
}
