/** The check of one pay reference period against the National Minimum Wage (NMW Regulations 2015). */
import type { Employee, StoredDate } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { MinimumWageConfig } from "@quorvex/contracts/taxYearConfig";
import { addDays, toYmd } from "../calendar/days.ts";
import { penceOf } from "../money/pounds.ts";
import { numberIn } from "../money/typedAmounts.ts";
import { ageOn } from "../ni/niLetters.ts";
import { plainHoursPence } from "./hourLinesPence.ts";

const LOWEST_AGE = 16;
const APPRENTICE_AT_ANY_TIME_BELOW = 19;

type MaybeDate = StoredDate | null | undefined;

/** The same date a year later. 29 February gives an invalid date, but it still sorts correctly as text. */
function oneYearOn(day: Day): Day {
  return `${Number(day.slice(0, 4)) + 1}${day.slice(4)}`;
}

/** The rates in force on a day. Null if that year's aren't published; never falls back to an older year. */
export function nmwBlockOn(
  blocks: readonly MinimumWageConfig[],
  day: MaybeDate,
): MinimumWageConfig | null {
  const on = toYmd(day);
  if (on === null) return null;
  const inForce = blocks.filter(
    ({ effectiveFrom }) => effectiveFrom <= on && on < oneYearOn(effectiveFrom),
  );
  return inForce.toSorted((a, b) => (a.effectiveFrom < b.effectiveFrom ? 1 : -1))[0] ?? null;
}

export type NmwBand = "21+" | "18-20" | "16-17" | "apprentice";

export interface NmwRate {
  /** Pounds an hour. */
  rate: number;
  band: NmwBand;
  age: number | null;
  /** True if the date of birth is missing. The highest rate is then used. */
  dobMissing: boolean;
}

export interface NoNmwRate {
  none: "NO_RATES" | "UNDER_16";
}

export interface NmwWorker {
  blocks: readonly MinimumWageConfig[];
  /** The rate in force and the worker's age on this day apply to the whole pay reference period. */
  periodStart: MaybeDate;
  dateOfBirth?: MaybeDate;
  apprenticeSince?: MaybeDate;
}

function bandOf(minAge: number): NmwBand {
  if (minAge >= 21) return "21+";
  return minAge >= 18 ? "18-20" : "16-17";
}

/** Apprentices under 19, and older ones in their first year (NMW Regulations 2015 reg. 5). */
function isOnApprenticeRate({ periodStart, apprenticeSince }: NmwWorker, age: number | null) {
  const start = toYmd(periodStart);
  const since = toYmd(apprenticeSince);
  if (start === null || since === null || since > start) return false;
  return (age !== null && age < APPRENTICE_AT_ANY_TIME_BELOW) || start < oneYearOn(since);
}

export function nmwRateFor(worker: NmwWorker): NmwRate | NoNmwRate {
  const block = nmwBlockOn(worker.blocks, worker.periodStart);
  if (!block) return { none: "NO_RATES" };
  const age = ageOn(worker.dateOfBirth, worker.periodStart);
  if (age !== null && age < LOWEST_AGE) return { none: "UNDER_16" };
  const dobMissing = age === null;
  if (typeof block.apprentice === "number" && isOnApprenticeRate(worker, age)) {
    return { rate: block.apprentice, band: "apprentice", age, dobMissing };
  }
  const bands = block.bands.toSorted((a, b) => b.minAge - a.minAge);
  const band = bands.find(({ minAge }) => age === null || minAge <= age);
  return band
    ? { rate: band.rate, band: bandOf(band.minAge), age, dobMissing }
    : { none: "UNDER_16" };
}

/** Who the minimum wage isn't checked for. */
export type NmwExclusion = "OFF_PAYROLL" | "PENSION_PAYEE" | "DIRECTOR_NO_CONTRACT";

export type NmwEmployee = Pick<
  Employee,
  "offPayrollWorker" | "pensionPayee" | "director" | "jobTitle" | "nmwContract"
>;

export function nmwExcludedReason(employee: NmwEmployee): NmwExclusion | null {
  if (employee.offPayrollWorker === true) return "OFF_PAYROLL";
  if (employee.pensionPayee === true) return "PENSION_PAYEE";
  const isDirector = Boolean(employee.director?.code?.trim()) || employee.jobTitle === "Director";
  return isDirector && employee.nmwContract !== true ? "DIRECTOR_NO_CONTRACT" : null;
}

export interface MinimumAbove {
  /** Pounds an hour. */
  rate: number;
  /** Pay periods that begin from this day on have the rate: that of the law, or the one of a birthday or an apprenticeship. */
  since: Day;
}

