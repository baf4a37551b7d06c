/** Reading single cells of a file of earlier pay. */
import type { AbsenceMark } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { isDay } from "@quorvex/rules/holiday/workingDays";

const UK_DATE = /^(\d{1,2})\/(\d{1,2})\/(\d{4})$/u;
const TWO_DECIMALS = /^\d+(?:\.\d{1,2})?$/u;

/** Written "YYYY-MM-DD" or as day/month/year; null when it is no day of the calendar. */
export function parseDate(cell: string): Day | null {
  const [, day = "", month = "", year] = UK_DATE.exec(cell) ?? [];
  const text = year ? `${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}` : cell;
  return isDay(text) ? text : null;
}

/** Hours or pounds in whole hundredths; null when the cell holds neither. An empty one is 0 where that is allowed. */
export function hundredths(cell: string, optional = false): number | null {
  const text = cell.replace(/[£,\s]+/gu, "");
  if (text === "" && optional) return 0;
  return TWO_DECIMALS.test(text) ? Math.round(Number(text) * 100) : null;
}

const ABSENCES: ReadonlyMap<string, AbsenceMark | null> = new Map([
  ["", null],
  ["sick", "sick"],
  ["statutory", "statutory"],
]);

/** Undefined when it is something else than an absence or none. */
export function parseExcluded(cell: string): AbsenceMark | null | undefined {
  return ABSENCES.get(cell.toLowerCase());
}
