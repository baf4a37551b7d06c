/** The sectors of de minimis state aid that a claim of the Employment Allowance names, up to 2025-26. */
import type { DeMinimisSector, EpsContent } from "@quorvex/contracts/eps";

/** The start year of the last tax year whose EPS has the sectors: HMRC's schema for 2026-27 has no DeMinimisStateAid. */
export const LAST_STATE_AID_YEAR = 2025;

/** In the order of HMRC's schema. */
export const STATE_AID_SECTORS = [
  "Agri",
  "FisheriesAqua",
  "RoadTrans",
  "Indust",
  "NA",
] as const satisfies readonly DeMinimisSector[];

export function namesSectors(startYear: number, empAllce: string | undefined): boolean {
  return startYear <= LAST_STATE_AID_YEAR && empAllce === "yes";
}

/**
 * HMRC wants at least one entry (rules 7940 and 7941), and "NA" only by itself (7947 to 7950). Returns each
 * error code with whether it applies.
 */
export function stateAidErrors(
  claim: Pick<EpsContent, "empAllce" | "deMinimis"> & { y: number },
): [string, boolean][] {
  if (!namesSectors(claim.y, claim.empAllce)) return [];
  const chosen = STATE_AID_SECTORS.filter((sector) => claim.deMinimis?.[sector]);
  return [
    ["EPS_STATE_AID_MISSING", chosen.length === 0],
    ["EPS_STATE_AID_NOT_ALONE", chosen.length > 1 && chosen.includes("NA")],
  ];
}
