/** Amounts as forms, import files and older records hold them: as numbers or as text. */

const PLAIN_DECIMAL = /^[+-]?(?:\d+\.?\d*|\.\d+)$/u;
/** Far below a penny, and above the binary error of any amount that is let in. */
const TINY_POUNDS = 1e-8;
const TOO_MUCH_POUNDS = 1e9;

/** An empty box is 0; what is no number is NaN. */
export function poundsTyped(value: unknown): number {
  if (value === undefined || value === null) return 0;
  if (typeof value === "number") return value;
  const text = typeof value === "string" ? value.trim() : "none";
  if (text === "") return 0;
  return PLAIN_DECIMAL.test(text) ? Number(text) : Number.NaN;
}

/** An amount or a measure in a record or form; what is missing or no number counts as 0. */
export function numberIn(value: unknown): number {
  const number = poundsTyped(value);
  return Number.isFinite(number) ? number : 0;
}

/** As whole pence; null when it is no number, has parts of a penny or is a billion pounds or more. */
export function penceTyped(value: unknown): number | null {
  const pounds = poundsTyped(value);
  if (!(Math.abs(pounds) < TOO_MUCH_POUNDS)) return null;
  // Decimal text, not a product, tells whole pence: 1.005 * 100 is 100.49999999999999.
  const wholePence = pounds.toFixed(2);
  const isWhole = Math.abs(Number(wholePence) - pounds) < TINY_POUNDS;
  return isWhole ? Number(wholePence.replace(".", "")) + 0 : null;
}
