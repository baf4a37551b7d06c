/** One person's payments at several companies in association, as the NI aggregation rules are given them. */
import type { DirectorRecord, LeavingDetails, StoredDate } from "./employee.ts";
import type { PayFrequency, PeriodIdentity } from "./payPeriod.ts";
import type { InPeriodFigures } from "./payment.ts";

/** The figures of a payment that aggregation reads; null where a payroll kept none. */
export type AggregatedFigures = {
  [Field in "nicEarnings" | "eeNIC" | "erNIC" | "studentLoan" | "pgLoan"]?:
    | InPeriodFigures[Field]
    | null;
} & { letter?: string | null };

/** A payment of the person, here or at a linked company. */
export interface AggregationPayment {
  /** Left out where the desktop is given another company's payment. */
  payrollId?: string;
  paymentDate: StoredDate;
  createdAt?: StoredDate | null;
  period?: Partial<Pick<PeriodIdentity, "start" | "end" | "freq" | "taxYearStart">> | null;
  /** The FPS state of its pay run; runs from before that was kept have none and count as accepted. */
  submissionStatus?: string | null;
  periodsCovered?: number | null;
  inPeriod?: AggregatedFigures | null;
  NIlettersAndValues?: { niLetter?: string | null } | null;
}

export interface LinkedPayment extends AggregationPayment {
  /** The payment's employment in `records`, or -1 when that record was removed; the payment still counts. */
  rec: number;
}

/** The person's employment at a linked company. */
export interface LinkedEmployment {
  payrollType?: PayFrequency | "" | null;
  dateStarted?: StoredDate | null;
  leavingDate?: StoredDate | null;
  pensionPayee?: boolean | null;
  jobTitle?: string | null;
  director?: (DirectorRecord & { status?: boolean | null }) | null;
  leavingDetails?: LeavingDetails | null;
  /** The start year of a year to date that came from earlier payroll software. */
  openingYtdYear?: number | null;
  /** Adding up its earnings was judged not reasonably practicable (NIM10009). */
  notPracticable?: boolean | null;
}

export interface NiPeers {
  records: readonly LinkedEmployment[];
  /** In the order of their paydays. */
  rows: readonly LinkedPayment[];
}
