/** Money as HMRC's schemas write it. */

/**
 * Signed pounds with two decimals; half a penny rounds towards positive infinity. A non-number gives 0.00, so
 * callers must first decide whether to write an optional amount.
 */
export function formatMonetaryValue(value: unknown): string {
  const pounds = typeof value === "number" || typeof value === "string" ? Number(value) : 0;
  return Number.isFinite(pounds) ? (Math.round(pounds * 100) / 100).toFixed(2) : "0.00";
}
