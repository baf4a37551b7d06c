/** For each day of sickness: whether sick pay is due, at what weekly rate, or the reason why it isn't. */
import type { Day, TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { SickPayWarning } from "@quorvex/contracts/statutoryPay";
import { isLess, wholePence } from "./fraction.ts";
import { normalisePattern, type SickAbsence } from "./sickAbsences.ts";
import {
  expandAbsences,
  piwsOf,
  runsOf,
  type SickDate,
  type SickRun,
  type SickSeries,
  seriesOf,
} from "./sickPeriods.ts";
import {
  LIMIT_WEEKS,
  NEW_RULES_FROM,
  OLD_LAST_DAY,
  REG4_BAND,
  rulesForDay,
  type SickRate,
  weeklyRate,
} from "./sickRules.ts";
import { type SeriesTerms, termsOf, warningOf } from "./sickSeries.ts";
import { sundayOf, weekdayOf } from "../calendar/weeks.ts";

/** Units per week. 420 is divisible by every possible number of qualifying days (1 to 7). */
export const WEEK_UNITS = 420;
const LIMIT_UNITS = LIMIT_WEEKS * WEEK_UNITS;

export type UnpaidDayReason =
  | "NOT_QUALIFYING_DAY"
  | "NO_AWE"
  | "INELIGIBLE"
  | "REG5_EXCLUDED"
  | "BELOW_LEL"
  | "THREE_YEARS"
  | "WAITING_DAY"
  | "LIMIT_REACHED";

export interface SickDay extends SickDate {
  /** The tax year whose rules apply to the day. `estimated` is true if that isn't the day's own tax year. */
  regime: TaxYearLabel;
  estimated: boolean;
  qd: boolean;
  qdsInWeek: number;
  /** `piw` is the index of the day's PIW within its series; `series` is the index of the series. */
  piw: number;
  series: number;
  waiting: boolean;
  payable: boolean;
  units: number;
  rate: SickRate;
  reason?: UnpaidDayReason;
}

export interface SickScheduleInput {
  absences: readonly SickAbsence[];
  /** The employee's qualifying weekdays, 0 for Sunday. */
  pattern: readonly number[] | null | undefined;
  /** Absences without an end run up to this day. */
  upTo: Day;
}

/** What the days of a series have used up so far. */
interface SeriesState {
  waitingLeft: number;
  unitsUsed: number;
  rateKey: string | null;
  wasPaidUnderOldRules: boolean;
}

function unpaidReason(
  date: { ymd: Day; qd: boolean; absence: SickAbsence | undefined },
  terms: SeriesTerms,
  state: SeriesState,
): UnpaidDayReason | null {
  const isUnderNewRules = date.ymd >= NEW_RULES_FROM;
  if (!date.qd) return "NOT_QUALIFYING_DAY";
  if (terms.awe === null) return "NO_AWE";
  if (date.absence?.ineligibleReason) return "INELIGIBLE";
  if (isUnderNewRules && terms.isExcluded) return "REG5_EXCLUDED";
  if (!isUnderNewRules && terms.isBelowLimit) return "BELOW_LEL";
  if (date.ymd > terms.lastDay) return "THREE_YEARS";
  if (state.waitingLeft > 0) return "WAITING_DAY";
  return state.unitsUsed >= LIMIT_UNITS ? "LIMIT_REACHED" : null;
}

/**
 * True if the flat rate is protected: sick pay was being paid when the law changed, with earnings in
 * `REG4_BAND`.
 */
function isProtected(ymd: Day, piw: SickRun, terms: SeriesTerms, state: SeriesState): boolean {
  if (ymd < NEW_RULES_FROM || piw.start > OLD_LAST_DAY || terms.awe === null) return false;
  const isInBand =
    !isLess(terms.awe, wholePence(REG4_BAND.minPence)) &&
    !isLess(wholePence(REG4_BAND.maxPence), terms.awe);
  return state.wasPaidUnderOldRules && isInBand;
}

/**
 * Counts a paid day towards the 28-week limit and returns its units. A change in the rate or in the number of
 * qualifying days starts a new week, and the week before it counts as a whole week.
 */
function takeUnits(state: SeriesState, rate: SickRate, qdsInWeek: number): number {
  const rateKey = `${rate.num}/${rate.den}/${qdsInWeek}`;
  if (state.rateKey !== null && state.rateKey !== rateKey) {
    state.unitsUsed = Math.ceil(state.unitsUsed / WEEK_UNITS) * WEEK_UNITS;
  }
  state.rateKey = rateKey;
  const units = Math.min(WEEK_UNITS / qdsInWeek, LIMIT_UNITS - state.unitsUsed);
  state.unitsUsed += units;
  return units;
}

/** What all days of the record share. */
interface Context {
  absences: readonly SickAbsence[];
  /** The qualifying weekdays of each week, by its Sunday. */
  patterns: ReadonlyMap<Day, readonly number[]>;
}

/** A week's pattern is that of the absence in which its first day of sickness falls. */
function weekPatterns(
  dates: readonly SickDate[],
  { absences, pattern }: SickScheduleInput,
): Map<Day, number[]> {
  const patterns = new Map<Day, number[]>();
  for (const { ymd, ai } of dates) {
    const week = sundayOf(ymd);
    const own = absences[ai]?.pattern;
    if (!patterns.has(week)) patterns.set(week, normalisePattern(own?.length ? own : pattern));
  }
  return patterns;
}

type DayFigures = Omit<SickDay, "piw" | "series">;

function scheduleDay(
  { ymd, ai }: SickDate,
  piw: SickRun,
  terms: SeriesTerms,
  state: SeriesState,
  { absences, patterns }: Context,
): DayFigures {
  const rules = rulesForDay(ymd);
  if (rules.waitingDays === 0) state.waitingLeft = 0;
  const pattern = patterns.get(sundayOf(ymd)) ?? [];
  const qd = pattern.includes(weekdayOf(ymd));
  const rate = weeklyRate(rules, terms.awe, isProtected(ymd, piw, terms, state));
  const barred = unpaidReason({ ymd, qd, absence: absences[ai] }, terms, state);
  const units = barred ? 0 : takeUnits(state, rate, pattern.length);
  const payable = units > 0;
  const reason = barred ?? (payable ? undefined : "LIMIT_REACHED");
  if (reason === "WAITING_DAY") state.waitingLeft -= 1;
  if (payable && ymd <= OLD_LAST_DAY) state.wasPaidUnderOldRules = true;
  return {
    ymd,
    ai,
    regime: rules.label,
    estimated: rules.estimated,
    qd,
    qdsInWeek: pattern.length,
    waiting: reason === "WAITING_DAY",
    payable,
    units,
    rate,
    ...(reason && { reason }),
  };
}

function scheduleSeries(
  { start, piws }: SickSeries,
  series: number,
  terms: SeriesTerms,
  context: Context,
): { days: SickDay[]; isCapped: boolean } {
  const state: SeriesState = {
    waitingLeft: rulesForDay(start).waitingDays,
    unitsUsed: 0,
    rateKey: null,
    wasPaidUnderOldRules: false,
  };
  const days = piws.flatMap((run, piw) =>
    run.dates.map((date) => ({ ...scheduleDay(date, run, terms, state, context), piw, series })),
  );
  return { days, isCapped: state.unitsUsed >= LIMIT_UNITS };
}

export interface SickSchedule {
  days: SickDay[];
  warnings: SickPayWarning[];
}

function scheduledSeries(input: SickScheduleInput) {
  const { absences, upTo } = input;
  const dates = expandAbsences(absences.map(({ start, end }) => ({ start, end: end || upTo })));
  const context = { absences, patterns: weekPatterns(dates, input) };
  return seriesOf(piwsOf(runsOf(dates))).map((series, index) => {
    const terms = termsOf(series, absences);
    return { terms, ...scheduleSeries(series, index, terms, context) };
  });
}

/** The days whose sick pay reaches the limit of 28 weeks, one for each series that does. */
export function limitDays(input: SickScheduleInput): Day[] {
  return scheduledSeries(input).flatMap(
    ({ days, isCapped }) => (isCapped && days.findLast(({ payable }) => payable)?.ymd) || [],
  );
}

/** The days of all PIWs, series by series. Sick days outside a PIW are omitted. */
export function sspSchedule(input: SickScheduleInput): SickSchedule {
  const days: SickDay[] = [];
  const warnings = new Set<SickPayWarning>();
  for (const series of scheduledSeries(input)) {
    const warning = warningOf(series.terms);
    if (warning) warnings.add(warning);
    if (series.isCapped) warnings.add("SSP_LIMIT_REACHED");
    days.push(...series.days);
  }
  if (days.some(({ estimated }) => estimated)) warnings.add("SSP_RATE_YEAR_ESTIMATED");
  return { days, warnings: [...warnings] };
}
