/** Dates follow the browser's locale; money is always British. A missing value shows as a dash. */
export const NONE = "—";

const POUNDS = new Intl.NumberFormat("en-GB", { style: "currency", currency: "GBP" });

export const formatMoney = (pounds: number | null): string =>
  pounds === null ? NONE : POUNDS.format(pounds);

export const formatDate = (instant: string | null | undefined): string =>
  instant ? new Date(instant).toLocaleDateString() : NONE;

const TO_THE_MINUTE = {
  day: "2-digit",
  month: "2-digit",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
} as const;

export const formatDateTime = (instant: string | null | undefined): string =>
  instant ? new Date(instant).toLocaleString(undefined, TO_THE_MINUTE) : NONE;

/** With seconds, for a log. */
export const formatTimestamp = (instant: string): string => new Date(instant).toLocaleString();

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;

/** "5 min", "3 h" or "12 d", rounded down. Never less than a minute. */
export function ageOf(instant: string | null | undefined, now = Date.now()): string {
  if (!instant) return NONE;
  const ms = now - Date.parse(instant);
  if (ms < HOUR_MS) return `${Math.max(1, Math.floor(ms / MINUTE_MS))} min`;
  return ms < DAY_MS ? `${Math.floor(ms / HOUR_MS)} h` : `${Math.floor(ms / DAY_MS)} d`;
}

/** "just now", "5 min ago" and so on; the date after a week. */
export function ago(instant: string | null | undefined, now = Date.now()): string {
  if (!instant) return NONE;
  const ms = now - Date.parse(instant);
  if (ms < MINUTE_MS) return "just now";
  return ms < 7 * DAY_MS ? `${ageOf(instant, now)} ago` : formatDate(instant);
}

/** A stored name as words: "private_limited" gives "Private limited". */
export function inWords(name: string | null | undefined): string {
  return name ? name.charAt(0).toUpperCase() + name.slice(1).replaceAll("_", " ") : NONE;
}
