/** A region's tax bands in ascending order, as the PAYE routines use them. */
import type { ScottishBands, RestOfUkBands, TaxBands } from "@quorvex/contracts/taxYearConfig";
import type { TaxRegion } from "./taxCode.ts";
import { rateBp } from "./units.ts";

export interface BandTable {
  /** Basis points, the lowest band first. */
  rates: readonly number[];
  /** The yearly limit of each band in pounds; the top rate has none. */
  cum: readonly number[];
  /** The index of the basic rate in `rates`. */
  basicIndex: number;
}

function restOfUkTable({ rates, basicBandLimit, higherBandLimit }: RestOfUkBands): BandTable {
  return {
    rates: [rates.basic, rates.higher, rates.additional].map(rateBp),
    cum: [basicBandLimit, higherBandLimit],
    basicIndex: 0,
  };
}

function scottishTable(bands: ScottishBands): BandTable {
  const { starter, basic, intermediate, higher, advanced, top } = bands.rates;
  const { starterBandLimit, basicBandLimit, intermediateBandLimit, higherBandLimit } = bands;
  const rates = [starter, basic, intermediate, higher];
  const cum = [starterBandLimit, basicBandLimit, intermediateBandLimit, higherBandLimit];
  if (advanced !== undefined && bands.advancedBandLimit !== undefined) {
    rates.push(advanced);
    cum.push(bands.advancedBandLimit);
  }
  return { rates: [...rates, top].map(rateBp), cum, basicIndex: 1 };
}

export function bandTable(taxBands: TaxBands, region: TaxRegion): BandTable {
  if (!taxBands[region]?.rates) {
    throw new RangeError(`payeCore: no tax bands for region "${region}"`);
  }
  return region === "scotland" ? scottishTable(taxBands.scotland) : restOfUkTable(taxBands[region]);
}
