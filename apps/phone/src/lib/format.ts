/** Display formats. They are British in both languages, as on the payslips. Dates are London's. */
import { ukToday } from "@quorvex/rules/calendar/days";
import { penceOf } from "@quorvex/rules/money/pounds";

export type Amount = number | null | undefined;
export type DateInput = Date | string | number | null | undefined;

export const MONTHS = [
  "January",
  "February",
  "March",
  "April",
  "May",
  "June",
  "July",
  "August",
  "September",
  "October",
  "November",
  "December",
] as const;

const NO_AMOUNT = "—";
const BEFORE_THOUSANDS = /\B(?=(?:\d{3})+$)/gu;

export const isAmount = (value: Amount): value is number => Number.isFinite(value);

/**
 * Written without `Intl.NumberFormat`: its text follows each phone's own locale data, and the JavaScript
 * engine of an iPhone has no `formatToParts` for numbers.
 */
export function moneyParts(amount: number): { sign: string; pounds: string; pence: string } {
  const total = penceOf(Math.abs(amount));
  const pounds = String(Math.floor(total / 100)).replace(BEFORE_THOUSANDS, ",");
  const pence = String(total % 100).padStart(2, "0");
  return { sign: amount < 0 ? "−" : "", pounds: `£${pounds}`, pence: `.${pence}` };
}

export function money(amount: Amount): string {
  if (!isAmount(amount)) return NO_AMOUNT;
  const { sign, pounds, pence } = moneyParts(amount);
  return sign + pounds + pence;
}

function toDate(input: DateInput): Date | null {
  const date = new Date(input ?? Number.NaN);
  return Number.isNaN(date.getTime()) ? null : date;
}

/** The calendar day in London, with January as month 1; null if the input is no date. */
export function londonDate(input: DateInput): { day: number; month: number; year: number } | null {
  const date = toDate(input);
  if (!date) return null;
  const [year = 0, month = 0, day = 0] = ukToday(date).split("-").map(Number);
  return { day, month, year };
}

/**
 * "6 Oct 2026". `{ year: undefined }` drops the year, and likewise the day. Written without `Intl`, because engines
 * disagree on "Sep" and "Sept".
 */
export function formatDate(
  input: DateInput,
  parts: { day?: undefined; month?: "long"; year?: undefined } = {},
): string {
  const london = londonDate(input);
  if (!london) return "";
  const name = MONTHS[london.month - 1];
  const month = parts.month === "long" ? name : name?.slice(0, 3);
  const { day, year } = { ...london, ...parts };
  return [day, month, year].filter(Boolean).join(" ");
}

const LONDON_TIME = new Intl.DateTimeFormat("en-GB", {
  timeStyle: "medium",
  timeZone: "Europe/London",
});

/** "6 Oct 2026, 14:05:09", to tell apart what happened within a minute. */
export function formatExactTime(instant: string): string {
  return `${formatDate(instant)}, ${LONDON_TIME.format(new Date(instant))}`;
}

/** "QQ 12 34 56 C". A partial entry is grouped as far as it goes. */
export function formatNino(nino: string | null | undefined): string {
  const characters = (nino ?? "")
    .toUpperCase()
    .replace(/[^A-Z\d]/gu, "")
    .slice(0, 9);
  return characters.match(/.{1,2}/gu)?.join(" ") ?? "";
}
