/** Reading single cells of a file of earlier pay. */
import type { AbsenceMark } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { isDay } from "@quorvex/rules/calendar/workingDays";

const UK_DATE = /^(\d{1,2})\/(\d{1,2})\/(\d{4})$/u;
const TWO_DECIMALS = /^\d+(?:\.\d{1,2})?$/u;

/** Accepts "YYYY-MM-DD" or day/month/year. Null for an invalid date. */
export function parseDate(cell: string): Day | null {
  const [, day = "", month = "", year] = UK_DATE.exec(cell) ?? [];
  const text = year ? `${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}` : cell;
  return isDay(text) ? text : null;
}

/** Parses hours or pounds into hundredths; null if invalid. An empty cell is 0 if `optional`. */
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

/** Null for no absence; undefined for an unrecognised value. */
export function parseExcluded(cell: string): AbsenceMark | null | undefined {
  return ABSENCES.get(cell.toLowerCase());
}
