/** The partner in shared parental leave, whom the FPS names once (DIG 74 to 78, FPS rule 7846). */
import type { PartnerDetails } from "@quorvex/contracts/employee";
import { isValidNino, normaliseNino } from "../rti/nino.ts";
import { rtiName, toAscii } from "../rti/rtiText.ts";

export type PartnerProblem = "surname" | "forename" | "nino";

/**
 * The invalid fields. Names are checked after conversion to the FPS character set, and initials must contain
 * a letter. An empty NI number means that it isn't known.
 */
export function partnerProblems(partner: PartnerDetails): PartnerProblem[] {
  const hasInitials = /[A-Za-z]/u.test(toAscii(partner.initials));
  const nino = normaliseNino(partner.nino);
  const problems: PartnerProblem[] = [];
  if (rtiName(partner.surname) === "") problems.push("surname");
  if (rtiName(partner.forename) === "" && !hasInitials) problems.push("forename");
  if (nino.trim() !== "" && !isValidNino(nino)) problems.push("nino");
  return problems;
}
