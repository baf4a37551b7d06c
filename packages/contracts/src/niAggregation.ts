/** One person's payments at several companies in association, as the NI aggregation rules are given them. */
import type { DirectorRecord, LeavingDetails, RecordId, StoredDate } from "./employee.ts";
import type { Day, PayFrequency, PeriodIdentity } from "./payPeriod.ts";
import type { InPeriodFigures } from "./payment.ts";

/** The figures of a payment that aggregation reads; null where a payroll kept none. */
export type AggregatedFigures = {
  [Field in "nicEarnings" | "eeNIC" | "erNIC" | "studentLoan" | "pgLoan"]?:
    | InPeriodFigures[Field]
    | null;
} & { letter?: string | null };

/** What a payment could not carry of an NIC refund: the company that deducted too much owes it, in the same period. */
export interface NiRefundDue {
  employee: number;
  employer: number;
  from: Day;
  to: Day;
}

/** What a payroll keeps of its aggregation. */
export interface StoredNiAggregation {
  /** One-way keys of the linked payrolls that it rested on. */
  payrollIds?: string[];
  /** The payment is one that is never aggregated. */
  skipped?: unknown;
  refundDue?: NiRefundDue | null;
  [figure: string]: unknown;
}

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
  /** Left for this payment's company to refund, until it has. */
  refundDue?: NiRefundDue;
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

/** The companies that carry on business in association with one, as its settings show them. */
export interface NiAssociationView {
  /** Only the account owner is told which they are. */
  linked: LinkedCompany[];
  linkedCount: number;
  /** The account's other companies. */
  candidates: LinkedCompany[];
  canEdit: boolean;
}

export interface LinkedCompany {
  _id: RecordId;
  companyName?: string;
}

/** The person also has a record at companies of the account that aren't linked. */
export interface NinoElsewhere {
  /** Their names, for the account owner alone. */
  companies: string[] | null;
}
