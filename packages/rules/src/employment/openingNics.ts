/** Finds slips in the National Insurance that was copied by hand from the previous payroll software. */
import type { NiPriorPayroll } from "@quorvex/contracts/niFigures";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { NicConfig } from "@quorvex/contracts/taxYearConfig";
import { basisOf, IRREGULAR, periodNumber } from "../calendar/payPeriods.ts";
import { nicOnSlice } from "../ni/class1Nic.ts";
import { directorThresholds } from "../ni/directorPeriod.ts";
import { blocksOf } from "../ni/letterBlocks.ts";
import { annualThresholds, type NiThresholds } from "../ni/niThresholds.ts";
import type { OpeningPrior } from "./openingPrior.ts";

/** In pounds. The thresholds of some 50 pay periods are rounded. */
const ROUNDING = 10;
/** The last payday can be early: before a weekend, or with the pay for the next weeks' holiday. */
const WEEKS_AHEAD = 4;

/** Those of all weeks that can be paid by a payday. Casual pay can be for days before 6 April, so it has the whole year's. */
function thresholdsUpTo(payday: Day, freq: PayFrequency, nic: NicConfig): NiThresholds {
  const table = IRREGULAR.includes(freq) ? "MA" : freq;
  const period = periodNumber(payday, table);
  const weeks = basisOf(table) === "week" ? period : Math.ceil((period * 52) / 12);
  return directorThresholds(nic, weeks + WEEKS_AHEAD);
}

/**
 * The first contributions that don't fit the earnings of their NI letter, in whichever of the year's weeks these were paid. Null
 * if all do. Not for directors, whose thresholds are the year's.
 */
export function oddOpeningNics(
  prior: NiPriorPayroll & Pick<OpeningPrior, "paymentDate">,
  freq: PayFrequency,
  nic: NicConfig,
): number | null {
  const year = annualThresholds(nic);
  const soFar = thresholdsUpTo(prior.paymentDate, freq, nic);
  const figures = blocksOf(prior).flatMap((block) => {
    const { niLetter: category, grossEarningsForNICsYTD: gross, PTtoUELYTD } = block;
    const band = { lo: year.PT, hi: year.PT + PTtoUELYTD, thresholds: year, nic };
    const above = { lo: year.UEL, hi: year.UEL + gross, thresholds: year, nic };
    const main = nicOnSlice({ ...band, category }).employee;
    const upper = nicOnSlice({ ...above, category }).employee;
    // Even pay has the least above the thresholds.
    const even = nicOnSlice({ lo: 0, hi: gross, thresholds: soFar, category, nic }).employer;
    // For "Earnings PT to UEL" that were left empty: pay above the thresholds fills at least one week's band.
    const inBand = Math.min(gross, soFar.PT + (year.UEL - year.PT) / 52);
    const week = nicOnSlice({ lo: 0, hi: inBand, thresholds: soFar, category, nic }).employee;
    const standard = nicOnSlice({ ...above, category: "A" }).employer;
    return [
      { paid: block.empeeContribnsYTD, least: Math.max(main, week), most: main + upper },
      { paid: block.totalEmpNICYTD, least: even, most: standard },
    ];
  });
  const odd = figures.find(
    ({ paid, least, most }) => paid < least - ROUNDING || paid > most + ROUNDING,
  );
  return odd?.paid ?? null;
}
