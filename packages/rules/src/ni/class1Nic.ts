/** Class 1 NICs of one payment by the exact percentage method (NI guidance for software developers §5). */
import type { EarningsPeriod } from "@quorvex/contracts/earningsPeriod";
import type { NiBands } from "@quorvex/contracts/niFigures";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import type { NicConfig } from "@quorvex/contracts/taxYearConfig";
import { niLetterOf } from "./niLetters.ts";
import { irregularThresholds, type NiThresholds, periodThresholds } from "./niThresholds.ts";
import { addPounds, penceOf, poundsOf } from "../money/pounds.ts";
import { nearestHalfDown } from "./roundNic.ts";
import { splitEqually, wholePeriods } from "./severalPeriods.ts";

/** Rates are stored in millionths, so that pence times a rate is an integer. */
const RATE_UNITS = 1_000_000;

/** No employer NICs up to the upper secondary threshold: under-21s, apprentices, veterans. */
const ZERO_TO_UST: ReadonlySet<string> = new Set(["H", "M", "V", "Z"]);
/** The same up to the lower threshold of Freeports (F, I, L, S) and Investment Zones (N, E, D, K). */
const ZERO_TO_FUST: ReadonlySet<string> = new Set(["F", "I", "L", "S", "N", "E", "D", "K"]);

/** An NI letter's rates for each earnings band, in `RATE_UNITS`. */
interface LetterRates {
  employeePTtoUEL: number;
  employeeAboveUEL: number;
  employerSTtoFUST: number;
  employerFUSTtoUEL: number;
  employerAboveUEL: number;
}

function rateUnits(rate: number): number {
  return Math.round(rate * RATE_UNITS);
}

/** A letter without rates of its own is charged as letter A. */
function ratesOf(letter: string, nic: NicConfig): LetterRates {
  const standard = nic.nicCategories["A"];
  if (!standard) throw new RangeError("NIC rates: letter A is missing");
  const own = nic.nicCategories[letter] ?? standard;
  const isFreeToUST = ZERO_TO_UST.has(letter);
  const employer = rateUnits(own.employer);
  return {
    employeePTtoUEL: rateUnits(own.employee.PTtoUEL),
    employeeAboveUEL: rateUnits(own.employee.aboveUEL),
    employerSTtoFUST: isFreeToUST || ZERO_TO_FUST.has(letter) ? 0 : employer,
    employerFUSTtoUEL: isFreeToUST ? 0 : employer,
    employerAboveUEL: isFreeToUST ? rateUnits(standard.employer) : employer,
  };
}

/** How many pence of the range `lo` to `hi` (pence) lie between the thresholds `from` and `to` (pounds). */
function penceWithin(lo: number, hi: number, from: number, to: number): number {
  return Math.max(0, Math.min(hi, penceOf(to)) - Math.max(lo, penceOf(from)));
}

/**
 * Rounds a Class 1 contribution to whole pence as HMRC's calculator and test data do. Only the third
 * decimal of the pound counts: 5 or less rounds down (£52.6558 is £52.65), 6 or more up.
 */
function contribution(penceTimesRate: number): number {
  const tenthsOfPenny = Math.floor(penceTimesRate / (RATE_UNITS / 10));
  return nearestHalfDown(tenthsOfPenny, 10);
}

/** Rounds pounds to the penny for Class 1A: half a penny or less rounds down, anything more up. */
export function roundNic(amount: number): number {
  return poundsOf(nearestHalfDown(Math.round(amount * 100 * RATE_UNITS), RATE_UNITS));
}

export interface Contributions {
  employee: number;
  employer: number;
}

export interface NicSlice {
  /** Where the slice begins and ends in the period's earnings. */
  lo: number;
  hi: number;
  thresholds: NiThresholds;
  category?: string | null;
  nic: NicConfig;
}

/**
 * NICs on the slice of earnings from `lo` to `hi`, so each NI letter is charged only its part of each band.
 */
