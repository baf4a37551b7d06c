/** The kinds of flexible pension payment that the FPS knows. */
import type { FlexiblePaymentType } from "@quorvex/contracts/employee";
import { parseTaxYearStart } from "./contributionPeriod.ts";

interface FlexibleType {
  /** Its element in the FPS. */
  element: string;
  /** As the payslip names it. */
  label: string;
  /** The start year of the first tax year in which the type is valid. If absent, it is valid in all years. */
  from?: number;
}

const TYPES: Readonly<Record<FlexiblePaymentType, FlexibleType>> = {
  flexiblyAccessingPensionRights: {
    element: "FlexiblyAccessingPensionRights",
    label: "Flexibly accessing pension rights",
  },
  pensionDeathBenefit: { element: "PensionDeathBenefit", label: "Pension death benefit" },
  seriousIllHealthLumpSum: {
    element: "SeriousIllHealthLumpSum",
    label: "Serious ill health lump sum",
  },
  pensionCommencementExcessLumpSum: {
    element: "PensionCommencementExcessLumpSum",
    label: "Pension commencement excess lump sum",
  },
  standAloneLumpSum: { element: "StandAloneLumpSum", label: "Stand alone lump sum" },
  definedBenefitSurplus: {
    element: "DefinedBenefitSurplus",
    label: "Defined benefits surplus payment",
    from: 2027,
  },
};

export const FLEX_ALL_TYPES = Object.keys(TYPES) as readonly FlexiblePaymentType[];

function eachType(key: "element" | "label"): Readonly<Record<FlexiblePaymentType, string>> {
  const entries = FLEX_ALL_TYPES.map((type) => [type, TYPES[type][key]]);
  return Object.fromEntries(entries) as Record<FlexiblePaymentType, string>;
}

export const FLEX_XML = eachType("element");
export const FLEX_LABELS = eachType("label");

export function isFlexibleType(type: unknown): type is FlexiblePaymentType {
  return FLEX_ALL_TYPES.some((known) => known === type);
}

/** The types of a tax year, given as its label or its start year. */
export function FLEX_TYPES_FOR(taxYear: string | number): FlexiblePaymentType[] {
  const startYear = parseTaxYearStart(taxYear) ?? Number.NaN;
  return FLEX_ALL_TYPES.filter((type) => {
    const { from } = TYPES[type];
    return from === undefined || startYear >= from;
  });
}
