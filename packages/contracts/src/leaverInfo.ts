/** The leaver details that lists, profiles and the pay-run wizard receive. */
import type { Day } from "./payPeriod.ts";

export interface LeaverInfo {
  /** True if a payroll that HMRC hasn't rejected contains the leaving date. */
  leavingDateReported: boolean;
  leaverFpsAvailable: boolean;
  /** The facts needed for a payment after leaving. */
  palInfo: {
    leavingDate: Day;
    finalPayDate: Day | null;
    finalAccepted: boolean;
    leavingDateReported: boolean;
    leaverFpsAvailable: boolean;
  };
}