export function nicOnSlice({ lo, hi, thresholds, category, nic }: NicSlice): Contributions {
  const { ST, PT, FUST, UEL } = thresholds;
  const rates = ratesOf(niLetterOf(category), nic);
  const from = Math.max(0, penceOf(lo));
  const to = Math.max(from, penceOf(hi));
  const aboveUEL = Math.max(0, to - Math.max(from, penceOf(UEL)));
  const employee =
    contribution(penceWithin(from, to, PT, UEL) * rates.employeePTtoUEL) +
    contribution(aboveUEL * rates.employeeAboveUEL);
  const employer =
    contribution(
      penceWithin(from, to, ST, FUST) * rates.employerSTtoFUST +
        penceWithin(from, to, FUST, UEL) * rates.employerFUSTtoUEL,
    ) + contribution(aboveUEL * rates.employerAboveUEL);
  return { employee: poundsOf(employee), employer: poundsOf(employer) };
}

/** The earnings bands for the FPS. `atLEL` is the LEL in whole pounds once earnings reach it, otherwise 0. */
export function niBandsOf(gross: number, { LEL, PT, UEL }: NiThresholds): NiBands {
  const earned = Math.max(0, penceOf(gross));
  return {
    atLEL: earned >= penceOf(LEL) ? Math.floor(LEL) : 0,
    lelToPT: poundsOf(penceWithin(0, earned, LEL, PT)),
    ptToUEL: poundsOf(penceWithin(0, earned, PT, UEL)),
  };
}

export interface PeriodNic extends Contributions, NiBands {
  thresholds: NiThresholds;
  /** Only when the payment covers more than one period. */
  periods?: number;
}

export interface PeriodEarnings {
  gross: number;
  freq: PayFrequency;
  category?: string | null;
  nic: NicConfig;
  /** Overrides the frequency's thresholds, for a director's or an aggregated earnings period. */
  thresholds?: NiThresholds | null;
  /** For IR and IO payments. Defaults to one week. */
  earningsPeriod?: EarningsPeriod | null;
}

function thresholdsOf(earnings: PeriodEarnings): NiThresholds {
  const { thresholds, freq, nic, earningsPeriod } = earnings;
  if (thresholds) return { ...thresholds };
  return freq === "IR" || freq === "IO"
    ? irregularThresholds(nic, earningsPeriod)
    : periodThresholds(nic, freq);
}

/** NICs on the earnings of one period. Avoids object spreads, which are slower than the arithmetic here. */
export function nicForPeriod(earnings: PeriodEarnings): PeriodNic {
  const { gross, category, nic } = earnings;
  const thresholds = thresholdsOf(earnings);
  const { employee, employer } = nicOnSlice({ lo: 0, hi: gross, thresholds, category, nic });
  const { atLEL, lelToPT, ptToUEL } = niBandsOf(gross, thresholds);
  return { employee, employer, thresholds, atLEL, lelToPT, ptToUEL };
}

export interface PaymentEarnings extends Omit<PeriodEarnings, "thresholds"> {
  /** How many pay periods the payment covers. */
  periods?: number;
}

/** NICs on a payment for one or more periods: split equally, with one period's thresholds for each part. */
export function nicForPeriods(payment: PaymentEarnings): PeriodNic {
  const { gross, freq, category, nic, periods = 1, earningsPeriod } = payment;
  const onOnePeriod = (part: number): PeriodNic =>
    nicForPeriod({ gross: part, freq, category, nic, earningsPeriod });
  const count = wholePeriods(periods);
  if (count === 1) return onOnePeriod(gross);
  const total = splitEqually(Math.max(0, gross), count)
    .map(onOnePeriod)
    .reduce((sum, part) => ({
      employee: addPounds(sum.employee, part.employee),
      employer: addPounds(sum.employer, part.employer),
      thresholds: sum.thresholds,
      atLEL: sum.atLEL + part.atLEL,
      lelToPT: addPounds(sum.lelToPT, part.lelToPT),
      ptToUEL: addPounds(sum.ptToUEL, part.ptToUEL),
    }));
  return { ...total, periods: count };
}
