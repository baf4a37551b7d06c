/** How much of a full-time job each person works: by an FTE, or by their hours, their days or the words "part-time". */
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { normaliseFreq, PERIODS_PER_YEAR } from "@quorvex/rules/calendar/payPeriods";
import { groupBy } from "../../../shared/formats/lists.ts";
import { _coerce, amount } from "./coerce.ts";
import { _norm } from "./headers.ts";
import type { MatchedTable } from "./matchedTable.ts";
import {
  areHoursOfWeek,
  areOfPayPeriod,
  MOST_WEEKLY_HOURS,
  periodInCell,
  periodInHeading,
} from "./readHours.ts";
import { daysInColumn, daysInWords } from "./workingDays.ts";

/** 1 for a full-time job. Undefined if the file says only that somebody works part-time. */
export type Share = number | undefined;

const EQUIVALENT = /fte|wte|(?:full|whole)timeequivalent/u;
/** "FTE salary" and "FTE hours" are what a full-time job has. */
const OF_FULL_TIME = /sal(?!es)|pay|wage|gross|basic|rate|h(?:ou)?rs/u;
const PERCENTAGE =
  /^(?:%|percentage)(?:of)?(?:ft|fulltime|hours|contract|work(?:ed|ing|s)?|time)$|^(?:ft|fulltime|parttime|contract|work(?:ed|ing)?|time)%$/u;

/** A column of FTEs. */
export function isShareHeading(header: string): boolean {
  const norm = _norm(header);
  return PERCENTAGE.test(norm) || (EQUIVALENT.test(norm) && !OF_FULL_TIME.test(norm));
}

/** The weekly hours of a full-time job. */
const FULL_WEEK = { least: 30, most: 48 };

/** 0.5 for "0.5", "50%" and "50", and for 18.75 beside 37.5 hours. */
function sharesIn(cells: readonly string[]): Share[] {
  const shares = cells.map((cell) => amount(cell.replace(/\s*%$/u, "")) ?? 0);
  const most = shares.reduce((max, share) => Math.max(max, share), 0);
  const areHours = most >= FULL_WEEK.least && most <= FULL_WEEK.most;
  return shares.map((share, row) => {
    if (share <= 0) return 1;
    if (cells[row]?.includes("%")) return share / 100;
    return share <= 2 ? share : share / (areHours ? most : 100);
  });
}

/** Whoever works so many hours has a full-time job, also where others work some more. */
const SURELY_FULL = 35;

/** The hours that most full-time people of the file work. */
function fullWeekIn(hours: readonly number[]): number | undefined {
  const full = hours.filter((one) => one >= SURELY_FULL);
  const [usual] = groupBy(full, String).toSorted(([, a], [, b]) => b.length - a.length);
  if (usual) return Number(usual[0]);
  const most = Math.max(0, ...new Set(hours));
  return most >= FULL_WEEK.least ? most : undefined;
}

/** "Weekly hours" and "Hrs per month", but not "Days a week". */
const areUsualHours = (heading: string) =>
  /h(?:ou)?rs|saat/u.test(_norm(heading)) &&
  (areHoursOfWeek(heading) || periodInHeading(heading) !== undefined);

/** A column can have the hours of a month, or each person's own pay period. */
function weeklyHours(
  heading = "",
  hours: readonly number[],
  cells: readonly string[],
  freqs: readonly (PayFrequency | undefined)[],
): readonly number[] {
  const isLong = (one: number) => one > MOST_WEEKLY_HOURS;
  const isOwnPeriod = areOfPayPeriod(heading);
  const areLong = hours.filter(isLong).length * 2 > (isOwnPeriod ? 1 : hours.length);
  const inWeek = (one: number, from: PayFrequency) => (one * (PERIODS_PER_YEAR[from] ?? 52)) / 52;
  // 75 are those of a fortnight: in a month, nobody of the file would work full-time.
  const isMonth = inWeek(Math.max(0, ...new Set(hours)), "M1") >= FULL_WEEK.least;
  const long = isMonth ? "M1" : "W2";
  const period = periodInHeading(heading) ?? (areLong ? long : "W1");
  return hours.map((one, row) => {
    const own = periodInCell(cells[row] ?? "") ?? (isOwnPeriod ? freqs[row] : undefined);
    return inWeek(one, own ?? (period === "W1" && isLong(one) ? long : period));
  });
}

const DAYS_IN_FULL_WEEK = 5;
const PART_TIME = /\bpart[ -]?time\b|\bjob[ -]?share\b|^p\/?t$/iu;
const FTE_IN_WORDS = /(?<![\d.])(0?\.\d+)\s*(?:fte|wte)\b/iu;

/** 0.6 for "0.6 FTE" and "3 days (Mon-Wed)". Null if the text says nothing of it. */
function shareInWords(heading: string, cell: string): Share | null {
  const text = cell.trim();
  const fte = FTE_IN_WORDS.exec(text)?.[1];
  if (fte) return Number(fte);
  const days = daysInWords(heading, text);
  if (days) return days / DAYS_IN_FULL_WEEK;
  return PART_TIME.test(text) ? undefined : null;
}

/** The share that hours, days or words hint at. Long days make a full-time job, too, so the hours come first. */
function hintedShares(table: MatchedTable): { shares: Share[]; fullWeeks: Share[] } {
  const { headers, rows, textRows = rows, matches } = table;
  const countsOf = (header = "") => {
    const column = headers.indexOf(header);
    // "37.5 hrs" and "4 days" too.
    return rows.map((row) => Number.parseFloat((row[column] ?? "").replace(",", ".")) || 0);
  };
  const heading = matches.hoursBand ?? headers.find(areUsualHours) ?? matches.hoursTotal;
  const texts = textRows.map((row) => row[headers.indexOf(heading ?? "")] ?? "");
  const paid = headers.indexOf(matches.payrollType ?? "");
  const freqs = rows.map((row) => normaliseFreq(_coerce("payFrequency", row[paid])) ?? undefined);
  const hours = weeklyHours(heading, countsOf(heading), texts, freqs);
  const days = daysInColumn(table);
  const fullWeek = fullWeekIn(hours);
  const shares = rows.map((cells, row) => {
    const [hoursWorked = 0, daysWorked = 0] = [hours[row], days[row]];
    if (hoursWorked > 0) {
      const isFull = hoursWorked >= Math.min(SURELY_FULL, fullWeek ?? SURELY_FULL);
      return isFull ? 1 : fullWeek && hoursWorked / fullWeek;
    }
    if (daysWorked > 0) return Math.min(1, daysWorked / DAYS_IN_FULL_WEEK);
    const said = cells.map((cell, column) => shareInWords(headers[column] ?? "", cell));
    const known = said.find((share) => typeof share === "number");
    return known ?? (said.includes(undefined) ? undefined : 1);
  });
  // Whoever has hours works this part of them.
  return { shares, fullWeeks: hours.map((one) => (one > 0 ? fullWeek : undefined)) };
}

/** By row. `areSaid` is true for the shares of a column of FTEs, which are meant for the salaries. */
export function sharesOf(table: MatchedTable): {
  shares: Share[];
  areSaid: boolean;
  /** How many hours a full-time job was taken to have, by row. */
  fullWeeks?: Share[];
} {
  const column = table.headers.findIndex(
    (header, index) =>
      isShareHeading(header) && table.rows.every((row) => (amount(row[index] ?? "") ?? 0) <= 100),
  );
  return column < 0
    ? { ...hintedShares(table), areSaid: false }
    : { shares: sharesIn(table.rows.map((row) => row[column] ?? "")), areSaid: true };
}
