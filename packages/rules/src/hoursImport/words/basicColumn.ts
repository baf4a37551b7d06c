/** "Basic" alone can be hours, a salary or an hourly rate: its numbers tell. */
import type { ImportCell, ImportDecimal } from "@quorvex/contracts/hoursImport";
import { hoursOf, parseHours, parseNumber, UNREADABLE } from "../cells/cellValues.ts";
import { LOWEST_RATE } from "./namedKind.ts";
import { mostUsualHours } from "../cells/usualHours.ts";

/** In pounds. Whoever has more an hour is paid a salary. */
const HIGHEST_RATE = 30;
/** Hardly anybody has so many times the rate of a colleague. */
const RATES_APART = 1.75;

/** 12.75 may be pounds an hour, and so may 15. But 30, 16 and 24 are the hours of part-timers. */
function mayBeRates(numbers: readonly number[]): boolean {
  const [lowest, highest] = [Math.min(...numbers), Math.max(...numbers)];
  const areFarApart = numbers.every(Number.isInteger) && highest >= lowest * RATES_APART;
  return lowest >= LOWEST_RATE && highest <= HIGHEST_RATE && !areFarApart;
}

/** What the filled cells below "Basic" are, in a file for so many days. */
export function meaningOfBasic(
  cells: readonly ImportCell[],
  days: number,
  decimal?: ImportDecimal,
): "hours" | "rate" | "salary" {
  const areHours = cells.every((cell) => {
    const hours = parseHours(cell, "decimal", decimal);
    return hours !== null && hours !== UNREADABLE && hoursOf(hours) <= mostUsualHours(days);
  });
  if (!areHours) return "salary";
  // "37:30" is no rate.
  const numbers = cells.map((cell) => parseNumber(cell, decimal));
  const areNumbers = numbers.every((number) => typeof number === "number");
  return areNumbers && mayBeRates(numbers) ? "rate" : "hours";
}
