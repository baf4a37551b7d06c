/** The response to a final-submission choice that isn't allowed for the run. */
import type { FinalSubmissionIssue } from "@quorvex/contracts/finalSubmission";
import { type Refused, refusedByCode } from "../platform/requests/refused.ts";

/** The blocking employees or runs appear at the top level and in `data`: clients read one or the other. */
export function finalSubmissionRefusal(issue: FinalSubmissionIssue): Refused {
  const { code, message = "", employees, batches } = issue;
  const inTheWay = { ...(employees && { employees }), ...(batches && { batches }) };
  return refusedByCode(code === "FPS_FINAL_CHOICE_INVALID" ? 400 : 409, code, {
    field: "finalSubmission",
    message,
    ...inTheWay,
    ...(Object.keys(inTheWay).length > 0 && { data: inTheWay }),
  });
}
