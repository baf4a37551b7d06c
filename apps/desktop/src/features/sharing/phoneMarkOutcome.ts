/** What to tell the user after a change of the phone marks. Each page has its own texts for these. */
import type { ClientVisibility } from "@quorvex/contracts/sharing";
import { toFailure } from "../../shared/api/failure.ts";

export function markOutcome({ employee, employer }: Partial<ClientVisibility>) {
  if (employee !== undefined) return employee ? "sharedToast" : "unsharedToast";
  return employer ? "employerSharedToast" : "employerUnsharedToast";
}

/** Null for a failure that isn't about the missing employee or company. */
export function markRefusal(error: unknown) {
  const { code } = toFailure(error);
  if (code === "NO_EMPLOYEE") return "noEmployee";
  return code === "NO_COMPANY" ? "noCompany" : null;
}
