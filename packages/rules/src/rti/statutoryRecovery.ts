/** How much of the statutory pay that an employer has paid HMRC gives back. */
import type {
  RecoverableStatutoryPay,
  StatutoryAmounts,
  StatutoryType,
} from "@quorvex/contracts/eps";
import { startYearOf, SUPPORTED_YEARS, type SupportedYear } from "../calendar/taxCalendar.ts";
import { penceOf, poundsOf } from "../money/pounds.ts";

/**
 * The start year of the first tax year in which the FPS and the EPS report Northern Ireland's parental bereavement
 * pay apart from Great Britain's (HMRC's RTI schemas for 2026-27: SPBPNIREYTD, SPBPRecoveredInNorthernIreland).
 */
export const NI_BEREAVEMENT_FROM = 2026;

/** Fractions of the pay. */
export interface RecoveryRates {
  standard: number;
  /** With small employers' relief. */
  ser: number;
  /** On top of `ser`, for the employer's NICs on the pay. */
  compensation: number;
}

/** A small employer's Class 1 NICs of a tax year, in pounds, before the Employment Allowance (GOV.UK, the same page). */
export const SMALL_EMPLOYER_MAX_NICS = 45_000;

/** GOV.UK, Get financial help with statutory pay. */
const RECOVERY_RATES = {
  "25-26": { standard: 0.92, ser: 1, compensation: 0.085 },
  "26-27": { standard: 0.92, ser: 1, compensation: 0.09 },
  // Not published yet, so the previous year's rates are used.
  "27-28": { standard: 0.92, ser: 1, compensation: 0.09 },
} as const satisfies Record<SupportedYear, RecoveryRates>;

const TYPES: readonly StatutoryType[] = ["smp", "spp", "sap", "shpp", "spbp", "spbpNI", "sncp"];

/** The types that an EPS of the tax year can report. */
export function statutoryTypesOf(startYear: number): readonly StatutoryType[] {
  return TYPES.filter((type) => type !== "spbpNI" || startYear >= NI_BEREAVEMENT_FROM);
}

/** The tax year whose rates a year takes: its own, or the last known one's for a year newer than this release. */
export function recoveryRatesYear(startYear: number): SupportedYear {
  const year = SUPPORTED_YEARS.findLast((known) => startYearOf(known) <= startYear);
  if (year) return year;
  throw new RangeError(`no statutory pay recovery rates for tax year ${startYear}`);
}

export function recoveryRates(startYear: number): RecoveryRates {
  return RECOVERY_RATES[recoveryRatesYear(startYear)];
}

/** To the nearest penny, half a penny going up. Rates are exact in thousandths, so the halves are too. */
function shareOf(pence: number, rate: number): number {
  return poundsOf(Math.round((pence * Math.round(rate * 1000)) / 1000));
}

export interface RecoveryInput {
  /** The start year of the tax year. */
  y: number;
  /** The employer declared small employers' relief. */
  ser: boolean;
  paidYTD?: StatutoryAmounts;
  /** Types that were reported before: they are reported for the rest of the year, also at 0. */
  alwaysInclude?: readonly StatutoryType[];
}

/** The amounts of statutory pay to report as recovered, year to date. */
export function computeRecoverable(input: RecoveryInput): RecoverableStatutoryPay {
  const { y, ser, paidYTD = {}, alwaysInclude = [] } = input;
  const rates = recoveryRates(y);
  const result: RecoverableStatutoryPay = { recovered: {}, compensation: {}, included: [] };
  for (const type of statutoryTypesOf(y)) {
    const paidPence = penceOf(paidYTD[type]);
    if (paidPence <= 0 && !alwaysInclude.includes(type)) continue;
    result.included.push(type);
    result.recovered[type] = shareOf(paidPence, ser ? rates.ser : rates.standard);
    if (ser) result.compensation[type] = shareOf(paidPence, rates.compensation);
  }
  return result;
}
