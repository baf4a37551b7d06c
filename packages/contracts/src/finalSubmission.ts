/** The final submission of a tax year or of a ceased PAYE scheme: a run's choice and what its FPS carries. */
import type { Day } from "./payPeriod.ts";

export type FinalChoice = "none" | "year" | "ceased";

export type CeaseReason = "closure" | "merger" | "acquisition" | "insolvency" | "other";

/** The stored record that a company's PAYE scheme has ceased. */
export interface SchemeCeased {
  status: true;
  date: Day;
  reason: CeaseReason | null;
}

/** The FinalSubmission element of an FPS. The FPS that ceases a scheme is also the year's final one. */
export type FinalSubmission =
  | { forYear: true }
  | { becauseSchemeCeased: true; dateSchemeCeased: Day; forYear: true };

export interface OpenEmployee {
  id: string;
  name: string;
}

export interface UnsentBatch {
  id: string;
  payDate: Day | null;
}

/** Why a final submission or a scheme-ceased record is refused, or what the user should look at. */
export interface FinalSubmissionIssue {
  code: string;
  field: "FinalSubmission" | "date" | "reason";
  /** The number of HMRC's own rule that would refuse it. */
  rule?: string;
  employees?: OpenEmployee[];
  batches?: UnsentBatch[];
  message?: string;
}
