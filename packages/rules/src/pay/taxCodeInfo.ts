/** Describes a tax code for display. */
import type { TaxRegion } from "../paye/taxCode.ts";

export interface TaxCodeInfo {
  type: "flat" | "exempt" | "progressive" | "standard";
  /** The band whose rate a flat code takes, 0 for no tax, or the region whose bands apply. */
  rate: "basic" | "intermediate" | "higher" | "advanced" | "additional" | "top" | TaxRegion | 0;
  region: TaxRegion;
  /** The code gives no personal allowance. */
  noPA: boolean;
}

function flat(rate: TaxCodeInfo["rate"], region: TaxRegion): TaxCodeInfo {
  return { type: "flat", rate, region, noPA: false };
}

function progressive(region: TaxRegion, noPA: boolean): TaxCodeInfo {
  return { type: "progressive", rate: region, region, noPA };
}

const KNOWN_CODES: ReadonlyMap<string, TaxCodeInfo> = new Map([
  ["BR", flat("basic", "england")],
  ["D0", flat("higher", "england")],
  ["D1", flat("additional", "england")],
  ["NT", { type: "exempt", rate: 0, region: "england", noPA: false }],
  ["0T", progressive("england", true)],
  ["S", progressive("scotland", false)],
  ["S0T", progressive("scotland", true)],
  ["SBR", flat("basic", "scotland")],
  ["SD0", flat("intermediate", "scotland")],
  ["SD1", flat("higher", "scotland")],
  ["SD2", flat("advanced", "scotland")],
  ["SD3", flat("top", "scotland")],
  ["C", progressive("wales", false)],
  ["C0T", progressive("wales", true)],
  ["CBR", flat("basic", "wales")],
  ["CD0", flat("higher", "wales")],
  ["CD1", flat("additional", "wales")],
]);

function regionOf(taxCode: string): TaxRegion {
  if (taxCode.startsWith("S")) return "scotland";
  return taxCode.startsWith("C") ? "wales" : "england";
}

/** The code is read as it stands: normalise it first. */
export function getTaxCodeInfo(taxCode: string): TaxCodeInfo {
  const region = regionOf(taxCode);
  return KNOWN_CODES.get(taxCode) ?? { type: "standard", rate: region, region, noPA: false };
}
