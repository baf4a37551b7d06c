/** When the work was done, by the title, such as "Week ending 27/09/2026", or by the days of the rows. */
import type {
  ImportCell,
  ImportCells,
  ImportFrequency,
  ImportIssue,
} from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "../calendar/days.ts";
import type { EmployeeSums } from "./employeeSums.ts";
import { checkPeriod } from "./importPeriod.ts";
import { COMMENCING, dateIn, daysIn, monthIn } from "./olderDates.ts";
import { hoursOlder } from "./unreadColumns.ts";

/** Before the first or the last day of a week. */
const WEEK_OF_DAY = String.raw`w\/?[ecb]|(?:week|wk) (?:ending|commencing|beginning)`;
/** "Week ending 11/10/2026", "w/c 5 Oct" and "Wk 41". */
const OF_WEEK = new RegExp(
  String.raw`\b(?:${WEEK_OF_DAY}|(?:week|wk|hafta)(?: (?:no|starting))?)\b[\s.:#]*\d`,
  "giu",
);
const OF_WEEKS = /\b(?:weeks|wks|to|until)\b|\b(?:week|wk) \d+-\d|\d\s[-–]\s(?:\d|w)/iu;

/** The title that says whose week it is. "Weeks 41 to 44" is more, and "Week 1" beside "Week 2" are headings. */
function weekIn(titles: readonly ImportCell[]): string | undefined {
  const found = titles.map(String).filter((title) => title.match(OF_WEEK)?.length === 1);
  const texts = new Set(found.map((title) => title.toLowerCase()));
  const forms = new Set([...texts].map((title) => title.replaceAll(/\d+/gu, "")));
  const [week] = found;
  return week && forms.size === texts.size && !OF_WEEKS.test(week) ? week : undefined;
}

const MOST_IN_WEEK = 60;

function isAtMostOneWeek(sums: EmployeeSums): boolean {
  const centi = sums.entries().reduce((sum, entry) => sum + (entry.centi ?? 0), 0);
  return centi <= MOST_IN_WEEK * 100;
}

/** For files whose rows don't say when the work was done: the title's time is before the period, after it, or a part of it. */
export function titleIssue(
  titles: readonly ImportCell[],
  period: DayRange,
  everybody: readonly EmployeeSums[],
): ImportIssue | undefined {
  const dated = titles.find((title) => dateIn(title, period) !== null);
  if (dateIn(dated, period) === "before") return hoursOlder(String(dated));
  const week = weekIn(titles);
  const isLonger = daysBetween(period.start, period.end) >= 7 && everybody.every(isAtMostOneWeek);
  const isOther = isLonger || dateIn(week, period) === "after";
  return week && isOther ? hoursOlder(week, { start: period.start, end: period.end }) : undefined;
}

const SAYS_WEEK = new RegExp(String.raw`\b(?:${WEEK_OF_DAY})\b`, "iu");
/** Hours of an older week may have been paid, so the clerk has to look. */
const LONGEST_IN_HAND_DAYS = 7;

/** The last day of the week that stands above the headings or in the file's name, also as "Week ending" beside "25/10/2026". */
export function weekAbove(rows: readonly ImportCells[], payDate: Day): Day | undefined {
  const titles = rows.map((cells) => cells.filter((cell) => cell !== null).join(" "));
  const named = titles.filter((title) => SAYS_WEEK.test(title));
  const days = new Set(named.flatMap((title) => daysIn(title, "DD/MM/YYYY", payDate)));
  const [day, ...others] = days;
  const age = day === undefined ? -1 : daysBetween(day, payDate);
  return others.length === 0 && age >= 0 && age <= LONGEST_IN_HAND_DAYS ? day : undefined;
}

/** "4 weeks to 30 August" and "4 weeks ending 30/08/2026". */
const WEEKS_TO = /\b(\d+) ?(?:weeks|wks) (?:ended|ending|to|until)\b/iu;
/** "From 19/10 to 25/10", "W/C 19/10, W/E 25/10" and "19/10 - 25/10", but not the end of a week beside its payday. */
const FROM_TO =
  /\b(?:begin\w*|commenc\w*|from|start\w*|to|until|w\/?[cb])\b|(?:\s-\s|–\s?|\d\s)(?:(?:mon|tue|wed|thu|fri|sat|sun)[a-z]*\s)?\d/iu;

/** The work period that stands whole above the headings, such as "From 24/08/2026 to 30/08/2026". */
export function periodAbove(
  rows: readonly ImportCells[],
  { payDate, freq }: { payDate: Day; freq: ImportFrequency },
): DayRange | undefined {
  const lines = rows.map((cells) => cells.filter((cell) => cell !== null).join(" "));
  // "From" and "To" can stand below each other.
  const titles = lines.flatMap((line, index) => [line, `${line} ${lines[index + 1] ?? ""}`]);
  return titles
    .filter((title) => FROM_TO.test(title) || WEEKS_TO.test(title))
    .map((title) => {
      // `daysIn` gives the last day of a week that begins on a day.
      const days = daysIn(title.replace(COMMENCING, "ending"), "DD/MM/YYYY", payDate).toSorted();
      const [first = payDate, end = first] = days;
      const weeks = Number(WEEKS_TO.exec(title)?.[1]);
      const start = days.length === 1 && weeks > 0 ? addDays(end, 1 - 7 * weeks) : first;
      return { start, end };
    })
    .find((period) => {
      const age = daysBetween(period.end, payDate);
      const isNow = Math.abs(age) <= LONGEST_IN_HAND_DAYS;
      return isNow && checkPeriod({ ...period, freq }) === null;
    });
}

/** The first day of the month that a title names, such as "Hours for August 2026", if that is the month of `paidDay`. */
export function monthAbove(titles: readonly ImportCell[], paidDay: Day): Day | undefined {
  const dated = titles.map(String).find((title) => daysIn(title, "DD/MM/YYYY", paidDay).length > 0);
  const month = dated === undefined ? null : monthIn(dated, paidDay);
  return month !== null && paidDay.startsWith(month) ? `${month}-01` : undefined;
}

/** Many employers pay the hours of one month at the end of the next. */
const LONGEST_ARREARS_DAYS = 45;

/** For files whose rows say when the work was done: older days become the work period, as if nothing was odd. */
export function daysIssue(lastDay: Day, payDate: Day = lastDay): ImportIssue | undefined {
  return daysBetween(lastDay, payDate) > LONGEST_ARREARS_DAYS ? hoursOlder(lastDay) : undefined;
}
