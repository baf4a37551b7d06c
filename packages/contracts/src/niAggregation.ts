/** The input to the NI aggregation rules: one person's payments at associated companies. */
import type { DirectorRecord, LeavingDetails, RecordId, StoredDate } from "./employee.ts";
import type { Day, PayFrequency, PeriodIdentity } from "./payPeriod.ts";
import type { InPeriodFigures } from "./payment.ts";

/** The figures of a payment that aggregation reads; null if the payroll didn't store one. */
export type AggregatedFigures = {
  [Field in "nicEarnings" | "eeNIC" | "erNIC" | "studentLoan" | "pgLoan"]?:
    | InPeriodFigures[Field]
    | null;
} & { letter?: string | null };

/**
 * The part of an NIC refund that this payment couldn't make. The company that over-deducted owes it in the
 * same period.
 */
export interface NiRefundDue {
  employee: number;
  employer: number;
  from: Day;
  to: Day;
}

/** The aggregation details stored on a payroll. */
export interface StoredNiAggregation {
  /** Hashes of the ids of the linked payrolls that the calculation used. */
  payrollIds?: string[];
  /** Set if this kind of payment is never aggregated. */
  skipped?: unknown;
  refundDue?: NiRefundDue | null;
  [figure: string]: unknown;
}

/** A payment of the person, here or at a linked company. */
export interface AggregationPayment {
  /** Omitted when another company's payment is sent to the desktop. */
  payrollId?: string;
  paymentDate: StoredDate;
  createdAt?: StoredDate | null;
  period?: Partial<Pick<PeriodIdentity, "start" | "end" | "freq" | "taxYearStart">> | null;
  /** The submission status of the payment's run. Older runs have none and count as accepted. */
  submissionStatus?: string | null;
  periodsCovered?: number | null;
  inPeriod?: AggregatedFigures | null;
  NIlettersAndValues?: {
    niLetter?: string | null;
    grossEarningsForNICsInPd?: number | null;
  } | null;
}

export interface LinkedPayment extends AggregationPayment {
  /** The payment's employment in `records`, or -1 when that record was removed; the payment still counts. */
  rec: number;
  /** A refund that this payment's company still has to make. */
  refundDue?: NiRefundDue;
  /** True for a payment of this company itself, by another record of the person. */
  isSameCompany?: boolean;
}

/** The person's other employment, here or at a linked company. */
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
  /** True if aggregating this employment's earnings was judged not reasonably practicable (NIM10009). */
  notPracticable?: boolean | null;
  /** True for another record at this company itself. */
  isSameCompany?: boolean;
}

export interface NiPeers {
  records: readonly LinkedEmployment[];
  /** In the order of their paydays. */
  rows: readonly LinkedPayment[];
}

/** A company's associated companies, as its settings page shows them. */
export interface NiAssociationView {
  /** Only the account owner receives this list. */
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
  /** The names of those companies; null for anyone but the account owner. */
  companies: string[] | null;
}
