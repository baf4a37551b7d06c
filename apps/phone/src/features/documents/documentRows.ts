import type { P60Item } from "@quorvex/contracts/api/mobile/employee";
import type { Day } from "@quorvex/contracts/payPeriod";

/** The line and the badge of a P60 that can't be opened; null if it is ready. */
export function missingP60({ state, reasonCode, dueBy }: Omit<P60Item, "taxYear">, today: Day) {
  if (state === "ready") return null;
  if (state === "not_ended") {
    const line = dueBy && dueBy < today ? "payslips.wasDueBy" : "payslips.dueBy";
    return [dueBy ? line : "payslips.availableAfter", "payslips.notYet"] as const;
  }
  if (state !== "not_eligible") return ["payslips.notAvailable", "payslips.notAvailable"] as const;
  if (reasonCode === "P60_LEAVER") return ["payslips.p45CoversIt", "payslips.notIssued"] as const;
  if (reasonCode === "P60_NO_PAY") return ["payslips.noPayThisYear", "payslips.notIssued"] as const;
  return ["payslips.detailMissing", "payslips.notAvailable"] as const;
}

export const sharedFileTitle = (name: string): string => name.replace(/\.pdf$/iu, "");
