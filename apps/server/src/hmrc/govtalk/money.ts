/** Money as HMRC's schemas write it. */

/**
 * Pounds with two decimals and their sign; half a penny goes up, towards the larger number. What is no
 * number is written 0.00: whether an optional amount is written at all is decided before.
 */
export function formatMonetaryValue(value: unknown): string {
  const pounds = typeof value === "number" || typeof value === "string" ? Number(value) : 0;
  return Number.isFinite(pounds) ? (Math.round(pounds * 100) / 100).toFixed(2) : "0.00";
}
