/** The usual hours of a week, a month or a pay period: "37.5", "40 (fortnight)" and a column "Monthly hours". */
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { normaliseFreq, PERIODS_PER_YEAR } from "@quorvex/rules/calendar/payPeriods";
import { rescaledHours } from "@quorvex/rules/employment/payFrequencyPlan";
import { bandForWeeklyHours, weeklyHoursOf } from "@quorvex/rules/rti/hoursBand";
import type { CellValue } from "./coerce.ts";
import { _norm } from "./headers.ts";
import type { Pay } from "./readPay.ts";
import { meaningOf } from "./words.ts";

/** A column with more hours than this counts those of a month or of four weeks. */
export const MOST_WEEKLY_HOURS = 60;

/** True for "Hours a week" and "Hrs/wk", and not for "Hours per 4 weeks" and "Week 30". */
export function areHoursOfWeek(heading: string): boolean {
  return /(?<!\d|two|four|bi)(?:week|wk|haftalik)(?!\d)|pw$/u.test(_norm(heading));
}

const HOURS = /^(\d+(?:[.,]\d+)?)\s*(?:hrs?|hours?|saat)?\.?$/iu;

type Hourly = Pay & Partial<Record<"hoursTotal" | "hoursBand" | "payrollType", CellValue>>;

/**
 * Files tell the hours of a week, or of `from`. The first pay run needs those of a pay period, or it would pay nothing. No week
 * has more than 60, so they are those of a pay period.
 */
export function withUsualHours<Row extends Hourly>(
  row: Row,
  cell: string | undefined,
  from: PayFrequency = "W1",
): Row {
  const freq = normaliseFreq(row.payrollType);
  const hours = Number(HOURS.exec(cell?.trim() ?? "")?.[1]?.replace(",", "."));
  if (!(hours > 0)) return row;
  const hourly = { salaryType: "hourly", hoursTotal: hours } as const;
  const bandOf = (payrollType: PayFrequency) =>
    bandForWeeklyHours(weeklyHoursOf({ ...hourly, payrollType })) ?? undefined;
  if (!freq) return from === "W1" ? row : { ...row, hoursBand: bandOf(from) };
  const isLong = from === "W1" && hours > MOST_WEEKLY_HOURS;
  if (isLong && freq === "W1") return row;
  const source = isLong ? freq : from;
  const inPeriod = source === freq ? hours : rescaledHours(hourly, source, freq)?.after;
  return {
    ...row,
    ...((source !== "W1" || !row.hoursBand) && { hoursBand: bandOf(source) }),
    ...(!row.hoursTotal && { hoursTotal: inPeriod }),
  };
}

const HOURS_PERIODS = [
  ["MA", /annual(?!leave)|yearly|(?:per|a)(?:year|annum)|(?<=h(?:ou)?rs)pa$|yillik/u],
  ["M1", /month|mth|pcm|(?<=h(?:ou)?rs)pm$|aylik/u],
  ["W4", /(?:4|four)(?:week|wk)/u],
  ["W2", /fortnight|(?:2|two)(?:week|wk)/u],
] as const;

const EVERY_OTHER_WEEK =
  /^(?:alt(?:ernate|ernating)?|every (?:other|second|2nd)) (?:weeks?|wks?)$/iu;

/** "(fortnight)", "a month" and "p/w". */
function periodNamed(text: string): PayFrequency | undefined {
  if (EVERY_OTHER_WEEK.test(text)) return "W2";
  const unit = text.replaceAll(/[./]/gu, "").replace(/^(?:per|each|an?)\s+|^p(?=[wm]$)/iu, "");
  const freq = text.length > 1 ? normaliseFreq(meaningOf("payFrequency", unit)) : null;
  return freq && PERIODS_PER_YEAR[freq] ? freq : undefined;
}

