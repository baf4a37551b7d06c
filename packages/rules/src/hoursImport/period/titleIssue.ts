/** When the work was done, by the title, such as "Week ending 27/09/2026", or by the days of the rows. */
import type { ImportCell, ImportIssue } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "../../calendar/days.ts";
import { summedHours } from "../cells/cellValues.ts";
import type { EmployeeSums } from "../people/employeeSums.ts";
import { COMMENCING, dateIn, daysIn, monthIn } from "../words/olderDates.ts";
import { hoursOlder } from "../beside/unreadColumns.ts";
import { mostUsualHours } from "../cells/usualHours.ts";

/** Before the first or the last day of a week. */
export const WEEK_OF_DAY = String.raw`w[\/-]?[ecb]|(?:week|wk) (?:ended|ending|to|until|commencing|beginning|starting)`;
/** "Week ending 11/10/2026", "w/c 5 Oct" and "Wk 41". */
const OF_WEEK = new RegExp(
  String.raw`\b(?:${WEEK_OF_DAY}|(?:week|wk|hafta)(?: no)?)\b[\s.:#]*\d`,
  "giu",
);
const OF_WEEKS =
  /\b(?:weeks|wks|(?<!\b(?:week|wk) )(?:to|until))\b|\b(?:week|wk) \d+-\d|\d\s[-–]\s(?:\d|w)/iu;

/** The title that says whose week it is. "Weeks 41 to 44" is more, and "Week 1" beside "Week 2" are headings. */
function weekIn(titles: readonly ImportCell[]): string | undefined {
  const found = titles.map(String).filter((title) => title.match(OF_WEEK)?.length === 1);
  const texts = new Set(found.map((title) => title.toLowerCase()));
  const forms = new Set([...texts].map((title) => title.replaceAll(/\d+/gu, "")));
  const [week] = found;
  return week && forms.size === texts.size && !OF_WEEKS.test(week) ? week : undefined;
}

function isAtMostOneWeek(sums: EmployeeSums): boolean {
  return summedHours(sums.entries()) <= mostUsualHours(7);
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

const PAY_DATE = /\bpay(?:ment)? ?da(?:te|y)\b(.*)/iu;

/** "Pay date 01/01/2027" outside the table, if that isn't when this payment is made. */
export function payDateIssue(lines: readonly string[], payDate: Day): ImportIssue | undefined {
  const days = lines.flatMap((line) => {
    const text = PAY_DATE.exec(line)?.[1]?.replace(COMMENCING, "") ?? "";
    return monthIn(text, payDate) === null ? daysIn(text, "DD/MM/YYYY", payDate) : [];
  });
  const [day] = days;
  if (day === undefined || days.includes(payDate)) return undefined;
  return { code: "REMARK", level: "warning", params: { words: [day], payDate } };
}

/** Many employers pay the hours of one month at the end of the next. */
export const LONGEST_ARREARS_DAYS = 45;

/** For files whose rows say when the work was done: older days become the work period, as if nothing was odd. */
export function daysIssue(lastDay: Day, payDate: Day = lastDay): ImportIssue | undefined {
  return daysBetween(lastDay, payDate) > LONGEST_ARREARS_DAYS ? hoursOlder(lastDay) : undefined;
}
