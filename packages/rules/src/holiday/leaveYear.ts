/** The leave year against which holiday is counted (Working Time Regulations 1998 reg. 13(3)). */
import type { LeaveYear, YearStart } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "../calendar/days.ts";
import { addYearsMonths } from "../calendar/monthSteps.ts";
import { isDay } from "../calendar/workingDays.ts";

/** Any leap year: a holiday year may start on 29 February. */
const LEAP_YEAR = 2024;
/** The day the regulations came into force. Anyone employed by then has leave years from 1 October. */
const REGULATIONS_BEGAN: Day = "1998-10-01";

function wholeNumber(value: unknown): number | null {
  const isText = typeof value === "string" && value.trim() !== "";
  const number = isText ? Number(value) : value;
  return typeof number === "number" && Number.isInteger(number) ? number : null;
}

function inLeapYear(month: number, day: number): Day {
  return `${LEAP_YEAR}-${String(month).padStart(2, "0")}-${String(day).padStart(2, "0")}`;
}

/** Parses a company's holiday year start. Null if it isn't a valid month and day. */
export function yearStartSetting(setting: unknown): YearStart | null {
  const sent: Readonly<Record<string, unknown>> = { ...(setting as object | null) };
  const month = wholeNumber(sent.month);
  const day = wholeNumber(sent.day);
  return month !== null && day !== null && isDay(inLeapYear(month, day)) ? { month, day } : null;
}

export interface LeaveYearFacts {
  day: unknown;
  /** The company's holiday year, when it has one. */
  setting?: unknown;
  employmentStart?: unknown;
}

/** The basis of the leave year, and its start date placed in `LEAP_YEAR`. */
function startOf({ setting, employmentStart }: LeaveYearFacts) {
  const agreed = yearStartSetting(setting);
  if (agreed) return { basis: "company", start: inLeapYear(agreed.month, agreed.day) } as const;
  if (!isDay(employmentStart)) return null;
  if (employmentStart <= REGULATIONS_BEGAN) {
    return { basis: "october1998", start: inLeapYear(10, 1) } as const;
  }
  return { basis: "startDate", start: `${LEAP_YEAR}${employmentStart.slice(4)}` } as const;
}

/** The leave year that holds a day; one that starts on 29 February starts on the 28th in a common year. */
export function leaveYearOf(facts: LeaveYearFacts): LeaveYear {
  const { day } = facts;
  const first = startOf(facts);
  if (!isDay(day) || first === null) return { basis: "unknown" };
  const startIn = (year: number) => addYearsMonths(first.start, year - LEAP_YEAR, 0);
  const year = Number(day.slice(0, 4));
  const startYear = startIn(year) > day ? year - 1 : year;
  return {
    basis: first.basis,
    start: startIn(startYear),
    end: addDays(startIn(startYear + 1), -1),
  };
}
