/** The band of the hours that an employee normally works in a week (RTI data item 54). */
import { normaliseFreq, PERIODS_PER_YEAR } from "../calendar/payPeriods.ts";
import { collapseSpaces, textOf } from "./fieldText.ts";

export type HoursBand = "A" | "B" | "C" | "D" | "E";

export const HOURS_BANDS: Readonly<Record<HoursBand, string>> = {
  A: "Up to 15.99 hours",
  B: "16 to 23.99 hours",
  C: "24 to 29.99 hours",
  D: "30 hours or more",
  E: "Other",
};

export interface HoursFields {
  pensionPayee?: boolean | null;
  hoursBand?: unknown;
  /** Only "hourly" pay has hours in each period. */
  salaryType?: unknown;
  hoursTotal?: unknown;
  payrollType?: unknown;
}

export interface DecidedBand {
  band: HoursBand;
  source: "pension" | "record" | "hourly" | "irregular";
}

function isBand(text: string): text is HoursBand {
  return Object.hasOwn(HOURS_BANDS, text);
}

function hoursOf(value: unknown): number | null {
  if (typeof value !== "number" && typeof value !== "string") return null;
  const hours = typeof value === "string" && value.trim() === "" ? Number.NaN : Number(value);
  return Number.isFinite(hours) ? hours : null;
}

export function bandForWeeklyHours(hours: unknown): HoursBand | null {
  const weekly = hoursOf(hours);
  if (weekly === null || weekly < 0) return null;
  if (weekly < 16) return "A";
  if (weekly < 24) return "B";
  return weekly < 30 ? "C" : "D";
}

/** An hourly-paid employee's normal hours a week, to the nearest hundredth: 69.33 a month are 16. */
export function weeklyHoursOf(employee: HoursFields): number | null {
  const hours = employee.salaryType === "hourly" ? hoursOf(employee.hoursTotal) : null;
  const freq = normaliseFreq(employee.payrollType);
  const periods = freq === null ? undefined : PERIODS_PER_YEAR[freq];
  if (hours === null || hours <= 0 || periods === undefined) return null;
  // Calculated in millionths, so that an exact half of a hundredth is represented exactly and rounds up.
  return Math.round((Math.round(hours * 1_000_000) * periods) / (52 * 10_000)) / 100;
}

/** A chosen band as it is stored: `value` is empty for no choice and absent when nothing was given. */
export function normaliseBand(
  value: unknown,
): { ok: true; value?: HoursBand | "" } | { ok: false } {
  if (value === undefined || value === null) return { ok: true };
  if (typeof value !== "string") return { ok: false };
  const band = value.trim().toUpperCase();
  return band === "" || isBand(band) ? { ok: true, value: band } : { ok: false };
}

/** The band that the next payroll reports. None is guessed: without one the payroll is refused. */
export function hoursBandFor(employee: HoursFields | null | undefined): DecidedBand | null {
  if (!employee) return null;
  if (employee.pensionPayee === true) return { band: "E", source: "pension" };
  const chosen = normaliseBand(employee.hoursBand);
  if (chosen.ok && chosen.value) return { band: chosen.value, source: "record" };
  const band = bandForWeeklyHours(weeklyHoursOf(employee));
  if (band !== null) return { band, source: "hourly" };
  const freq = normaliseFreq(employee.payrollType);
  return freq === "IR" || freq === "IO" ? { band: "E", source: "irregular" } : null;
}

/** How files write the bands, in lower case with single spaces. */
const BAND_TEXTS: readonly [RegExp, HoursBand][] = [
  [/^(?:other|diğer|diger)(?![\p{L}\p{N}])/u, "E"],
  [/up to 15[.,]99|15[.,]99 saate kadar/u, "A"],
  [/16 ?[-–] ?23[.,]99/u, "B"],
  [/24 ?[-–] ?29[.,]99/u, "C"],
  [/30 ?hrs? or more|30\+|30 saat ve (?:üstü|üzeri|uzeri)/u, "D"],
];

/** The band of an import cell; what can't be read comes back as typed, for the server to refuse. */
export function bandFromImport(value: unknown): string | undefined {
  const typed = textOf(value).trim();
  if (typed === "") return undefined;
  const letter = /^([A-E])(?:$|\s*[—–\-.:)])/iu.exec(typed)?.[1];
  if (letter !== undefined) return letter.toUpperCase();
  // Lower-casing "İ" gives "i" plus a combining dot, which is removed here.
  const text = collapseSpaces(typed.toLowerCase().replaceAll("\u0307", ""));
  const named = BAND_TEXTS.find(([pattern]) => pattern.test(text));
  if (named) return named[1];
  const hours = text.replace(",", ".").replace(/ ?(?:hrs?|hours?|saat)$/u, "");
  return bandForWeeklyHours(hours) ?? typed;
}
