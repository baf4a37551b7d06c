/** The stored form of an FPS: amounts as text with two decimals, counters and references as they are. */

const WHOLE_NUMBERS: ReadonlySet<string> = new Set([
  "periodsCovered",
  "taxWkOfApptOfDirector",
  "weekNo",
  "monthNo",
  "officeNo",
  "payeRef",
  "sautr",
  "cotaxRef",
  "extension",
  "co2",
  "zeroEmissionsMileage",
  "engineSize",
]);

/** A JSON.stringify replacer. Halves round away from zero; NaN becomes null. */
export function currencyReplacer(key: string, value: unknown): unknown {
  const isAmount = typeof value === "number" && !Number.isNaN(value) && !WHOLE_NUMBERS.has(key);
  return isAmount ? value.toFixed(2) : value;
}

export function formatCurrencyJSON(obj: unknown): string {
  return JSON.stringify(obj, currencyReplacer, 2);
}

export function formatCurrencyJSONCompact(obj: unknown): string {
  return JSON.stringify(obj, currencyReplacer);
}