const REMARK = /\s*\(([^()]*)\)$/u;
/** "16.5h", "30 pw" and "40 hours a fortnight". */
const HOURS_AND_UNIT = /^(\d[\d.,:¼½¾]*)\s*(?:h(?:(?:ou)?rs?)?|saat)?(?!\p{L})[\s./-]*(\D*)$/iu;
const FULL_OR_PART_TIME = /^(?:[fp]\/?t|(?:full|part)[ -]?time)$/iu;

/** "40 a fortnight (Mon-Thu)" in its parts. "30 or more" stays as it is. */
export function hoursAndRemark(cell: string): { hours: string; unit: string; remark: string } {
  const text = cell.trim();
  const [found = "", remark = ""] = REMARK.exec(text) ?? [];
  const written = text.slice(0, -found.length || undefined);
  const [, hours, unit = ""] = HOURS_AND_UNIT.exec(written) ?? [];
  const isRead = unit === "" || periodNamed(unit) !== undefined || FULL_OR_PART_TIME.test(unit);
  return hours && isRead
    ? { hours, unit, remark: remark.trim() }
    : { hours: written, unit: "", remark: remark.trim() };
}

/** What the hours of a cell are for: "40 (fortnight)" and "20 a month". */
export function periodInCell(cell: string): PayFrequency | undefined {
  const { unit, remark } = hoursAndRemark(cell);
  return periodNamed(unit) ?? periodNamed(remark);
}

/** "Monthly hours" are those of a month. */
export function periodInHeading(heading: string): PayFrequency | undefined {
  const period = HOURS_PERIODS.find(([, words]) => words.test(_norm(heading)))?.[0];
  // "Hours per week (52 weeks a year)".
  return period === "MA" && areHoursOfWeek(heading) ? undefined : period;
}

/** Whose hours somebody chose as those of a pay period, if the cell or the heading says otherwise. */
export function periodOfTotal(
  heading: string,
  cell: string,
  hours: number,
): PayFrequency | undefined {
  const said = areHoursOfWeek(heading) ? "W1" : periodInHeading(heading);
  const period = periodInCell(cell) ?? said;
  return hours > MOST_WEEKLY_HOURS && period === "W1" ? undefined : period;
}

/** True if the hours of a pay period are more than anybody works: they may be those of a year. */
export const areLongHours = (hoursTotal: unknown, payrollType: unknown) =>
  (weeklyHoursOf({ salaryType: "hourly", hoursTotal, payrollType }) ?? 0) > MOST_WEEKLY_HOURS;

/** "Hours per pay period", and the heading of this program's own export. */
export const areOfPayPeriod = (heading: string) =>
  /period|donem|^hourstotal$/u.test(_norm(heading));

/** Hardly anybody works more in a week. A month in which nobody does is hardly one. */
const MOST_USUAL_HOURS = 48;

/**
 * True if hours that somebody chose as those of a pay period look like those of a day or a week. `most` is the highest number of
 * the column.
 */
export function areShortHours(
  heading: string,
  { hours, most }: Readonly<Record<"hours" | "most", number>>,
  payrollType: unknown,
): boolean {
  const freq = normaliseFreq(payrollType);
  const norm = _norm(heading);
  const mayBeOfWeek = most <= MOST_USUAL_HOURS || (hours >= 35 && hours <= 40);
  return (
    /(?:per|a)day|daily/u.test(norm) || (mayBeOfWeek && freq === "M1" && !areOfPayPeriod(heading))
  );
}

/**
 * Whose hours a column tells: those of a month, if the heading says it, or of each person's own pay period, if others who are
 * paid as often have more than a week has. `freqs` has the pay frequency of each row.
 */
export function periodOfHours(
  heading: string,
  cells: readonly string[],
  freqs: readonly unknown[],
): (freq: unknown) => PayFrequency {
  const long = new Set(
    freqs.map(normaliseFreq).filter((_, row) => Number(cells[row]) > MOST_WEEKLY_HOURS),
  );
  return (payrollType) => {
    const freq = normaliseFreq(payrollType);
    return periodInHeading(heading) ?? (freq && long.has(freq) ? freq : "W1");
  };
}
