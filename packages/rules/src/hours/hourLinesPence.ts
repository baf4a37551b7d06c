/** Exact hours and money of hours lines: hundredths of an hour, whole pence, and multipliers as fractions. */

/** Corrects floating-point error: 1.005 × 100 is 100.49999999999999. */
const BINARY_ERROR = 1e-9;
const FRACTION_TEXT = /^\s*(\d+)\s*\/\s*(\d+)\s*$/u;
/** Tolerance for recognising thirds: payroll files truncate "time and a third" to 1.333 or 1.3333. */
const THIRDS_CUT_OFF = 0.0015;
const FOUR_DECIMALS = 10_000;

function numberIn(value: unknown): number {
  if (typeof value === "string") return Number(value);
  return typeof value === "number" ? value : Number.NaN;
}

/** A number or numeric string in whole hundredths, with halves rounded away from zero. Null if invalid. */
export function hundredths(value: unknown): number | null {
  const number = numberIn(value);
  const whole = Math.sign(number) * Math.round(Math.abs(number) * 100 + BINARY_ERROR) + 0;
  return Number.isSafeInteger(whole) ? whole : null;
}

/** Hundredths of an hour. */
export function centiHours(hours: unknown): number | null {
  return hundredths(hours);
}

/** Whole pence of an amount in pounds. */
export function pence(pounds: unknown): number | null {
  return hundredths(pounds);
}

export interface MultiplierFraction {
  n: number;
  d: number;
}

function positiveFraction(n: number, d: number): MultiplierFraction | null {
  return Number.isSafeInteger(n) && Number.isSafeInteger(d) && n > 0 && d > 0 ? { n, d } : null;
}

/** Time and a third is 4/3, however the source wrote it; any other number counts to four decimals. */
export function multiplierFraction(multiplier: unknown): MultiplierFraction | null {
  const written = typeof multiplier === "string" ? FRACTION_TEXT.exec(multiplier) : null;
  if (written) return positiveFraction(Number(written[1]), Number(written[2]));
  const value = numberIn(multiplier);
  const thirds = Math.round(value * 3);
  const isThirds = thirds % 3 !== 0 && Math.abs(value * 3 - thirds) <= THIRDS_CUT_OFF;
  return isThirds
    ? positiveFraction(thirds, 3)
    : positiveFraction(Math.round(value * FOUR_DECIMALS), FOUR_DECIMALS);
}

/** Nobody writes "20018/12821": it was worked out from the pay. */
const LONGEST_WRITTEN = 100;

/** " × 1.5", or " × 4/3" for time and a third, so that the line gives its amount to the penny. */
export function timesText(multiplier: unknown): string {
  const times = multiplierFraction(multiplier ?? 1);
  if (times === null || times.n === times.d) return "";
  const { n, d } = times;
  return ` × ${d > LONGEST_WRITTEN ? Math.round((n / d) * FOUR_DECIMALS) / FOUR_DECIMALS : `${n}/${d}`}`;
}

export interface PricedHours {
  hours?: unknown;
  /** Pounds an hour, before the multiplier. */
  rate?: unknown;
  multiplier?: unknown;
}

/** Hours × rate × multiplier, half a penny up; null when one of them can't be read or is negative. */
export function hoursLinePence({ hours, rate, multiplier }: PricedHours): number | null {
  const centi = centiHours(hours);
  const ratePence = pence(rate);
  const times = multiplierFraction(multiplier ?? 1);
  if (centi === null || ratePence === null || times === null) return null;
  if (centi < 0 || ratePence < 0) return null;
  const amount = BigInt(centi) * BigInt(ratePence) * BigInt(times.n);
  const divisor = 100n * BigInt(times.d);
  return Number((2n * amount + divisor) / (2n * divisor));
}

/** Like `hoursLinePence` without a multiplier, from hundredths of an hour and a rate in pence. */
export function plainHoursPence(centi: number, ratePence: number): number {
  return Math.floor((centi * ratePence + 50) / 100);
}
