/** What lists, profiles and the pay-run wizard are told of somebody who leaves or has left. */
import type { Day } from "./payPeriod.ts";

export interface LeaverInfo {
  /** A payroll that isn't rejected carries the leaving date. */
  leavingDateReported: boolean;
  leaverFpsAvailable: boolean;
  /** What a payment after leaving depends on. */
  palInfo: {
    leavingDate: Day;
    finalPayDate: Day | null;
    finalAccepted: boolean;
    leavingDateReported: boolean;
    leaverFpsAvailable: boolean;
  };
}
