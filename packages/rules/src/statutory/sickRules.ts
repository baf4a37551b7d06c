/** The rules of statutory sick pay by tax year, and the weekly rate that they give. */
import type { Day, TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { SickRateBasis } from "@quorvex/contracts/statutoryPay";
import { addDays } from "../calendar/days.ts";
import { startYearOf, type SupportedYear, taxYearFromStart } from "../calendar/taxCalendar.ts";
import { type Fraction, isLess, percentOf, wholePence } from "./fraction.ts";

export interface SickPayRules {
  flatWeeklyPence: number;
  /** The rate in percent of the average earnings, where that is less than the flat one. */
  aweRatePct?: number;
  /** The minimum average weekly earnings for a series to qualify. */
  lelWeeklyPence?: number;
  waitingDays: number;
  /** Days of sickness in a row that make a period of incapacity for work. */
  piwMinDays: number;
}

/** Oldest first. Null for a year whose rules aren't published yet: it takes those of the year before. */
const SSP_YEARS = {
  // GOV.UK, Rates and thresholds for employers 2025 to 2026.
  "25-26": { flatWeeklyPence: 11_875, lelWeeklyPence: 12_500, waitingDays: 3, piwMinDays: 4 },
  // Employment Rights Act 2025 and the Up-rating Order 2026.
  "26-27": { flatWeeklyPence: 12_325, aweRatePct: 80, waitingDays: 0, piwMinDays: 1 },
  "27-28": null,
} as const satisfies Record<SupportedYear, SickPayRules | null>;

export const NEW_RULES_FROM: Day = "2026-04-06";
export const OLD_LAST_DAY: Day = addDays(NEW_RULES_FROM, -1);

/** The most that one series pays, in weeks. */
export const LIMIT_WEEKS = 28;
/** The most clear days between two periods of incapacity that still link them (SSCBA 1992 s. 152(3)). */
export const LINK_GAP_DAYS = 56;

/**
 * Transitional protection: an employee who was receiving sick pay when the law changed, with earnings in this
 * band, keeps the flat rate until that sickness ends, although 80 % of the earnings would be less.
 */
export const REG4_BAND = { minPence: 12_500, maxPence: 15_405 } as const;
export const REG4_PROTECTED_PENCE = 12_325;

/**
 * Continuing sickness with earnings below the limit that began on or before this day gets no pay under the
 * new law either.
 */
export const REG5_EXCLUDE_ON_OR_BEFORE: Day = "2025-09-21";

export interface RulesOfDay extends SickPayRules {
  label: TaxYearLabel;
  /** True if the day's tax year has no rules yet and another year's rules are used. */
  estimated: boolean;
}

function known(label: TaxYearLabel, published: SickPayRules) {
  const rules = { ...published, label };
  return {
    year: taxYearFromStart(startYearOf(label)),
    own: { ...rules, estimated: false },
    estimate: { ...rules, estimated: true },
  };
}

const EARLIEST = known("25-26", SSP_YEARS["25-26"]);
const KNOWN = Object.entries(SSP_YEARS).flatMap(([label, rules]) =>
  rules ? [known(label, rules)] : [],
);

/** The rules of the day's tax year, or else of the latest known year before it. */
export function rulesForDay(day: Day): RulesOfDay {
  const { year, own, estimate } = KNOWN.findLast(({ year: { start } }) => start <= day) ?? EARLIEST;
  return day >= year.start && day <= year.end ? own : estimate;
}

export interface SickRate extends Fraction {
  basis: SickRateBasis;
}

export function weeklyRate(
  rules: SickPayRules,
  awe: Fraction | null,
  isProtected: boolean,
): SickRate {
  if (isProtected) return { ...wholePence(REG4_PROTECTED_PENCE), basis: "protected" };
  const flat = wholePence(rules.flatWeeklyPence);
  const byEarnings = awe && rules.aweRatePct ? percentOf(awe, rules.aweRatePct) : flat;
  return isLess(byEarnings, flat) ? { ...byEarnings, basis: "awe" } : { ...flat, basis: "flat" };
}
