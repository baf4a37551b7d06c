import type { AggregatedFigures, NiPeers } from "@quorvex/contracts/niAggregation";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { NicConfig } from "@quorvex/contracts/taxYearConfig";
import type { DirectorFacts } from "./directorPeriod.ts";
import type { OwnPayment } from "./linkedPayments.ts";

export interface AggregatedEmployee extends DirectorFacts {
  nicCategory?: string | null;
  /** Set when aggregation was judged not reasonably practicable (NIM10009). */
  niAggregationOff?: object | null;
}

export interface AggregationFacts {
  employee: AggregatedEmployee;
  payDay: Day;
  freq: PayFrequency;
  /** The person's employments and payments at the linked companies. */
  peers?: NiPeers | null;
  /** This employment brought a year to date forward from other software this tax year. */
  openingYtd?: boolean;
}

export interface AggregationInput extends AggregationFacts {
  /** This payment's NI earnings and letter. */
  gross: number;
  category?: string | null;
  periods?: number;
  nic: NicConfig;
  /** This employment's earlier payrolls, drafts included. */
  own: readonly OwnPayment[];
  /** For an extra payment: the totals and the NI letter of the earlier payments in the same period. */
  ownEarlier?: AggregatedFigures | null;
  ownEarlierLetter?: string | null;
}
