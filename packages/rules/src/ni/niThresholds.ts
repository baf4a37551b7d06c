/** Class 1 thresholds of one earnings period (NI guidance for software developers §9). */
import type { EarningsPeriod } from "@quorvex/contracts/earningsPeriod";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import type { NicConfig } from "@quorvex/contracts/taxYearConfig";
import { shareOfIrregular, shareOfYear, type YearShare } from "./earningsPeriod.ts";
import { penceOf, poundsOf } from "../money/pounds.ts";
import { nearestHalfDown } from "./roundNic.ts";

/** Pounds for one earnings period, in ascending order. */
export interface NiThresholds {
  /** Secondary threshold: employer NICs begin. */
  ST: number;
  /** Lower earnings limit. */
  LEL: number;
  /** Primary threshold: employee NICs begin. */
  PT: number;
  /** Upper secondary threshold of Freeports and Investment Zones. */
  FUST: number;
  /** Upper earnings limit, which is also the upper secondary threshold of under-21s, apprentices and veterans. */
  UEL: number;
}

export function annualThresholds(nic: NicConfig): NiThresholds {
  const UEL = nic.employee.upperEarningsLimit;
  return {
    ST: nic.employer.secondaryThreshold,
    LEL: nic.lowerEarningsLimit ?? 0,
    PT: nic.employee.primaryThreshold,
    FUST: nic.freeportInvestmentZone?.upperSecondaryThreshold ?? UEL,
    UEL,
  };
}

/** n/d of an annual threshold in whole pounds: rounded to the nearest if n is 1, otherwise rounded up. */
export function thresholdFor(annual: number, { n, d }: YearShare): number {
  const shareTimesD = penceOf(annual) * n;
  const pound = 100 * d;
  return n === 1 ? Math.floor((shareTimesD + pound / 2) / pound) : Math.ceil(shareTimesD / pound);
}

/** IR and IO have no fixed period, so they get the weekly threshold. */
export function nicPeriodThreshold(annual: number, freq: PayFrequency): number {
  return thresholdFor(annual, shareOfYear(freq) ?? shareOfIrregular(null));
}

/** The per-period thresholds of a pay frequency, as HMRC publishes them. */
export function periodThresholds(nic: NicConfig, freq: PayFrequency): NiThresholds {
  const annual = annualThresholds(nic);
  return {
    ST: nicPeriodThreshold(annual.ST, freq),
    LEL: nicPeriodThreshold(annual.LEL, freq),
    PT: nicPeriodThreshold(annual.PT, freq),
    FUST: nicPeriodThreshold(annual.FUST, freq),
    UEL: nicPeriodThreshold(annual.UEL, freq),
  };
}

/** A period counted in days: the LEL from its weekly figure, the others from a year of 365 days, to the penny. */
function thresholdOfDays(annual: number, days: number, isLEL: boolean): number {
  const pence = isLEL
    ? nearestHalfDown(thresholdFor(annual, { n: 1, d: 52 }) * 100 * days, 7)
    : nearestHalfDown(annual * 100 * days, 365);
  return poundsOf(pence);
}

/** One threshold for the earnings period of an IR or IO payment (CWG2 §3.1.3). */
export function irregularThreshold(
  annual: number,
  earningsPeriod: EarningsPeriod | null | undefined,
  isLEL = false,
): number {
  const wholePounds = Math.round(annual);
  return earningsPeriod?.kind === "days"
    ? thresholdOfDays(wholePounds, earningsPeriod.days, isLEL)
    : thresholdFor(wholePounds, shareOfIrregular(earningsPeriod));
}

export function irregularThresholds(
  nic: NicConfig,
  earningsPeriod: EarningsPeriod | null | undefined,
): NiThresholds {
  const annual = annualThresholds(nic);
  return {
    ST: irregularThreshold(annual.ST, earningsPeriod),
    LEL: irregularThreshold(annual.LEL, earningsPeriod, true),
    PT: irregularThreshold(annual.PT, earningsPeriod),
    FUST: irregularThreshold(annual.FUST, earningsPeriod),
    UEL: irregularThreshold(annual.UEL, earningsPeriod),
  };
}
