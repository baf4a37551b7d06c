/** The answer to a final-submission choice that a run may not have. */
import type { FinalSubmissionIssue } from "@quorvex/contracts/finalSubmission";
import type { RefusalAnswer } from "../workforce/employees/refusalAnswer.ts";

/** The people or runs in the way stand at the top and in `data`: clients read one or the other. */
export function finalSubmissionRefusal(issue: FinalSubmissionIssue): RefusalAnswer {
  const { code, message = "", employees, batches } = issue;
  const inTheWay = { ...(employees && { employees }), ...(batches && { batches }) };
  return {
    status: code === "FPS_FINAL_CHOICE_INVALID" ? 400 : 409,
    body: {
      success: false,
      code,
      field: "finalSubmission",
      message,
      ...inTheWay,
      ...(Object.keys(inTheWay).length > 0 && { data: inTheWay }),
    },
  };
}
