/** Headings that are a day or a week: "Mon", "Sat 29/08", "24-Aug", "Mon 24 August", "24/08/2026", "1" to "31" and "Wk 3". */
import { weekdayNamed } from "../../calendar/dayWords.ts";
import { normHeader } from "../cells/headers.ts";
import { isPlainHours } from "./plainHours.ts";

const WEEKDAY =
  "(?:mon(?:day)?|tue(?:s(?:day)?)?|wed(?:s|nesday)?|thu(?:rs?(?:day)?)?|fri(?:day)?|sat(?:urday)?|sun(?:day)?)";
const MONTH =
  "(?:jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may|june?|july?|aug(?:ust)?|sept?(?:ember)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?)";

/** A day with a word in it, as a part of a regular expression for normalised headers. */
export const DAY_WORDS = `(?:(?:${WEEKDAY} )?\\d{1,2}(?:st|nd|rd|th)? ?${MONTH}(?: \\d+)?|${WEEKDAY}(?: \\d+)*)`;
const DAY = new RegExp(`^(?:${DAY_WORDS}|\\d+(?: \\d+)*)$`, "u");

/** False for "Sunday premium". "1.5" can be the first of May, so it counts as a day, too. */
export function isDayHeading(header: string): boolean {
  return DAY.test(normHeader(header));
}

/** "Wk 3", "W/E 25/10" and "Week commencing 19 Oct", but not "Week 1 OT". */
const WEEK =
  /^(?:(?:hours|hrs) )?(?:(?:wk|week)(?: (?:no|ending|end|commencing|beginning|starting))?|w ?[ecb]) ?\d[a-z\d ]*$/u;
/** There, "Sunday" isn't the last day of the week. */
const NUMBERED = /^(?:wk|week) ?\d/u;

export function isWeekHeading(header: string): boolean {
  const heading = normHeader(header);
  return WEEK.test(heading) && isPlainHours(heading, !NUMBERED.test(heading));
}

/** True for the days and weeks of a rota. */
export function isTimeHeading(header: string): boolean {
  return isDayHeading(header) || isWeekHeading(header);
}

/** As `weekdayNamed` counts. */
const [MONDAY, FRIDAY] = [1, 5];

/** True if the headings have "Mon" or "Tue 2 Feb": then Saturdays and Sundays are days like the others. */
export function haveWeekdays(headers: readonly string[]): boolean {
  return headers.some((header) => {
    const day = weekdayNamed(header.replace(/[\s,.]+\d.*$/u, "").trim());
    return day >= MONDAY && day <= FRIDAY;
  });
}

export const WORKING_DAYS = 5;
const DAY_OF_MONTH = /^\s*(?:0?[1-9]|[12]\d|3[01])\s*$/u;

/** True for "2" among the days of a month. Beside a few other numbers, it is double time. */
export function isDayOfMonth(header: string, headers: readonly string[]): boolean {
  const days = headers.filter((one) => DAY_OF_MONTH.test(one));
  return days.length >= WORKING_DAYS && days.includes(header);
}

/** "OFF", and "closed" on Christmas Day. */
export const DAY_OFF =
  /^(?:n\/?a|none|closed|(?:day )?off|r\/?d(?:\/?o)?|rest(?: day)?|not (?:in|working))$/iu;
