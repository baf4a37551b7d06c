/** Periods of incapacity for work (PIWs), and the series in which they are linked. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween, nextDay } from "../calendar/days.ts";
import type { SickAbsence } from "./sickAbsences.ts";
import { LINK_GAP_DAYS, NEW_RULES_FROM, rulesForDay } from "./sickRules.ts";

/** A day of sickness, with the position of the absence that covers it. */
export interface SickDate {
  ymd: Day;
  ai: number;
}

/** Days of sickness in a row. */
export interface SickRun {
  start: Day;
  end: Day;
  dates: SickDate[];
}

/** Linked PIWs share their earnings, waiting days and limits. */
export interface SickSeries {
  start: Day;
  piws: SickRun[];
}

/** 20 years. A longer absence must be a mistyped year, and listing its days would use too much memory. */
const MAX_DAYS = 7305;
/** The limit for all absences of a record together: enough for a real history plus one mistyped year. */
const MAX_DAYS_IN_ALL = 2 * MAX_DAYS;

/** Every day of sickness, in order; a day that two absences cover belongs to the later in the list. */
export function expandAbsences(absences: readonly DayRange[]): SickDate[] {
  const absenceOn = new Map<Day, number>();
  for (const [ai, { start, end }] of absences.entries()) {
    const days = Math.min(daysBetween(start, end) + 1, MAX_DAYS, MAX_DAYS_IN_ALL - absenceOn.size);
    for (let day = start, left = days; left > 0; day = nextDay(day), left -= 1) {
      absenceOn.set(day, ai);
    }
  }
  return [...absenceOn]
    .map(([ymd, ai]) => ({ ymd, ai }))
    .toSorted((a, b) => (a.ymd < b.ymd ? -1 : 1));
}

export function runsOf(dates: readonly SickDate[]): SickRun[] {
  const runs: SickRun[] = [];
  for (const date of dates) {
    const run = runs.at(-1);
    if (run && nextDay(run.end) === date.ymd) {
      run.dates.push(date);
      run.end = date.ymd;
    } else {
      runs.push({ start: date.ymd, end: date.ymd, dates: [date] });
    }
  }
  return runs;
}

function isLongEnough({ start, dates }: SickRun): boolean {
  return dates.length >= rulesForDay(start).piwMinDays;
}

/**
 * A run of days too short for a PIW under the old rules can still form one from its days under the new rules.
 */
export function piwsOf(runs: readonly SickRun[]): SickRun[] {
  return runs.flatMap((run) => {
    if (isLongEnough(run)) return [run];
    return runsOf(run.dates.filter(({ ymd }) => ymd >= NEW_RULES_FROM)).filter(isLongEnough);
  });
}

export function seriesOf(piws: readonly SickRun[]): SickSeries[] {
  const allSeries: SickSeries[] = [];
  for (const piw of piws) {
    const series = allSeries.at(-1);
    const lastDay = series?.piws.at(-1)?.end;
    if (series && lastDay && daysBetween(lastDay, piw.start) - 1 <= LINK_GAP_DAYS) {
      series.piws.push(piw);
    } else {
      allSeries.push({ start: piw.start, piws: [piw] });
    }
  }
  return allSeries;
}

/** An absence that hasn't ended is taken to last long enough for a PIW. */
function assumedRange({ start, end }: SickAbsence): DayRange {
  return { start, end: end || addDays(start, rulesForDay(start).piwMinDays - 1) };
}

/**
 * The critical date of each absence: the first day of its linked series, used to calculate the earnings for
 * the whole series. An absence that isn't part of a PIW uses its own start date.
 */
export function criticalDatesFor(absences: readonly SickAbsence[]): Day[] {
  const dates = absences.map(({ start }) => start);
  const runs = runsOf(expandAbsences(absences.map(assumedRange)));
  for (const { start, piws } of seriesOf(piwsOf(runs))) {
    for (const { ai } of piws.flatMap((piw) => piw.dates)) dates[ai] = start;
  }
  return dates;
}
