/*
 * Turns pounds, hours, rates and days into the texts that a payslip shows. The functions build on
 * each other: changeText adds a plus to signedPounds, which puts the sign before the pound symbol
 * of amountText, and hoursAtRate extends inHours. They hold no state besides two shared number
 * formats.
 */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { timesText } from "../hours/hourLinesPence.ts";
import { toPenny } from "../money/pounds.ts";

const AMOUNT = new Intl.NumberFormat("en-GB", {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});
/**
 * Rates keep up to four decimals, since rounding to pennies would misstate them: 12 gives "12.00"
 * and 12.3456 stays whole.
 */
const RATE = new Intl.NumberFormat("en-GB", { minimumFractionDigits: 2, maximumFractionDigits: 4 });

export function isAmount(value: unknown): value is number {
  return typeof value === "number" && Number.isFinite(value);
}

/** "1,234.50". */
export function amountText(pounds: number): string {
  // Adding 0 turns -0 into 0, which would otherwise print as "-0.00".
  return AMOUNT.format(pounds + 0);
}

/** "-£12.50". Anything but a number counts as 0. */
export function signedPounds(value: unknown): string {
  const pounds = isAmount(value) ? value : 0;
  return `${pounds < 0 ? "-" : ""}£${amountText(Math.abs(pounds))}`;
}

/** "+£45.00" or "-£69.70". */
export function changeText(pounds: number): string {
  // Zero gets no sign: "£0.00".
  return (pounds > 0 ? "+" : "") + signedPounds(pounds);
}

/** "8", "7.5" or "7.25", for a place that says that these are hours. */
export function hoursText(hours: number): string {
  return String(toPenny(hours));
}

/** "7.5 h". */
export function inHours(hours: number): string {
  return `${hoursText(hours)} h`;
}

/** "37.5 h × £12.00 × 1.5". */
export function hoursAtRate(
  hours: number,
  rate: number,
  multiplier?: number | string | null,
): string {
  return `${inHours(hours)} × £${RATE.format(rate)}${timesText(multiplier)}`;
}

/** "26/10/2026". */
export function dayText(day: Day): string {
  return day.split("-").toReversed().join("/");
}

/** "26/10/2026 – 30/10/2026", or one date. */
export function rangeText({ start, end }: DayRange): string {
  // The set drops an end that equals the start, which leaves one date.
  return [...new Set([start, end])].map(dayText).join(" – ");
}