/** The minimum wage that an employee's hourly rate is below. Null without a date of birth, on which it depends. */
export function minimumAbove(
  employee: NmwEmployee &
    Pick<Employee, "salaryType" | "hourlyPrice" | "dateOfBirth" | "apprenticeStart">,
  blocks: readonly MinimumWageConfig[],
  today: Day,
): MinimumAbove | null {
  const { salaryType, dateOfBirth, apprenticeStart: apprenticeSince } = employee;
  const hourlyRate = numberIn(employee.hourlyPrice);
  if (salaryType !== "hourly" || hourlyRate <= 0 || nmwExcludedReason(employee)) return null;
  const rateOn = (periodStart: Day) => {
    const found = nmwRateFor({ blocks, periodStart, dateOfBirth, apprenticeSince });
    return "none" in found || found.dobMissing ? null : found.rate;
  };
  const rate = rateOn(today);
  if (rate === null || hourlyRate >= rate) return null;
  let since = today;
  while (rateOn(addDays(since, -1)) === rate) since = addDays(since, -1);
  return { rate, since };
}

/** One item of a period's pay. Holiday, sickness and other non-work kinds count as neither hours nor pay. */
export interface NmwEntry {
  kind: string;
  /** Hundredths of an hour. */
  centi?: number | null;
  /** Before any overtime multiplier, whose premium doesn't count; null when the hours carry no pay. */
  ratePence?: number | null;
  /** Of a bonus or commission. */
  amountPence?: number | null;
  /** The payment doesn't count towards the minimum wage; its hours still do. */
  nmwExcluded?: boolean;
}

export interface NmwFigures {
  status: "ok" | "below" | "sacrificeBelow";
  /** Pounds an hour. */
  rate: number;
  band: NmwBand;
  dobMissing: boolean;
  hoursCenti: number;
  payPence: number;
  requiredPence: number;
  sacrificePence: number;
  shortPence: number;
}

export type NmwCheck =
  | NmwFigures
  | { status: "notChecked"; reason: NoNmwRate["none"] | NmwExclusion };

function isWork({ kind }: NmwEntry): boolean {
  return kind === "normal" || kind === "overtime";
}

function countedPence(entry: NmwEntry): number {
  if (entry.nmwExcluded) return 0;
  if (isWork(entry)) return plainHoursPence(entry.centi ?? 0, entry.ratePence ?? 0);
  return entry.kind === "bonus" || entry.kind === "commission" ? (entry.amountPence ?? 0) : 0;
}

/** Rounds up to the penny, because the pay must not be less than the minimum. */
function requiredFor(hoursCenti: number, ratePence: number): number {
  return Math.ceil((hoursCenti * ratePence) / 100);
}

export function nmwCheck({
  entries,
  sacrificePence = 0,
  excluded = null,
  ...worker
}: NmwWorker & {
  entries: readonly NmwEntry[];
  /** Salary sacrifice taken from the period's pay. */
  sacrificePence?: number;
  excluded?: NmwExclusion | null;
}): NmwCheck {
  if (excluded) return { status: "notChecked", reason: excluded };
  const found = nmwRateFor(worker);
  if ("none" in found) return { status: "notChecked", reason: found.none };
  const { rate, band, dobMissing } = found;
  const hoursCenti = entries.filter(isWork).reduce((sum, { centi }) => sum + (centi ?? 0), 0);
  const payPence = entries.reduce((sum, entry) => sum + countedPence(entry), 0);
  const requiredPence = requiredFor(hoursCenti, penceOf(rate));
  const isBelow = payPence < requiredPence;
  const shortPence = Math.max(0, requiredPence - payPence + (isBelow ? 0 : sacrificePence));
  return {
    status: isBelow ? "below" : shortPence > 0 ? "sacrificeBelow" : "ok",
    rate,
    band,
    dobMissing,
    hoursCenti,
    payPence,
    requiredPence,
    sacrificePence,
    shortPence,
  };
}

/**
 * What keeps an employer from paying hours. Whoever gets the minimum rate or more for every hour is paid lawfully: a penny can
 * be missing only because each line is rounded.
 */
export function minimumWageOf(query: Parameters<typeof nmwCheck>[0]): NmwCheck {
  const check = nmwCheck(query);
  if (check.status !== "below") return check;
  const worked = query.entries.filter((entry) => isWork(entry) && (entry.centi ?? 0) > 0);
  const isRounding = worked.every(
    ({ ratePence, nmwExcluded }) => !nmwExcluded && (ratePence ?? 0) >= penceOf(check.rate),
  );
  return isRounding ? { ...check, status: "ok", shortPence: 0 } : check;
}
